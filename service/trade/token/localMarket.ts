import { createHash } from 'node:crypto'
import { sha256 } from '@noble/hashes/sha2.js'
import { base58, createBase58check } from '@scure/base'
import { HOUR } from '../../../src/platform/durations'
import { type Coin, coins } from '../../wallet/coins'
import { type Candle, candles, dayChange, priceAt } from '../../wallet/prices'
import type { ListedToken } from '../../wallet/tokens'

/**
 * Invented market data: market caps, pools and holders. It doesn't change between calls and fits the local prices,
 * but has nothing to do with the real market.
 */

const priced = coins.filter((coin) => coin.usd)
/** Stocks and commodities rank after the last coin. */
const rankOf = (coin: Coin) => priced.indexOf(coin) + 1 || priced.length + 1

/** The supply decreases with the rank. */
const supplyOf = (coin: Coin) => 1.9e12 / rankOf(coin) ** 1.4 / (coin.usd ?? 1)

export const marketCapAt = (coin: Coin, at: number) =>
  Math.round(supplyOf(coin) * priceAt(coin, at))

/** Returns the latest bars, with a volume that fits the market cap. */
export function barsOf(coin: Coin, lengthMs: number, count: number): Candle[] {
  const size = (supplyOf(coin) * (coin.usd ?? 0)) / 8e8
  return candles(coin, lengthMs, count).map((bar) => ({ ...bar, v: Math.round(bar.v * size) }))
}

export function figuresOf(coin: Coin) {
  const now = Date.now()
  const priceUsd = priceAt(coin, now)
  const day = barsOf(coin, HOUR, 24)
  const mcap = marketCapAt(coin, now)
  return {
    priceUsd,
    change24h: dayChange(coin, now),
    high24h: Math.max(...day.map((bar) => bar.h)),
    low24h: Math.min(...day.map((bar) => bar.l)),
    vol24h: day.reduce((sum, bar) => sum + bar.v, 0),
    mcap,
    fdv: Math.round(mcap * 1.08),
    rank: rankOf(coin),
  }
}

/** Returns an address in the chain's format that nobody owns. */
export function strangeAddress(chain: string, seed: string): string {
  const bytes = new Uint8Array(createHash('sha256').update(`${chain}:${seed}`).digest())
  if (chain === 'SOL') return base58.encode(bytes)
  if (chain === 'TRX') return createBase58check(sha256).encode(bytes.slice(0, 21).fill(0x41, 0, 1))
  return `0x${Buffer.from(chain === 'SUI' ? bytes : bytes.slice(0, 20)).toString('hex')}`
}

export const poolAddresses = ({ chain, address }: ListedToken) =>
  ['first pool', 'second pool'].map((name) => strangeAddress(chain, `${address} ${name}`))

export function poolsOf(token: ListedToken, coin: Coin) {
  const { priceUsd, change24h, mcap } = figuresOf(coin)
  return poolAddresses(token).map((poolAddress, index) => {
    const liquidityUsd = Math.round((mcap * 0.004) / (index + 1))
    return { poolAddress, liquidityUsd, priceUsd, change24h, mcap }
  })
}

export function holdersOf({ chain, address }: ListedToken) {
  return Array.from({ length: 12 }, (_, index) => ({
    account: strangeAddress(chain, `${address} holder ${index}`),
    percent: Number((0.09 / (index + 1.5)).toFixed(4)),
    is_locked: index === 2 ? 1 : 0,
  }))
}
