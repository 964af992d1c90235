import { decimalText, formatBalance } from '../../format/amounts'
import { marketPrice } from '../../format/figures'
import type { PerpDepth } from '../exchange/records'

/** The number of decimals of each market's prices, as seen in its order book. */
const steps = new Map<string, number>()

const decimalsOf = (price: number) => decimalText(price)?.split('.')[1]?.length ?? 0

/** Learns the number of decimals from an order book. */
export function learnStep({ symbol, bids, asks }: PerpDepth) {
  const levels = [...bids, ...asks]
  if (levels.length) steps.set(symbol, Math.max(...levels.map(({ px }) => decimalsOf(px))))
}

/** Formats a price with the decimals of its market. Returns "--" without a price. */
export const priceText = (symbol: string, price: number | null | undefined): string =>
  marketPrice(price || null, steps.get(symbol))

/** Returns the price as a number with the displayed decimals, or 0 without a price. */
export const seenPrice = (symbol: string, price: number | null | undefined): number =>
  price ? Number(priceText(symbol, price).replaceAll(',', '')) : 0

/** Formats a typed price or quantity with all of its decimals. */
export const asTyped = (value: number): string => formatBalance(value, 18)
