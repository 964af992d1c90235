/*
 * Draws a small card that floats in the live room with the price and change of one pinned token, a
 * button to its detail page and one to close the card. A count of taps selects the token, and
 * `useMarkets` supplies the figures, looked up by `keyOf`. The count and the hidden state are
 * local, so a new mount starts visible and at the first token.
 */
import { useNavigation } from '@react-navigation/native'
import { Image } from 'expo-image'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { LiveTicker } from '../../api/live'
import { tokenDetailTarget } from '../../chains/tokenKeys'
import { keyOf, useMarkets } from '../../chat/room/GroupTickers'
import { tickerLook, tickerPrice } from '../../chat/room/tokenFigures'
import { formatSignedPercent, isLoss } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, color, disc, ff, inRow } from '../../ui/theme'
import { LiveGlyph } from '../ui/LiveGlyph'

/** Shows one of the tokens that the host pinned to the room; a tap on its name shows the next. */
export function LiveTickerFloat({ tickers }: { tickers: readonly LiveTicker[] }) {
  const t = useT()
  const navigation = useNavigation()
  const insets = useSafeAreaInsets()
  const markets = useMarkets(tickers)
  const [taps, setTaps] = useState(0)
  // Nothing sets this back, so a closed card stays closed until the next mount, even if the host
  // pins other tokens.
  const [isHidden, setHidden] = useState(false)

  // With 3 tokens, 4 taps give 4 % 3 = 1, the second token, labelled 2/3. If the host then cuts
  // the list to 2, 4 % 2 = 0 shows the first, so the index stays in range. For an empty list the
  // remainder is NaN, and `ticker` is undefined.
  const position = taps % tickers.length
  const ticker = tickers[position]
  // Must stay below the hooks, which React needs in the same order on each render.
  if (isHidden || !ticker) return null
  const { chain, contract, symbol } = ticker
  // May be undefined, so the change and the price below have their own fallbacks.
  const market = markets[keyOf(ticker)]
  const { name, logo } = tickerLook(ticker, market)
  // Checks the type rather than truthiness, so that a change of 0 is still shown. The blank keeps
  // the line in place without a figure.
  const change = typeof market?.change === 'number' ? formatSignedPercent(market.change) : ' '
  // Can be empty, and the trade button then does nothing.
  const target = tokenDetailTarget(`${chain}:${contract}`, symbol, { chain })

  // The bottom inset is added to the offset: an inset of 34 puts the card at 184. With a single
  // token there is no next one, so the tap is disabled and the position left out.
  return (
    <View testID="room-ticker" style={[styles.card, { bottom: insets.bottom + 150 }]}>
      <Touch disabled={tickers.length < 2} onPress={() => setTaps(taps + 1)} style={styles.token}>
        <View style={styles.logo}>
          {!!logo && <Image source={{ uri: logo }} style={StyleSheet.absoluteFill} alt="" />}
        </View>
        <OneLine style={styles.name}>{name}</OneLine>
        {tickers.length > 1 && (
          <Text style={styles.position}>{`${position + 1}/${tickers.length}`}</Text>
        )}
      </Touch>
      <Text style={[styles.change, { color: isLoss(change) ? '#ea3943' : '#16c784' }]}>
        {change}
      </Text>
      <Text style={styles.price}>{`$${tickerPrice(market?.price ?? null)}`}</Text>
      <Touch
        onPress={() => target && navigation.navigate('TokenDetail', target)}
        style={styles.trade}
      >
        <Text style={styles.tradeText}>{t('交易')}</Text>
      </Touch>
      <Touch
        aria-label={t('关闭')}
        hitSlop={8}
        onPress={() => setHidden(true)}
        style={styles.close}
      >
        <LiveGlyph name="close" size={12} />
      </Touch>
    </View>
  )
}

/**
 * `end` follows the reading direction, unlike `right`. The negative offsets of `close` place it
 * across the card's corner, so the card itself must not clip its content, whereas `logo` has to
 * clip the image to its disc.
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
  token: { ...inRow, gap: 6 },
  logo: { ...disc(22), overflow: 'hidden', backgroundColor: '#6B7280' },
  name: { flexShrink: 1, fontFamily: ff.bodySemi, fontSize: 13, color: '#fff' },
  position: { fontSize: 11, color: 'rgba(255,255,255,0.7)' },
  change: { marginTop: 4, fontSize: 12 },
  price: { fontFamily: ff.semi, fontSize: 15, color: '#fff' },
  trade: {
    ...centred,
    marginTop: 8,
    paddingVertical: 6,
    borderRadius: 10,
    backgroundColor: color.primaryH,
  },
  tradeText: { fontFamily: ff.bodySemi, fontSize: 13, color: '#fff' },
  close: {
    ...disc(22),
    position: 'absolute',
    top: -8,
    end: -8,
    backgroundColor: 'rgba(10,16,34,0.95)',
  },
})
