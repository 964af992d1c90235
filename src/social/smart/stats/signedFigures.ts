import { usd } from '../../feed/figures'

const isFigure = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value)

/** "+$1.23K" or "-$0.5"; "--" when the service knows no figure. */
export const signedUsd = (value: unknown): string =>
  isFigure(value) ? `${value < 0 ? '-' : '+'}${usd(Math.abs(value))}` : '--'

export const signedPercent = (percent: unknown, decimals: number): string =>
  isFigure(percent) ? `${percent < 0 ? '' : '+'}${percent.toFixed(decimals)}%` : '--'

/** A fraction as whole percent, without a sign. */
export const wholePercent = (fraction: unknown): string =>
  isFigure(fraction) ? `${Math.round(fraction * 100)}%` : '--'
