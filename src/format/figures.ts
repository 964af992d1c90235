/**
 * Number and money formatting. All languages use the English format, as on exchanges. Calculations use
 * exact strings, see `amounts`.
 */

const isFigure = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value)

/** Rounds, and drops the minus of a zero. */
function rounded(value: number, decimals: number): string {
  const text = value.toFixed(decimals)
  return /^-[0.]+$/.test(text) ? text.slice(1) : text
}

/**
 * "1,234.50": a fixed number of decimals, for columns. Not `Intl.NumberFormat`, because its first use
 * would slow down the start of the app more than anything else.
 */
export function formatFixed(value: number, decimals: number): string {
  const [whole = '', fraction] = rounded(value, decimals).split('.')
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ',')
  return fraction ? `${grouped}.${fraction}` : grouped
}

/** "1,234.5": a maximum number of decimals, limited by the precision of the number. */
export function formatNumber(value: number, decimals: number): string {
  const maxDecimals = 14 - Math.floor(Math.log10(Math.abs(value) || 1))
  const text = formatFixed(value, Math.max(0, Math.min(decimals, maxDecimals)))
  return text.includes('.') ? withoutTrailingZeros(text) : text
}

/** Adds a plus to positive numbers. */
const withSign = (text: string) => text.replace(/^\d/, '+$&')

/** "+1,234.50" or "-0.50". Amounts below a cent have enough decimals to show the sign. */
export function signed(value: number): string {
  const size = Math.abs(value)
  const decimals = size >= 1e-6 && size < 0.005 ? Math.ceil(-Math.log10(size)) : 2
  return withSign(formatFixed(value, decimals))
}

/** "+$1,234.50" or "-$0.50". */
export const formatSignedDollars = (value: number): string => signed(value).replace(/\d/, '$$$&')

/** "+3.46%", or "--" if unknown. */
export const formatSignedPercent = (change: unknown, decimals = 2): string =>
  isFigure(change) ? `${withSign(rounded(change, decimals))}%` : '--'

/** Formats a fraction as "62.50%". */
export const formatPercent = (share: unknown, decimals = 2): string =>
  isFigure(share) ? `${rounded(share * 100, decimals)}%` : '--'

/** Checks the formatted text, so that the color always fits it. "--" (unknown) is no loss. */
export const isLoss = (text: string): boolean => /^-[^-]/.test(text)

/** "$1,234.50", or "--" if unknown. */
export const formatDollars = (value: unknown): string =>
  isFigure(value) ? `$${formatFixed(value, 2)}` : '--'

/** Like `formatDollars`, but shows small costs as "<$0.01" and not as zero. */
export const formatCostDollars = (value: number): string =>
  value > 0 && value < 0.01 ? '<$0.01' : formatDollars(value)

const withoutTrailingZeros = (text: string) => text.replace(/\.?0+$/, '')

/** "$1.5K", for small spaces. For negative amounts use `signedUsd`. */
export function usd(value: unknown): string {
  const amount = finite(value)
  const size = Math.abs(amount)
  if (size >= 1e6) return `$${withoutTrailingZeros((amount / 1e6).toFixed(2))}M`
  if (size >= 1000) return `$${withoutTrailingZeros((amount / 1000).toFixed(2))}K`
  const text = withoutTrailingZeros(amount.toFixed(size >= 1 ? 2 : size >= 0.01 ? 4 : 6))
  return `$${text === '-0' ? '0' : text}`
}

/** "+$1.23K" or "-$0.5", with two significant digits below a dollar, or "--" if unknown. */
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

/** "$1.23M", for volumes and market caps. */
export function fmtCompactUsd(value: number | null | undefined): string {
  if (!isFigure(value)) return '--'
  const [size, letter] = UNITS.find(([least]) => value >= least) ?? [1, '']
  return `$${(value / size).toFixed(2)}${letter}`
}

/** Formats a token amount in short form; empty for zero. */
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

/** Formats a price, with fewer decimals for larger ones. */
export function fmtPrice(value: unknown): string {
  if (!isFigure(value)) return '--'
  const size = Math.abs(value)
  return formatNumber(value, size >= 1000 ? 0 : size >= 1 ? 2 : size >= 0.01 ? 4 : 8)
}

/** Formats the price of a coin in the wallet. */
export const coinPrice = (price: number): string => formatNumber(price, price >= 1 ? 2 : 6)

/**
 * Formats a price on an exchange, where every price step counts. `decimals` are those of the market;
 * without them, six digits are precise enough for most markets.
 */
export function marketPrice(price: unknown, decimals?: number): string {
  if (!isFigure(price)) return '--'
  if (decimals !== undefined) return formatFixed(price, decimals)
  const whole = price ? Math.floor(Math.log10(Math.abs(price))) : 0
  return formatFixed(price, Math.min(18, Math.max(0, 5 - whole)))
}
