/*
 * Draws one leaderboard row with rank, avatar, name, optional handle and signed amount, and makes
 * the whole row one button.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { LeaderboardRow } from '../../api/social'
import { dollars } from '../../format/figures'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { Text } from '../../ui/Text'
import { type Palette, useTheme, useThemedStyles } from '../../ui/theme'
import { VerifiedMark } from './VerifiedMark'

type Props = { r: LeaderboardRow; onOpen: () => void }

/** One user among those who earned most. */
export function LeaderRowCard({ r, onOpen }: Props) {
  const { color } = useTheme()
  const styles = useThemedStyles(makeStyles)
  // A missing metric counts as 0. Zero isn't negative, so it shows in green with a plus. The sign
  // is set by hand and dollars gets the absolute value: -250 becomes a minus followed by
  // dollars(250), in red.
  const { metric = 0 } = r
  // Ranks 1 to 3 take the primary colour. The name falls back from the trimmed display name to the
  // handle and then to a dash, so a name made of spaces counts as none.
  return (
    <Pressable onPress={onOpen} style={styles.row}>
      <Text style={[styles.rank, r.rank <= 3 && { color: color.primary }]}>{r.rank}</Text>
      <PersonAvatar person={r} />
      <View style={{ flex: 1 }}>
        <View style={styles.nameLine}>
          <Text numberOfLines={1} style={styles.name}>
            {r.displayName?.trim() || r.handle || '—'}
          </Text>
          {r.verified && <VerifiedMark />}
        </View>
        {!!r.handle && (
          <Text numberOfLines={1} style={styles.handle}>
            @{r.handle}
          </Text>
        )}
      </View>
      <Text style={[styles.metric, { color: metric < 0 ? color.red : color.green }]}>
        {`${metric < 0 ? '-' : '+'}${dollars(Math.abs(metric))}`}
      </Text>
    </Pressable>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      paddingHorizontal: 14,
      paddingVertical: 11,
      backgroundColor: color.surface,
      borderBottomWidth: 1,
      borderBottomColor: color.border,
    },
    rank: {
      minWidth: 22,
      textAlign: 'center',
      fontSize: 15,
      fontWeight: '700',
      color: color.muted,
    },
    nameLine: { flexDirection: 'row', alignItems: 'center', gap: 4 },
    name: { flexShrink: 1, fontSize: 14, fontWeight: '700', color: color.text },
    handle: { marginTop: 1, fontSize: 12, color: color.muted },
    metric: { fontSize: 14, fontWeight: '700' },
  })
