import { Pressable, StyleSheet, View } from 'react-native'
import type { LeaderboardRow } from '../../../api/social'
import { leftToRight } from '../../../ui/leftToRight'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { Text } from '../../../ui/Text'
import { type Palette, useThemedStyles } from '../../../ui/theme'
import { Gain } from '../../kit/Gain'
import { nameOf } from '../../kit/nameOf'
import { cleanSym } from '../../kit/tokenTexts'
import { VerifiedMark } from '../../kit/VerifiedMark'

type Props = {
  row: LeaderboardRow
  /** With a sign where it is a gain or loss. */
  figure: string
  onPress: () => void
  onToken?: () => void
}

export function LeaderRowCard({ row, figure, onPress, onToken }: Props) {
  const styles = useThemedStyles(makeStyles)
  const { rank, verified, symbol, displayName, handle } = row
  return (
    <Pressable onPress={onPress} style={styles.row}>
      <Text style={[styles.rank, rank <= 3 && styles.top]}>{rank}</Text>
      <PersonAvatar person={row} size={34} />
      <View style={{ flex: 1 }}>
        <View style={styles.who}>
          <Text numberOfLines={1} style={styles.name}>
            {nameOf(row)}
          </Text>
          {verified && <VerifiedMark />}
          {onToken && (
            <Pressable role="link" hitSlop={6} onPress={onToken} style={styles.chip}>
              <Text numberOfLines={1} style={styles.symbol}>
                {cleanSym(symbol)}
              </Text>
            </Pressable>
          )}
        </View>
        {!!displayName?.trim() && !!handle && (
          <Text numberOfLines={1} style={[styles.handle, leftToRight]}>
            @{handle}
          </Text>
        )}
      </View>
      <Gain text={figure} style={styles.figure} />
    </Pressable>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      paddingHorizontal: 16,
      paddingVertical: 10,
    },
    rank: {
      minWidth: 22,
      textAlign: 'center',
      fontSize: 15,
      fontWeight: '700',
      color: color.muted,
    },
    top: { color: color.blueInk },
    who: { flexDirection: 'row', alignItems: 'center', gap: 5 },
    name: { flexShrink: 1, fontSize: 15, fontWeight: '700', color: color.text },
    chip: {
      maxWidth: 90,
      paddingHorizontal: 7,
      paddingVertical: 2,
      borderRadius: 8,
      backgroundColor: color.surface2,
    },
    symbol: { fontSize: 11, fontWeight: '700', color: color.text },
    handle: { marginTop: 2, fontSize: 12, color: color.muted },
    figure: { fontSize: 14, fontWeight: '700' },
  })
