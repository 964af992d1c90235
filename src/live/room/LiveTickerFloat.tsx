/*
 * Floats a small card with the price and change of one pinned token above the room. The list comes
 * in as a prop, and useMarkets supplies live figures that are looked up by keyOf. Tapping the top
 * moves to the next token, and the cross hides the card. Both states live in Card, so they last
 * until the list becomes empty and LiveTickerFloat unmounts it.
 */
import { Image } from 'expo-image'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { LiveTicker } from '../../api/live'
import { keyOf, useMarkets } from '../../chat/room/GroupTickerBar'
import { bareSymbol, tickerPrice } from '../../chat/room/tokenFigures'
import { signedPercent } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { LiveGlyph } from '../ui/LiveGlyph'

/**
 * `bottom` is the distance from the lower edge of the parent, 96 unless given. onTrade receives
 * the token that is showing at the time of the press.
 */
type Props = {
  tickers: LiveTicker[]
  bottom?: number
  onTrade: (ticker: LiveTicker) => void
}

/** The tokens that the host pinned. Once hidden, the card comes back with the next pins. */
export function LiveTickerFloat(props: Props) {
  return props.tickers.length > 0 && <Card {...props} />
}

/** One token at a time. */
function Card({ tickers, bottom = 96, onTrade }: Props) {
  // All hooks run before the early return below, so the figures are still requested while the card
  // is hidden.
  const t = useT()
  const markets = useMarkets(tickers)
  const [turns, setTurns] = useState(0)
  const [isHidden, setHidden] = useState(false)

  // `turns` only grows, and the remainder wraps it. With 3 tokens, 4 turns give position 1, shown
  // as 2/3. If the list then shrinks to 2, the same 4 turns give position 0, so the index stays
  // within the list.
  const position = turns % tickers.length
  const ticker = tickers[position]
  if (isHidden || !ticker) return null
  const market = markets[keyOf(ticker)]
  // null means that the change is unknown, which differs from 0. Zero is printed as a percentage
  // in green, while null prints a space that keeps the line's height.
  const change = market?.change ?? null
  const logo = market?.logo || ticker.logo
  // Market data wins over what was pinned, and `||` skips empty strings as well. Without any
  // symbol, the first four characters of the contract stand in: 0x12ab… becomes 0x12.
  const symbol = market?.symbol || ticker.symbol || ticker.contract.slice(0, 4)

  // With a single token the top isn't pressable and the pager is left out.
  return (
    <View style={[styles.card, { bottom }]} testID="room-ticker">
      <Pressable
        role="button"
        disabled={tickers.length < 2}
        onPress={() => setTurns(turns + 1)}
        style={styles.top}
      >
        <View style={styles.logo}>
          {!!logo && <Image source={{ uri: logo }} style={StyleSheet.absoluteFill} alt="" />}
        </View>
        <Text numberOfLines={1} style={styles.symbol}>{`$${bareSymbol(symbol)}`}</Text>
        {tickers.length > 1 && (
          <Text style={styles.pager}>{`${position + 1}/${tickers.length}`}</Text>
        )}
      </Pressable>
      <Text style={[styles.change, { color: (change ?? 0) >= 0 ? '#16c784' : '#ea3943' }]}>
        {change === null ? ' ' : signedPercent(change)}
      </Text>
      <Text style={styles.price}>{`$${tickerPrice(market?.price ?? null)}`}</Text>
      <Pressable role="button" onPress={() => onTrade(ticker)} style={styles.trade}>
        <Text style={styles.tradeText}>{t('交易')}</Text>
      </Pressable>
      <Pressable
        role="button"
        aria-label={t('关闭')}
        hitSlop={8}
        onPress={() => setHidden(true)}
        style={styles.close}
      >
        <LiveGlyph name="close" size={12} />
      </Pressable>
    </View>
  )
}

/**
 * The cross hangs 8 points over the card's corner, so `overflow: 'hidden'` on the card would cut
 * it off. `end` instead of `right` mirrors the card in right-to-left languages.
 */
const styles = StyleSheet.create({
  card: {
    position: 'absolute',
    end: 12,
    width: 140,
    padding: 10,
    borderRadius: 14,
    backgroundColor: 'rgba(10,16,34,0.82)',
  },
  top: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  logo: {
    width: 22,
    height: 22,
    borderRadius: 11,
    overflow: 'hidden',
    backgroundColor: '#6B7280',
  },
  symbol: { flexShrink: 1, fontFamily: theme.ff.bodySemi, fontSize: 13, color: '#fff' },
  pager: { fontSize: 11, color: 'rgba(255,255,255,0.7)' },
  change: { marginTop: 4, fontSize: 12 },
  price: { fontFamily: theme.ff.semi, fontSize: 15, color: '#fff' },
  trade: {
    alignItems: 'center',
    marginTop: 8,
    paddingVertical: 6,
    borderRadius: 10,
    backgroundColor: theme.color.primary,
  },
  tradeText: { fontFamily: theme.ff.bodySemi, fontSize: 13, color: '#fff' },
  close: {
    position: 'absolute',
    top: -8,
    end: -8,
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 11,
    backgroundColor: 'rgba(10,16,34,0.95)',
  },
})
