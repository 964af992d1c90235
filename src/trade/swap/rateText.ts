import { dispSym } from '../../chains/catalogue'
import { formatBalance } from '../../format/amounts'

/** Small prices get more digits, so that four of them say something. */
export function priceFigure(price: number): string {
  const decimals = price >= 1 ? 6 : Math.min(18, Math.ceil(-Math.log10(price)) + 4)
  return formatBalance(price, decimals)
}

/** For reading; a tiny amount gets the digits that tell it from nothing. */
export function amountFigure(amount: number): string {
  const short = formatBalance(amount)
  return short === '0' && amount > 0 ? priceFigure(amount) : short
}

type Amount = { symbol: string; amount: number }

/** "1 BNB ≈ 679.5 USDT", or null while there is nothing to compare. */
export function rateText(sold: Amount, bought: Amount): string | null {
  if (!(sold.amount > 0 && bought.amount > 0)) return null
  const price = priceFigure(bought.amount / sold.amount)
  return `1 ${dispSym(sold.symbol)} ≈ ${price} ${dispSym(bought.symbol)}`
}
