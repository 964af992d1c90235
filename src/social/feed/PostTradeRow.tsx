/*
 * Lays out a trade in a FeedItem: the tag names the action, and one line holds the token, the
 * amount, the result and the market cap or price. The last three are left out when they have no
 * value. Other props go on to FeedItem, and children land below the text.
 */
import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Post } from '../../api/social'
import { usd } from '../../format/figures'
import { isChinese, useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { color, inRow } from '../../ui/theme'
import { resultOf, toSharedTrade, tradeAction } from '../kit/describeTrade'
import { FeedItem, FeedText } from '../kit/FeedItem'
import { Gain } from '../kit/Gain'
import { atMarketCap } from '../kit/tokenTexts'
import { useLang } from '../kit/useLang'
import { SymbolChip } from './SymbolChip'

/**
 * The tag and its colour are taken out because they are worked out here from the trade.
 */
type Props = Omit<ComponentProps<typeof FeedItem>, 'tag' | 'tagColor'> & {
  trade: Partial<Post>
  /** A source text that replaces "bought" or "sold". */
  label?: string
  onToken?: () => void
}

/** A trade in the feed, with the trader's text. */
export function PostTradeRow({ trade, label, onToken, children, ...item }: Props) {
  const t = useT()
  const inChinese = isChinese(useLang())
  const action = tradeAction(trade)
  const result = resultOf(trade)
  const { usdValue = 0 } = toSharedTrade(trade)
  const price = trade.priceUsd ? `@ ${usd(trade.priceUsd)}` : ''
  // The market cap comes first, and the price stands in only when atMarketCap gives nothing. If
  // both are empty, the text is dropped.
  const about = atMarketCap(trade.marketCapUsd, inChinese) || price

  // A label replaces only the words of the tag; the colour still follows the action.
  return (
    <FeedItem {...item} tag={t(label ?? action.label)} tagColor={color[action.tone]}>
      <View style={styles.trade}>
        <SymbolChip {...trade} onPress={onToken} />
        {usdValue > 0 && <Text style={styles.amount}>{usd(usdValue)}</Text>}
        {result && <Gain text={result} style={styles.amount} />}
        {!!about && <OneLine style={styles.about}>{about}</OneLine>}
      </View>
      <FeedText lines={4} text={trade.text} />
      {children}
    </FeedItem>
  )
}

const styles = StyleSheet.create({
  trade: { ...inRow, gap: 8 },
  amount: { fontSize: 14, fontWeight: '600' },
  about: { flexShrink: 1, fontSize: 12, color: color.muted },
})
