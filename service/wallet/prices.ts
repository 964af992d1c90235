import { DAY, HOUR } from '../../src/platform/durations'
import { type Coin, coinBySymbol } from './coins'

const STEP = 15_000

const phase = (text: string) =>
  [...text].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 9973, 7)

/**
 * Periods of the price waves in hours, with their amplitudes. Long ones are larger, as on real
 * charts.
 */
const WAVES = [
  [0.12, 0.001],
  [0.9, 0.003],
  [3.1, 0.005],
  [9, 0.009],
  [26, 0.014],
  [71, 0.024],
  [190, 0.04],
  [570, 0.05],
  [1700, 0.06],
  [5000, 0.06],
] as const

/**
 * Calculates the local market's price for any time, so that changes, candles and values match. It
 * varies by a few percent per day; stablecoins hardly move.
 */
export function priceAt(coin: Coin, at: number): number {
  if (!coin.usd) return 0
  const time = Math.floor(at / STEP) * STEP
  const start = phase(coin.id)
  const drift = WAVES.reduce(
    (sum, [hours, share], index) =>
      sum + share * Math.sin((2 * Math.PI * time) / (hours * HOUR) + start * (index + 1)),
    0,
  )
  return Number((coin.usd * (1 + drift * (coin.steady ? 0.002 : 1))).toPrecision(8))
}

export function dayChange(coin: Coin, at: number): number {
  return Number(((priceAt(coin, at) / priceAt(coin, at - DAY) - 1) * 100).toFixed(4))
}

/** Returns the value in US dollars; 0 for unknown coins. */
export function valueUsd(symbol: string, amount: string | number, at = Date.now()): number {
  const coin = coinBySymbol(symbol)
  return coin ? Number((Number(amount) * priceAt(coin, at)).toPrecision(12)) : 0
}

export type Candle = { t: number; o: number; h: number; l: number; c: number; v: number }

/** Returns the latest candles, the oldest first; `t` is in seconds. */
export function candles(coin: Coin, lengthMs: number, count: number): Candle[] {
  const last = Math.floor(Date.now() / lengthMs) * lengthMs
  return Array.from({ length: count }, (_, index) => {
    const from = last - (count - 1 - index) * lengthMs
    const until = Math.min(from + lengthMs, Date.now())
    const points = Array.from({ length: 13 }, (_, part) =>
      priceAt(coin, from + ((until - from) * part) / 12),
    )
    const high = Math.max(...points)
    const low = Math.min(...points)
    return {
      t: from / 1000,
      o: points[0] ?? 0,
      h: high,
      l: low,
      c: points.at(-1) ?? 0,
      v: Math.round((lengthMs / HOUR) * 1_000_000 * (1 + (high / low - 1) * 50)),
    }
  })
}
