/*
 * Holds the list of markets, the selected one and its prices, funding and order book in React
 * state, fed by polls of different speeds. The list comes first: once it has arrived, a market is
 * chosen, and that choice starts the two fast polls for its mark price and depth. Marks from both
 * mark polls and from callers of `noteMarks` end up in one record. Each render looks the figures
 * up by the chosen symbol, so a switch of market needs no reset.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { useIsFocused } from '@react-navigation/native'
import { useCallback, useEffect, useState } from 'react'
import { usePoll } from '../../ui/usePoll'
import {
  osdexDepth,
  osdexFunding,
  osdexMark,
  osdexMarks,
  osdexSymbols,
  osdexTickers,
} from '../exchange/markets'
import type { PerpDepth, PerpFunding, PerpMark, PerpSymbol, PerpTicker } from '../exchange/records'
import { learnStep } from './priceText'

const LAST_SYMBOL = 'osdex_last_symbol'

type BySymbol<Value> = Record<string, Value>

/**
 * If a symbol occurs twice in the list, the later entry wins.
 */
const bySymbol = <Value extends { symbol: string }>(list: Value[]): BySymbol<Value> =>
  Object.fromEntries(list.map((each) => [each.symbol, each]))

/** Returns the market to start with: the last selected one, else Bitcoin. */
function firstMarket(symbols: PerpSymbol[], last: string | null): string {
  const names = symbols.map(({ symbol }) => symbol)
  // With ETH stored but no longer listed, the result is BTC in whatever case the exchange writes
  // it, then the first market. An empty list gives '', which keeps the polls for a single market
  // off.
  return (
    names.find((name) => name === last) ??
    names.find((name) => name.toUpperCase() === 'BTC') ??
    names[0] ??
    ''
  )
}

const SILENT_MS = 5000

/** Whether no update has arrived for a while. Every response is a new object. */
function useIsSilent(latest: object | null, isAsking: boolean): boolean {
  // Starts as undefined, which differs from a `latest` of null, so nothing counts as silent before
  // the first timer has run out.
  const [old, setOld] = useState<object | null>()
  useEffect(() => {
    if (!isAsking) return
    // Each new object restarts the timer. If the same one is still there after 5000 ms, it is
    // remembered as old; the next response differs from it and ends the silence in the same
    // render.
    const timer = setTimeout(() => setOld(latest), SILENT_MS)
    return () => clearTimeout(timer)
  }, [latest, isAsking])
  return old === latest
}

/**
 * Loads the exchange's markets and the figures of the selected one. All figures are stored by market, so that
 * late responses can't appear under another one.
 */
export function useMarkets() {
  const isFocused = useIsFocused()
  const [symbols, setSymbols] = useState<PerpSymbol[]>([])
  const [chosen, setChosen] = useState('')
  const [marks, setMarks] = useState<BySymbol<number>>({})
  const [tickers, setTickers] = useState<BySymbol<PerpTicker>>({})
  const [fundings, setFundings] = useState<BySymbol<PerpFunding>>({})
  const [depth, setDepth] = useState<PerpDepth | null>(null)

  const noteMarks = useCallback((news: PerpMark[]) => {
    const sound = news.filter(({ markPx }) => markPx > 0)
    // Returning the same object when no price differs lets React skip the render. Marks arrive
    // often, so a copy each time would redraw every user of `marks`.
    setMarks((known) =>
      sound.some(({ symbol, markPx }) => known[symbol] !== markPx)
        ? { ...known, ...Object.fromEntries(sound.map(({ symbol, markPx }) => [symbol, markPx])) }
        : known,
    )
  }, [])

  // An empty list leaves the subject in place, so the question is repeated until there are
  // markets.
  usePoll(
    symbols.length ? null : 'markets',
    5000,
    async () => {
      const list = await osdexSymbols()
      // A storage failure counts as no stored choice, so it can't hold back the market list.
      const last = await AsyncStorage.getItem(LAST_SYMBOL).catch(() => null)
      return { list, first: firstMarket(list, last) }
    },
    ({ list, first }) => {
      setSymbols(list)
      setChosen(first)
    },
  )
  // No prices are loaded while another screen is in front.
  usePoll(isFocused ? 'marks' : null, 5000, osdexMarks, noteMarks)
  usePoll(isFocused ? 'tickers' : null, 60_000, osdexTickers, (list) => setTickers(bySymbol(list)))
  usePoll(isFocused ? 'funding' : null, 20_000, osdexFunding, (list) => setFundings(bySymbol(list)))

  const market = isFocused && chosen ? chosen : null
  usePoll(
    market,
    1200,
    () => osdexMark(chosen),
    (mark) => noteMarks([{ ...mark, symbol: chosen }]),
  )
  usePoll(
    market,
    1500,
    () => osdexDepth(chosen),
    (answer) => {
      // The symbol is added here because the returned `depth` is compared with the chosen one: the
      // book of the previous market is hidden until the new one arrives.
      const book = { ...answer, symbol: chosen }
      learnStep(book)
      setDepth(book)
    },
  )

  const ticker = tickers[chosen]
  return {
    symbols,
    symbol: chosen,
    market: symbols.find(({ symbol }) => symbol === chosen),
    choose(symbol: string) {
      setChosen(symbol)
      AsyncStorage.setItem(LAST_SYMBOL, symbol).catch(() => {}) // the next start then shows another market
    },
    marks,
    noteMarks,
    tickers,
    ticker,
    markPx: marks[chosen] ?? ticker?.markPx ?? ticker?.last,
    funding: fundings[chosen],
    depth: depth?.symbol === chosen ? depth : null,
    isSilent: useIsSilent(depth, isFocused),
  }
}

export type Markets = ReturnType<typeof useMarkets>
