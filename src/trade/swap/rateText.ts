import { dispSym } from '../../chains/catalogue'
import { formatBalance } from '../../format/amounts'

/** Formats a price. Small ones get more decimals, so that four digits are significant. */
export function priceFigure(price: number): string {
  const decimals = price >= 1 ? 6 : Math.min(18, Math.ceil(-Math.log10(price)) + 4)
  return formatBalance(price, decimals)
}

/** Formats an amount. Tiny ones get more decimals, so that they don't look like 0. */
export function amountFigure(amount: number): string {
  const short = formatBalance(amount)
  return short === '0' && amount > 0 ? priceFigure(amount) : short
}

type Amount = { symbol: string; amount: number }

/** Returns "1 BNB ≈ 679.5 USDT", or null without amounts. */
export function rateText(sold: Amount, bought: Amount): string | null {
  if (!(sold.amount > 0 && bought.amount > 0)) return null
  const price = priceFigure(bought.amount / sold.amount)
  return `1 ${dispSym(sold.symbol)} ≈ ${price} ${dispSym(bought.symbol)}`
}
