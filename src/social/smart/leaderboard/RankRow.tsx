/*
 * Draws one row of a ranking: rank, avatar, name with its marks, and the metric at the end. It
 * holds no state; the caller states how the metric reads and whether a token chip appears. The
 * chip is a pressable within the pressable row, so it takes its own taps while the rest of the row
 * leads to onPress.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { LeaderboardRow } from '../../../api/social'
import { usd } from '../../../format/figures'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { Text } from '../../../ui/Text'
import { type Palette, useThemedStyles } from '../../../ui/theme'
import { nameOf } from '../../kit/nameOf'
import { SignedUsd } from '../../kit/SignedUsd'
import { cleanSym } from '../../kit/tokenTexts'
import { VerifiedMark } from '../../kit/VerifiedMark'

type Props = {
  row: LeaderboardRow
  /** Whether the figure is a gain or loss. */
  isSigned: boolean
  onPress: () => void
  /**
   * Shows the chip when given. The symbol itself isn't checked, so leave this out for rows without
   * one.
   */
  onToken?: () => void
}

export function RankRow({ row, isSigned, onPress, onToken }: Props) {
  const styles = useThemedStyles(makeStyles)
  // The metric is a bare number that doesn't tell a volume from a profit, which is why isSigned
  // has to come from the caller.
  const { rank, verified, symbol, metric } = row
  return (
    <Pressable onPress={onPress} style={styles.row}>
      <Text style={[styles.rank, rank <= 3 && styles.top]}>{rank}</Text>
      <PersonAvatar person={row} size={34} />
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
      {isSigned ? (
        <SignedUsd value={metric} style={styles.metric} />
      ) : (
        <Text style={styles.metric}>{usd(metric)}</Text>
      )}
    </Pressable>
  )
}

/**
 * The who part takes the free width and so pushes the metric to the end of the row. Within it the
 * name shrinks first, and the chip stops at a width of 90. The style of the metric sets no colour,
 * so it can't override one that SignedUsd may choose.
 */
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
    who: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 5 },
    name: { flexShrink: 1, fontSize: 15, fontWeight: '700', color: color.text },
    chip: {
      maxWidth: 90,
      paddingHorizontal: 7,
      paddingVertical: 2,
      borderRadius: 8,
      backgroundColor: color.surface2,
    },
    symbol: { fontSize: 11, fontWeight: '700', color: color.text },
    metric: { fontSize: 14, fontWeight: '700' },
  })
