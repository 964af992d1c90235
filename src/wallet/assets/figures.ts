import { balanceFigure, usdFigure } from '../../format/amounts'

export const usdText = (value?: number) => `$${usdFigure(value ?? 0)}`

/** Dollar coins are read like money, everything else like a coin. */
export const amountText = (value: number | string, symbol: string) =>
  balanceFigure(value, symbol === 'USDT' || symbol === 'USDC' ? 2 : 6)
