import { DAY, HOUR } from '../../../src/platform/durations'
import { ServiceError } from '../../errors'
import { type Coin, coinBySymbol } from '../../wallet/coins'
import { candles, priceAt } from '../../wallet/prices'

export type Market = {
  symbol: string
  category: 'crypto' | 'stock' | 'commodity'
  maxLeverage: number
  coin: Coin
}

/** The local price changes in steps. Mark prices move linearly between them. */
const PRICE_STEP = 15_000
export const FUNDING_MS = 8 * HOUR

const crypto: [leverage: number, symbols: string][] = [
  [100, 'BTC ETH'],
  [50, 'SOL BNB XRP DOGE'],
  [20, 'LTC AVAX SUI TON TRX LINK AAVE UNI ARB OP'],
]

const others: [Market['category'], symbol: string, name: string, usd: number][] = [
  ['stock', 'AAPL', 'Apple', 230],
  ['stock', 'NVDA', 'NVIDIA', 140],
  ['stock', 'TSLA', 'Tesla', 340],
  ['commodity', 'GOLD', 'Gold', 2650],
  ['commodity', 'SILVER', 'Silver', 31],
  ['commodity', 'OIL', 'Crude oil', 72],
]

export const markets: readonly Market[] = [
  ...crypto.flatMap(([maxLeverage, symbols]) =>
    symbols.split(' ').map((symbol): Market => {
      const coin = coinBySymbol(symbol)
      if (!coin) throw new Error(`Unknown coin ${symbol}`)
      return { symbol, category: 'crypto', maxLeverage, coin }
    }),
  ),
  ...others.map(([category, symbol, name, usd]): Market => {
    const coin = { id: symbol.toLowerCase(), symbol, name, color: '#888888', usd }
    return { symbol, category, maxLeverage: 20, coin }
  }),
]

export function findMarket(symbol: string): Market {
  const found = markets.find((market) => market.symbol === symbol)
  if (!found) throw new ServiceError(404, 'unknown symbol', 'UNKNOWN_SYMBOL')
  return found
}

/** Returns a pseudorandom number between 0 and 1 that depends only on the seed. */
function chance(seed: string): number {
  let hash = 7
  for (const letter of seed) hash = (hash * 31 + letter.charCodeAt(0)) % 1_000_003
  return (Math.sin(hash) + 1) / 2
}

/** Returns the price step for a price, such as 0.1 for 95,000. */
const tickOf = (price: number) => 10 ** (Math.floor(Math.log10(price)) - 5)
const rounded = (price: number) => Number(price.toPrecision(6))

function indexAt({ coin }: Market, at: number): number {
  const from = priceAt(coin, at)
  const share = (at % PRICE_STEP) / PRICE_STEP
  return from + (priceAt(coin, at + PRICE_STEP) - from) * share
}

/** Returns the mark price, at which positions are valued. */
export function markAt(market: Market, at: number): number {
  return rounded(indexAt(market, at) * (1 + 0.00005 * Math.sin(at / 1700 + market.symbol.length)))
}

/** Returns the price of a market order: the mark price plus or minus the spread. */
export const touch = (mark: number, side: 'buy' | 'sell') =>
  rounded(mark + (side === 'buy' ? tickOf(mark) : -tickOf(mark)))

/** Returns the funding rate that longs pay to shorts each period, as a fraction of the position's value. */
export function fundingRate({ symbol }: Market, period: number): number {
  return Number((0.0003 * chance(`${symbol} ${period}`) - 0.00005).toFixed(6))
}

export const fundingPeriod = (at: number) => Math.floor(at / FUNDING_MS)

export function markOf(market: Market, at: number) {
  return {
    symbol: market.symbol,
    markPx: markAt(market, at),
    indexPx: rounded(indexAt(market, at)),
    funding: fundingRate(market, fundingPeriod(at)),
  }
}

export function tickerOf(market: Market, at: number) {
  const { coin, maxLeverage } = market
  const mark = markOf(market, at)
  const day = candles(coin, HOUR, 24)
  const vol24h = day.reduce((sum, { v }) => sum + v, 0) * maxLeverage
  return {
    ...mark,
    last: mark.markPx,
    change24hPct: Number(((mark.markPx / priceAt(coin, at - DAY) - 1) * 100).toFixed(4)),
    high24h: Math.max(mark.markPx, ...day.map(({ h }) => h)),
    low24h: Math.min(mark.markPx, ...day.map(({ l }) => l)),
    vol24h,
    openInterest: Math.round(vol24h * (0.2 + 0.3 * chance(market.symbol))),
  }
}

const LEVELS = 20

/** Returns an invented order book around the mark price. */
export function depthOf(market: Market, at: number) {
  const mark = markAt(market, at)
  const levels = (side: 'buy' | 'sell', step: number) =>
    Array.from({ length: LEVELS }, (_, index) => {
      const px = rounded(touch(mark, side) + index * step)
      const usd = 4000 * (index + 1) * (0.3 + chance(`${px} ${Math.floor(at / 4000)}`))
      return [px, Number((usd / px).toPrecision(4))]
    })
  const tick = tickOf(mark)
  return { symbol: market.symbol, bids: levels('sell', -tick), asks: levels('buy', tick) }
}
