import { decimalText, formatBalance } from '../../format/amounts'
import { marketPrice } from '../../format/figures'
import type { PerpDepth } from '../exchange/records'

/** How finely each market goes, as far as its book was seen. */
const steps = new Map<string, number>()

const decimalsOf = (price: number) => decimalText(price)?.split('.')[1]?.length ?? 0

/** Neighbours in a book differ by the market's price step. */
export function learnStep({ symbol, bids, asks }: PerpDepth) {
  const levels = [...bids, ...asks]
  if (levels.length) steps.set(symbol, Math.max(...levels.map(({ px }) => decimalsOf(px))))
}

/** A price that the market made, with the digits of its own step; "--" while there is none. */
export const priceText = (symbol: string, price: number | null | undefined): string =>
  marketPrice(price || null, steps.get(symbol))

/** The same as a number, for whoever goes by what they see; 0 while there is none. */
export const seenPrice = (symbol: string, price: number | null | undefined): number =>
  price ? Number(priceText(symbol, price).replaceAll(',', '')) : 0

/** A price or quantity that the user typed: with all of its digits. */
export const asTyped = (value: number): string => formatBalance(value, 18)
