import { type Coin, coinBySymbol } from './coins'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR
const STEP = 15_000

const phase = (text: string) =>
  [...text].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 9973, 7)

/**
 * The local market: a price for every moment, so that changes, candles and values agree with each
 * other. It wanders by a few percent a day; stablecoins hardly move.
 */
export function priceAt(coin: Coin, at: number): number {
  if (!coin.usd) return 0
  const time = Math.floor(at / STEP) * STEP
  const start = phase(coin.id)
  const wave = (period: number, share: number) =>
    share * Math.sin((2 * Math.PI * time) / period + start * share * 100)
  const drift =
    wave(43 * HOUR, 0.022) +
    wave(9 * HOUR, 0.012) +
    wave(53 * MINUTE, 0.003) +
    wave(7 * MINUTE, 0.0008)
  return Number((coin.usd * (1 + drift * (coin.steady ? 0.01 : 1))).toPrecision(8))
}

export function dayChange(coin: Coin, at: number): number {
  return Number(((priceAt(coin, at) / priceAt(coin, at - DAY) - 1) * 100).toFixed(4))
}

/** Value of an amount in US dollars; 0 for what the market does not know. */
export function valueUsd(symbol: string, amount: string | number): number {
  const coin = coinBySymbol(symbol)
  return coin ? Number((Number(amount) * priceAt(coin, Date.now())).toFixed(6)) : 0
}

export type Candle = { t: number; o: number; h: number; l: number; c: number; v: number }

/** The last candles up to now, oldest first; `t` in seconds. */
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
