import { formatBalance } from '../../format/amounts'
import { formatDollars } from '../../format/figures'

/** Formats stablecoins like money, and others like coins. A small amount never shows as 0. */
export function amountText(value: number | string, symbol: string): string {
  const digits = symbol === 'USDT' || symbol === 'USDC' ? 2 : 6
  const figure = formatBalance(value, digits)
  return figure === '0' && Number(value) > 0 ? `<${(10 ** -digits).toFixed(digits)}` : figure
}

/** Returns the value in dollars; "--" if the price is unknown. A small value never shows as 0. */
export const worthText = (amount: number, usd: number): string =>
  usd || !amount ? formatDollars(usd) : '--'
