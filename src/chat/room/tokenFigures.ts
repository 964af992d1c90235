import type { GroupTicker } from '../../api/im'
import type { TokenMarket } from '../../api/wallet'
import { isGenuine } from '../../chains/isGenuine'
import { formatFixed } from '../../format/figures'
import { shortAddress } from '../../format/shortAddress'

/** Formats a price on a token card, without the dollar sign. */
export function cardPrice(price: number): string {
  if (!(price > 0)) return '--'
  if (price >= 1) return formatFixed(price, price >= 1000 ? 0 : 2)
  return price >= 0.01 ? price.toFixed(4) : price.toPrecision(2)
}

/** Formats a price of a pinned token. */
export const tickerPrice = (price: number | null): string =>
  price === null ? '—' : price >= 1 ? formatFixed(price, 2) : price.toPrecision(3)

/** Parses a number of the service, or returns null. */
export function parseNumber(value: unknown): number | null {
  const number = value === null || value === undefined || value === '' ? Number.NaN : Number(value)
  return Number.isFinite(number) ? number : null
}

export type Market = {
  price: number | null
  change: number | null
  symbol?: string
  logo?: string
  verified?: boolean
}

/** Reads price, symbol and logo from a response. */
export const marketOf = ({ token, pools }: TokenMarket): Market => ({
  price: parseNumber(token?.priceUsd),
  change: parseNumber(pools?.[0]?.change24h),
  symbol: token?.symbol,
  logo: token?.imageUrl,
  verified: token?.verified,
})

/**
 * Returns the name and logo of a pinned token. The symbol may imitate another token; in that case the
 * address is shown instead.
 */
export function tickerLook({ chain, contract, symbol, logo }: GroupTicker, market?: Market) {
  const name = bareSymbol(market?.symbol || symbol || contract.slice(0, 4))
  return isFakeToken({ chain, contract, symbol: name }, market?.verified)
    ? { name: shortAddress(contract) }
    : { name: `$${name}`, logo: market?.logo || logo }
}

/** Returns whether the symbol imitates another token. The contract of a chain's own coin is "native". */
export function isFakeToken({ chain, contract, symbol }: GroupTicker, verified?: boolean) {
  const token = /^native$/i.test(contract) ? undefined : contract
  return !isGenuine({ chain, symbol, token, verified })
}

/** Removes the dollar sign that some symbols contain. */
export const bareSymbol = (symbol: string): string => symbol.replace(/^\$/, '')

/** Returns the SVG points of a price line in a box of w by h. */
export function pricePoints(prices: readonly number[], w: number, h: number): string {
  const lowest = Math.min(...prices)
  const range = Math.max(...prices) - lowest || 1
  return prices
    .map((price, i) => {
      const x = (i / (prices.length - 1)) * (w - 2) + 1
      const y = h - 2 - ((price - lowest) / range) * (h - 4)
      return `${Math.round(x * 10) / 10},${Math.round(y * 10) / 10}`
    })
    .join(' ')
}
