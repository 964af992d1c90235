/*
 * Turns a group's pinned tokens into chips with logo, name, price and change. useMarkets fetches
 * the figures one token after another and files them under keyOf, and the list looks them up by
 * the same key. The chips therefore appear at once and fill in as answers arrive.
 */
import { Image } from 'expo-image'
import { type PropsWithChildren, useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import type { GroupTicker } from '../../api/im'
import { Discover } from '../../api/wallet'
import { formatSignedPercent } from '../../format/figures'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, gainColor, inRow } from '../../ui/theme'
import { type Market, marketOf, tickerLook, tickerPrice } from './tokenFigures'

type Props = { tickers: readonly GroupTicker[]; onTap: (ticker: GroupTicker) => void }

/**
 * The contract alone would not do, since the same address can exist on two chains. The effect, the
 * React keys and the lookup in markets must all use this same form.
 */
export const keyOf = ({ chain, contract }: GroupTicker) => `${chain}:${contract}`

/** The prices of the tokens pinned to a group. */
export function GroupTickers({ tickers, onTap }: Props) {
  const markets = useMarkets(tickers)

  return (
    <>
      {tickers.map((ticker) => {
        const market = markets[keyOf(ticker)]
        // Until a token has loaded, both figures are null. A change of 0 is still shown, because
        // only null hides it.
        const { price = null, change = null } = market ?? {}
        const { name, logo } = tickerLook(ticker, market)
        return (
          <Chip key={keyOf(ticker)} onPress={() => onTap(ticker)}>
            {!!logo && <Image source={{ uri: logo }} style={styles.logo} alt="" />}
            <Text style={[styles.text, { fontWeight: '700' }]}>{name}</Text>
            <Text style={[styles.text, { color: color.muted }]}>{tickerPrice(price)}</Text>
            {change !== null && (
              <Text style={[styles.text, { color: gainColor(formatSignedPercent(change)) }]}>
                {formatSignedPercent(change)}
              </Text>
            )}
          </Chip>
        )
      })}
    </>
  )
}

/** A button in the row above a group's messages. */
export function Chip({ onPress, children }: PropsWithChildren<{ onPress: () => void }>) {
  return (
    <Touch onPress={onPress} style={styles.chip}>
      {children}
    </Touch>
  )
}

/** Loads the current prices, by `keyOf`. */
export function useMarkets(tickers: readonly GroupTicker[]) {
  const [markets, setMarkets] = useState<Record<string, Market>>({})
  // The effect depends on this string and not on the array, so a new array with the same tokens in
  // the same order starts no new requests.
  const keys = tickers.map(keyOf).join(',')

  useEffect(() => {
    let isMounted = true
    async function load() {
      for (const ticker of tickers) {
        const { chain, contract } = ticker
        // A failed request becomes null, which skips this token and lets the loop go on to the
        // next.
        const market = await Discover.token(chain, contract)
          .then(marketOf)
          .catch(() => null)
        // The cleanup also runs when keys changes, so a late answer for the old list is dropped
        // and its loop ends.
        if (!isMounted) return
        if (market) setMarkets((current) => ({ ...current, [keyOf(ticker)]: market }))
      }
    }
    void load()
    return () => {
      isMounted = false
    }
  }, [keys])

  return markets
}

const styles = StyleSheet.create({
  chip: {
    ...inRow,
    gap: 6,
    borderWidth: 1,
    borderRadius: 999,
    paddingHorizontal: 10,
    paddingVertical: 5,
    backgroundColor: color.surface,
    borderColor: color.border,
  },
  logo: { width: 16, height: 16, borderRadius: 8 },
  text: { fontSize: 12 },
})
