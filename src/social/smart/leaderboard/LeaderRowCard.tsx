/*
 * Loads a leaderboard and draws its rows. The screen takes the rows from useLeaders, formats each
 * figure itself and passes it on as text, so the card needs no knowledge of the kind of board.
 */
import { StyleSheet } from 'react-native'
import {
  type LeaderboardKind,
  type LeaderboardRow,
  type LeaderboardWindow,
  Social,
} from '../../../api/social'
import { ItemRow } from '../../../ui/ItemRow'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { Text } from '../../../ui/Text'
import { color } from '../../../ui/theme'
import { useLoad } from '../../../ui/useLoad'
import { Gain } from '../../kit/Gain'
import { VerifiedMark } from '../../kit/marks'
import { aboutPerson, nameOf } from '../../kit/nameOf'
import { SymbolTag } from '../../kit/SymbolTag'

/**
 * Each pair of kind and window is a board of its own, so both are in the key. An answer without a
 * list counts as an empty board.
 */
export const useLeaders = (kind: LeaderboardKind, window: LeaderboardWindow) =>
  useLoad(
    `${kind} ${window}`,
    async () => (await Social.leaderboard({ kind, window, limit: 50 })).list ?? [],
    'leaderboard',
  )

type Props = {
  row: LeaderboardRow
  /** Profits and losses have a sign. */
  figure: string
  onPress: () => void
  /**
   * Its presence is what shows the token tag, so pass it for rows that have a symbol.
   */
  onToken?: () => void
}

export function LeaderRowCard({ row, figure, onPress, onToken }: Props) {
  // Ranks 1 to 3 get the top style, which follows the muted one in the array and so overrides its
  // colour; rank 4 stays muted.
  const { rank, verified, symbol } = row
  return (
    <ItemRow
      face={
        <>
          <Text style={[styles.rank, rank <= 3 && styles.top]}>{rank}</Text>
          <PersonAvatar person={row} size={34} />
        </>
      }
      title={nameOf(row)}
      marks={
        <>
          {verified && <VerifiedMark />}
          {onToken && <SymbolTag symbol={symbol} onPress={onToken} />}
        </>
      }
      about={aboutPerson(row)}
      onPress={onPress}
      style={styles.row}
    >
      <Gain text={figure} style={styles.figure} />
    </ItemRow>
  )
}

const styles = StyleSheet.create({
  row: { paddingHorizontal: 16, paddingVertical: 10 },
  rank: { minWidth: 22, textAlign: 'center', fontSize: 15, fontWeight: '700', color: color.muted },
  top: { color: color.blueInk },
  figure: { fontSize: 14, fontWeight: '700' },
})
