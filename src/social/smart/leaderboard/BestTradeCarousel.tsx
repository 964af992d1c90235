/*
 * Lays out leaderboard rows as a horizontal strip of cards, each with the user, a sentence about
 * the trade and its gain. The parent supplies the rows and decides where taps lead: a card calls
 * onRow, its symbol tag the handler that tokenLink gives for the row.
 */
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import type { LeaderboardRow } from '../../../api/social'
import { usd } from '../../../format/figures'
import { useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { OneLine, Text } from '../../../ui/Text'
import { color, inRow } from '../../../ui/theme'
import { VerifiedMark } from '../../kit/marks'
import { Narration } from '../../kit/Narration'
import { nameOf } from '../../kit/nameOf'
import { SymbolTag } from '../../kit/SymbolTag'

type Props = {
  rows: readonly LeaderboardRow[]
  onRow: (row: LeaderboardRow) => void
  /**
   * Gives the handler that opens the row's token, or undefined if there is none.
   */
  tokenLink: (row: LeaderboardRow) => (() => void) | undefined
}

/** Shows the best trades side by side. Hidden if there are none. */
export function BestTradeCarousel({ rows, onRow, tokenLink }: Props) {
  const t = useT()
  // Returning null here also saves the strip's padding and gap in the parent's layout.
  if (rows.length === 0) return null
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      contentContainerStyle={{ gap: 10, paddingHorizontal: 12 }}
    >
      {rows.map((row, index) => {
        const { symbol, metric, tradeEventId, userId } = row
        // Narration takes a trade, so the row's fields are copied and the id and profit set on
        // top. The board's metric serves as the profit. If tradeEventId is missing or empty, the
        // user's id takes its place.
        const trade = { ...row, id: tradeEventId || userId, realizedPnlUsd: metric }
        // The key is the position, so two rows of the same user don't clash.
        return (
          <Pressable key={`bt-${index}`} onPress={() => onRow(row)} style={styles.card}>
            <View style={styles.head}>
              <View style={styles.badge}>
                <Icon name="trophy" size={12} color={color.greenInk} />
                <Text style={styles.badgeText}>{t('最佳交易')}</Text>
              </View>
              {!!symbol && <SymbolTag symbol={symbol} onPress={tokenLink(row)} />}
            </View>
            <View style={styles.who}>
              <PersonAvatar person={row} size={30} />
              <OneLine style={styles.name}>{nameOf(row)}</OneLine>
              {row.verified && <VerifiedMark />}
            </View>
            {!!symbol && <Narration trade={trade} />}
            <Text style={styles.figure}>+{usd(metric)}</Text>
          </Pressable>
        )
      })}
    </ScrollView>
  )
}

/**
 * The cards of a strip stretch to the tallest one, and the automatic top margin of figure pushes
 * the amounts to the bottom, where they line up even if the sentences differ in length. The 26
 * after the green is a hex alpha: 38 of 255, about 15%.
 */
const styles = StyleSheet.create({
  card: {
    width: 260,
    gap: 10,
    padding: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: color.border,
    backgroundColor: color.surface,
  },
  head: { ...inRow, justifyContent: 'space-between', gap: 8 },
  badge: {
    ...inRow,
    gap: 4,
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 999,
    backgroundColor: `${color.green}26`,
  },
  badgeText: { fontSize: 11, fontWeight: '700', color: color.greenInk },
  who: { ...inRow, gap: 6 },
  name: { flexShrink: 1, fontSize: 13, fontWeight: '700' },
  figure: { marginTop: 'auto', fontSize: 22, fontWeight: '700', color: color.greenInk },
})
