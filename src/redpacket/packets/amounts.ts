import {
  amountChars,
  formatBalance,
  fromBaseUnits,
  parseAmount,
  toBaseUnits,
} from '../../format/amounts'
import { isStableSymbol } from '../../wallet/config/clientConfig'

/** Converts base units from the service to exact decimal text. */
export function formatUnitsStr(units: string | number | undefined, decimals: number): string {
  const whole = baseUnits(units)
  return whole < 0n ? `-${fromBaseUnits(-whole, decimals)}` : fromBaseUnits(whole, decimals)
}

/** Converts base units from the service to a bigint. Returns 0 for invalid values. */
export function baseUnits(units: string | number | undefined): bigint {
  try {
    return BigInt(units ?? 0)
  } catch {
    return 0n
  }
}

/** Converts a typed amount to base units. Returns null if it is invalid or has too many decimals. */
export function parseUnitsStr(text: string, decimals: number): string | null {
  const [, amount, fraction = ''] = /^(\d+(?:\.(\d+))?)$/.exec(text.trim()) ?? []
  if (!amount || fraction.length > decimals) return null
  return toBaseUnits(amount, decimals).toString()
}

type Options = {
  /** Shows thousands as K. */
  compact?: boolean
}

const SCALES = [
  ['B', 9],
  ['M', 6],
  ['K', 3],
] as const

/** Shortens decimal text for cards and lists, without the symbol. Cuts digits instead of rounding. */
export function fmtRpHuman(text: string | undefined, symbol: string, { compact }: Options = {}) {
  const trimmed = (text ?? '').trim()
  const match = /^(-?)0*(\d*)\.?(\d*)$/.exec(trimmed)
  if (!match) return trimmed
  const [, sign = '', whole = '', fraction = ''] = match

  const scale = SCALES.find(([unit, digits]) => whole.length > digits && (unit !== 'K' || compact))
  if (scale) {
    const [unit, digits] = scale
    return `${sign}${formatBalance(`${whole.slice(0, -digits)}.${whole.slice(-digits)}`, 2)}${unit}`
  }

  const places = isStableSymbol(symbol) ? 2 : 6
  const isTooSmall = !whole && /[1-9]/.test(fraction) && !/[1-9]/.test(fraction.slice(0, places))
  if (isTooSmall) return `${sign}<0.${'1'.padStart(places, '0')}`
  return sign + formatBalance(`${whole || '0'}.${fraction}`, places)
}

export const fmtRpUnits = (
  units: string | number | undefined,
  decimals: number | undefined,
  symbol: string,
  options?: Options,
) => fmtRpHuman(formatUnitsStr(units, decimals ?? 18), symbol, options)

/** Removes everything from the typed text that isn't part of an amount. */
export function sanitizeAmountInput(typed: string, maxFraction: number): string {
  const chars = amountChars(typed)
  // Removes the thousands separators of a pasted "1,234.5".
  const text = (/,\d/.test(chars) && parseAmount(chars)) || chars.replaceAll(',', '.')
  const [whole = '', ...fractions] = text.split('.')
  const shownWhole = whole.replace(/^0+(?=\d)/, '').slice(0, 15)
  if (!fractions.length || maxFraction <= 0) return shownWhole
  return `${shownWhole || '0'}.${fractions.join('').slice(0, maxFraction)}`
}
