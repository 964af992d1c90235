/**
 * How figures are read. They have the English form in every language, as on exchanges. What is
 * counted with is exact text, see `amounts`.
 */

const isFigure = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value)

/** What rounds to nothing is no loss. */
function rounded(value: number, decimals: number): string {
  const text = value.toFixed(decimals)
  return /^-[0.]+$/.test(text) ? text.slice(1) : text
}

/**
 * "1,234.50": always so many decimals, for columns that must stay in line. Written by hand: no other
 * single thing costs a start as much as the first use of the platform's number formats.
 */
export function formatFixed(value: number, decimals: number): string {
  const [whole = '', fraction] = rounded(value, decimals).split('.')
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ',')
  return fraction ? `${grouped}.${fraction}` : grouped
}

/** "1,234.5": at most so many decimals, and none that the number is too coarse for. */
export function formatNumber(value: number, decimals: number): string {
  const known = 14 - Math.floor(Math.log10(Math.abs(value) || 1))
  const text = formatFixed(value, Math.max(0, Math.min(decimals, known)))
  return text.includes('.') ? withoutTrailingZeros(text) : text
}

/** Gains carry a plus. */
const withSign = (text: string) => text.replace(/^\d/, '+$&')

/** "+1,234.50" or "-0.50"; of less than a cent the digit that tells a loss from a gain. */
export function signed(value: number): string {
  const size = Math.abs(value)
  const decimals = size >= 1e-6 && size < 0.005 ? Math.ceil(-Math.log10(size)) : 2
  return withSign(formatFixed(value, decimals))
}

/** "+$1,234.50" or "-$0.50". */
export const formatSignedDollars = (value: number): string => signed(value).replace(/\d/, '$$$&')

/** "+3.46%"; "--" for what is not known. */
export const formatSignedPercent = (change: unknown, decimals = 2): string =>
  isFigure(change) ? `${withSign(rounded(change, decimals))}%` : '--'

/** A share as "62.50%". */
export const formatPercent = (share: unknown, decimals = 2): string =>
  isFigure(share) ? `${rounded(share * 100, decimals)}%` : '--'

/** Of a text with a sign: the colour never says something else. What is not known is "--", and no loss. */
export const isLoss = (text: string): boolean => /^-[^-]/.test(text)

/** "$1,234.50"; "--" for what is not known. */
export const formatDollars = (value: unknown): string =>
  isFigure(value) ? `$${formatFixed(value, 2)}` : '--'

/** The same for what something costs, which is never nothing. */
export const formatCostDollars = (value: number): string =>
  value > 0 && value < 0.01 ? '<$0.01' : formatDollars(value)

const withoutTrailingZeros = (text: string) => text.replace(/\.?0+$/, '')

/** "$1.5K": where there is little room. The minus of a loss follows the "$"; see `signedUsd`. */
export function usd(value: unknown): string {
  const amount = finite(value)
  const size = Math.abs(amount)
  if (size >= 1e6) return `$${withoutTrailingZeros((amount / 1e6).toFixed(2))}M`
  if (size >= 1000) return `$${withoutTrailingZeros((amount / 1000).toFixed(2))}K`
  const text = withoutTrailingZeros(amount.toFixed(size >= 1 ? 2 : size >= 0.01 ? 4 : 6))
  return `$${text === '-0' ? '0' : text}`
}

/** "+$1.23K" or "-$0.5", of less than a dollar two digits; "--" for what is not known. */
export function signedUsd(value: unknown): string {
  if (!isFigure(value)) return '--'
  const size = Math.abs(value)
  const text = usd(size < 1 ? Number(size.toPrecision(2)) : size)
  if (text === '$0') return text
  return `${value < 0 ? '-' : '+'}${text}`
}

const UNITS: [number, string][] = [
  [1e12, 'T'],
  [1e9, 'B'],
  [1e6, 'M'],
  [1e3, 'K'],
]

/** "$1.23M", for the sums of a market. */
export function fmtCompactUsd(value: number | null | undefined): string {
  if (!isFigure(value)) return '--'
  const [size, letter] = UNITS.find(([least]) => value >= least) ?? [1, '']
  return `$${(value / size).toFixed(2)}${letter}`
}

/** A short quantity of a token; empty for none. */
export function fmtQty(value: unknown): string {
  const amount = finite(value)
  const size = Math.abs(amount)
  if (size === 0) return ''
  if (size >= 1e6) return `${withoutTrailingZeros((amount / 1e6).toFixed(2))}M`
  if (size >= 1000) return formatFixed(Math.round(amount), 0)
  if (size >= 1) return String(Math.round(amount * 100) / 100)
  if (size >= 0.01) return String(Math.round(amount * 10_000) / 10_000)
  return String(Number(amount.toPrecision(2)))
}

function finite(value: unknown): number {
  const amount = Number(value)
  return Number.isFinite(amount) ? amount : 0
}

/** A price among other figures of a token, with fewer decimals the larger it is. */
export function fmtPrice(value: unknown): string {
  if (!isFigure(value)) return '--'
  const size = Math.abs(value)
  return formatNumber(value, size >= 1000 ? 0 : size >= 1 ? 2 : size >= 0.01 ? 4 : 8)
}

/** What a coin of the wallet costs, to the cent. */
export const coinPrice = (price: number): string => formatNumber(price, price >= 1 ? 2 : 6)

/**
 * A price at which an exchange trades. There every step counts, however large the price: `decimals`
 * are those of the market's own step. Six digits in all are as fine as the steps of most markets.
 */
export function marketPrice(price: unknown, decimals?: number): string {
  if (!isFigure(price)) return '--'
  if (decimals !== undefined) return formatFixed(price, decimals)
  const whole = price ? Math.floor(Math.log10(Math.abs(price))) : 0
  return formatFixed(price, Math.min(18, Math.max(0, 5 - whole)))
}
