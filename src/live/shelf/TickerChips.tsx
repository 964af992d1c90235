/*
 * Draws one tappable chip per ticker, with a logo, a name, a price and a signed change.
 * `useMarkets` supplies the quotes, and `keyOf` serves both to find the quote of a ticker and as
 * the React key. A ticker without a quote still gets its chip, but without a change.
 */
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import type { LiveTicker } from '../../api/live'
import { keyOf, useMarkets } from '../../chat/room/GroupTickers'
import { tickerLook, tickerPrice } from '../../chat/room/tokenFigures'
import { formatSignedPercent } from '../../format/figures'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { shelfLook } from './shelfLook'

type Props = { tickers: readonly LiveTicker[]; onOpen: (ticker: LiveTicker) => void }

/** The tokens that the host pinned, with their prices. */
export function TickerChips({ tickers, onOpen }: Props) {
  const markets = useMarkets(tickers)
  return tickers.map((ticker) => {
    const market = markets[keyOf(ticker)]
    // Null means that no change is known and hides the percentage. A change of 0 is known, so it
    // is shown, in green.
    const change = market?.change ?? null
    const { name, logo } = tickerLook(ticker, market)
    return (
      <Touch key={keyOf(ticker)} onPress={() => onOpen(ticker)} style={shelfLook.chip}>
        {!!logo && <Image source={{ uri: logo }} style={styles.logo} alt="" />}
        <View>
          <OneLine style={shelfLook.name}>{name}</OneLine>
          <Text style={shelfLook.small}>
            {`$${tickerPrice(market?.price ?? null)}`}
            {change !== null && (
              <Text style={{ color: change >= 0 ? '#4ADE9B' : '#FF8A96' }}>
                {`  ${formatSignedPercent(change)}`}
              </Text>
            )}
          </Text>
        </View>
      </Touch>
    )
  })
}

/**
 * The radius is half of the side, which makes the logo round.
 */
const styles = StyleSheet.create({ logo: { width: 22, height: 22, borderRadius: 11 } })
