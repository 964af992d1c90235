import { balanceFigure } from '../../format/amounts'

/** Dollar coins are read like money, everything else like a coin. */
export const amountText = (value: number | string, symbol: string) =>
  balanceFigure(value, symbol === 'USDT' || symbol === 'USDC' ? 2 : 6)
