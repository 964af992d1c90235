/*
 * Draws a shared token with its logo, name, current price, change and a small price line. The card
 * first shows what the message contains, then replaces or completes it with market data loaded
 * after mounting. A token judged fake loses its logo and shows its shortened contract in place of
 * its name. Without a price, a label for the market stands where the price would be.
 */
import { Image } from 'expo-image'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Discover } from '../../api/wallet'
import { formatSignedPercent } from '../../format/figures'
import { shortAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { Polyline, Svg } from '../../platform/svg'
import { OneLine, Text } from '../../ui/Text'
import { centred, color, gainColor, inRow } from '../../ui/theme'
import type { TokenBody } from '../store/records'
import { CardFrame, type CardTaps, cardColors } from './CardFrame'
import {
  bareSymbol,
  cardPrice,
  isFakeToken,
  type Market,
  marketOf,
  pricePoints,
} from './tokenFigures'

type Props = CardTaps & { payload: Partial<TokenBody>; isMine: boolean }

/** A shared token with its current price. */
export function TokenCard({ payload, isMine, onPress, onLongPress }: Props) {
  const t = useT()
  const colors = cardColors(isMine)
  const { market, closes } = useMarket(payload)
  const { price, change } = market
  // Loaded data comes before the shared data, and || also skips empty strings. The last fallback
  // "?" keeps the symbol from being missing. Where no logo exists, its first letter is taken by
  // code point, so that an emoji is not cut in half.
  const symbol = bareSymbol(market.symbol || payload.symbol || payload.name || '?')
  // Without a contract there is nothing to compare or load: the token is not judged fake, and the
  // card keeps the shared data.
  const { chain = '', contract = '' } = payload
  // The sender controls the name and logo on the card.
  const isFake = !!contract && isFakeToken({ chain, contract, symbol }, market.verified)
  // For a fake token both logos are dropped, including the loaded one.
  const logo = isFake ? undefined : market.logo || payload.logo
  const changeText = formatSignedPercent(change)
  // Colours both the change and the price line. The colour is derived from the formatted text, so
  // it agrees with the figure on display; green is the fallback when gainColor gives none. On an
  // own card the text colour for the primary background is used instead.
  const textColor = isMine ? color.onPrimary : (gainColor(changeText) ?? color.greenInk)

  return (
    <CardFrame width={252} isMine={isMine} onPress={onPress} onLongPress={onLongPress}>
      <View style={styles.row}>
        {logo ? (
          <Image source={{ uri: logo }} style={styles.logo} alt="" />
        ) : (
          <View style={[styles.logo, styles.noLogo]}>
            <Text style={styles.letter}>{([...symbol][0] ?? '?').toUpperCase()}</Text>
          </View>
        )}
        <View style={styles.names}>
          <OneLine style={[styles.symbol, { color: colors.text }]}>
            {`$${symbol.toUpperCase()}`}
          </OneLine>
          <OneLine style={[styles.small, { color: colors.muted }]}>
            {isFake
              ? `${t('未验证')} · ${shortAddress(contract)}`
              : payload.name || shortAddress(contract || chain)}
          </OneLine>
        </View>
        {closes.length > 1 && (
          <Svg width={46} height={24} aria-hidden>
            <Polyline
              points={pricePoints(closes, 46, 24)}
              fill="none"
              stroke={textColor}
              strokeWidth={1.6}
              strokeLinejoin="round"
              strokeLinecap="round"
            />
          </Svg>
        )}
        <View style={styles.figures}>
          {typeof price === 'number' ? (
            // A number alone would look like a payment.
            <>
              <Text style={[styles.small, { color: colors.muted }]}>{t('现价')}</Text>
              <OneLine style={[styles.price, { color: colors.text }]}>
                {`$${cardPrice(price)}`}
              </OneLine>
            </>
          ) : (
            <Text style={[styles.small, { color: isMine ? color.onPrimary : color.blueInk }]}>
              {t('行情 ›')}
            </Text>
          )}
          {typeof price === 'number' && typeof change === 'number' && (
            <Text style={[styles.small, { color: textColor }]}>{changeText}</Text>
          )}
        </View>
      </View>
    </CardFrame>
  )
}

/** Loads the price once. If that fails, the card shows the shared data. */
function useMarket({ chain = '', contract = '' }: Partial<TokenBody>) {
  // Starts empty, so price and change are undefined and the shared symbol and logo are used until
  // the response arrives.
  const [market, setMarket] = useState<Partial<Market>>({})
  const [closes, setCloses] = useState<number[]>([])

  useEffect(() => {
    // Cleared on unmount and checked after each request, so that a late response does not set
    // state on a card that is gone.
    let isMounted = true
    async function load() {
      if (!contract) return
      const response = await Discover.token(chain, contract)
      if (!isMounted) return
      // Set before the second request, so the price stays visible even if loading the price line
      // fails.
      setMarket(marketOf(response))
      const { network, pools } = response
      // The price line comes from the first pool only. Without a pool address or network the
      // function ends here, and the card has a price but no line.
      const pool = pools?.[0]
      if (!pool?.poolAddress || !network) return
      const { list = [] } = await Discover.ohlc(network, pool.poolAddress, 'hour', '1', 24)
      // The closes are converted to numbers, and the filter also drops NaN, since NaN > 0 is
      // false: "1.2", "x" and "0" leave just 1.2. The card draws its line only from two remaining
      // values on.
      if (isMounted) setCloses(list.map(({ c }) => Number(c)).filter((close) => close > 0))
    }
    load().catch(() => {}) // the card stays as it is
    return () => {
      isMounted = false
    }
  }, [])

  return { market, closes }
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 9, padding: 12 },
  logo: { width: 36, height: 36, borderRadius: 18 },
  noLogo: { ...centred, backgroundColor: color.purple },
  letter: { color: '#fff', fontSize: 15, fontWeight: '700' },
  names: { flex: 1, minWidth: 40 },
  symbol: { fontSize: 14, fontWeight: '700' },
  small: { fontSize: 12, marginTop: 1 },
  figures: { alignItems: 'flex-end' },
  price: { fontSize: 13, fontWeight: '700' },
})
