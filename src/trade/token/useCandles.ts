/*
 * Loads the price bars of a page's token for one interval and keeps the last ones on display while
 * others load. On-chain tokens are requested by network, pool and contract, coins by their symbol.
 * Each answer carries the token and interval it was requested for, and these decide whether it may
 * still be shown.
 */
import { useRef } from 'react'
import { Discover } from '../../api/wallet'
import { answerOf, useLoad } from '../../ui/useLoad'
import type { Candle } from './chart/bars'
import type { TokenPage } from './useTokenPage'

/** The bar length of each interval, as parameters of the candle request. */
const POOL_INTERVALS = {
  '1H': ['minute', '15'],
  '4H': ['hour', '1'],
  '1D': ['hour', '4'],
  '1W': ['day', '1'],
} as const
const CRYPTO_INTERVALS = ['1H', '4H', '1D', '1W', '1M', '1Y'] as const

export type Interval = (typeof CRYPTO_INTERVALS)[number]

export const intervalsOf = (kind: TokenPage['kind']): readonly Interval[] =>
  kind === 'onchain' ? (Object.keys(POOL_INTERVALS) as Interval[]) : CRYPTO_INTERVALS

const BARS = 200
const NONE: readonly Candle[] = []

/** Loads the bars of an interval. The previous bars stay until then. */
export function useCandles(page: TokenPage, interval: Interval) {
  const { kind, network, contract, resolved } = page
  const pool = page.pool?.poolAddress ?? ''
  const coin = resolved?.symbol || page.symbol

  const token = kind === 'onchain' ? [network, pool, contract].join('|') : coin
  async function ask() {
    // An interval without an entry, such as "1M", falls back to bars of 4 hours.
    const [unit, count] = (POOL_INTERVALS as Record<string, readonly [string, string]>)[
      interval
    ] ?? ['hour', '4']
    const { list = [] } =
      kind === 'onchain'
        ? await Discover.ohlc(network, pool, unit, count, BARS, contract)
        : await Discover.cryptoCandles(coin, interval)
    const candles: Candle[] = list.map((row) => ({ ...row, v: row.v ?? 0 }))
    return { token, interval, candles }
  }

  const { load, retry } = useLoad(kind && `${token} ${interval}`, ask)
  const last = useRef(answerOf(load))
  last.current = answerOf(load) ?? last.current
  // Only the token is compared: after a switch from "1H" to "1D" the old bars stay, and the
  // returned `interval` is still "1H".
  const displayed = last.current?.token === token ? last.current : undefined
  return { candles: displayed?.candles ?? NONE, interval: displayed?.interval, load, retry }
}
