import { formatBalance } from '../../format/amounts'
import { formatDollars } from '../../format/figures'

/** Dollar coins are read like money, everything else like a coin. What is there never reads as nothing. */
export function amountText(value: number | string, symbol: string): string {
  const digits = symbol === 'USDT' || symbol === 'USDC' ? 2 : 6
  const figure = formatBalance(value, digits)
  return figure === '0' && Number(value) > 0 ? `<${(10 ** -digits).toFixed(digits)}` : figure
}

/** What is there is worth something, so that a worth of nothing only means that nobody knows its price. */
export const worthText = (amount: number, usd: number): string =>
  usd || !amount ? formatDollars(usd) : '--'
