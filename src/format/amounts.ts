/**
 * Money as decimal strings in whole units ("0.1"), never as floating-point numbers. Parse all user
 * input with `parseAmount`.
 */

type DecimalSign = '.' | ','

let cachedSign: DecimalSign | undefined

/** The decimal separator of this device. Loaded on first use, because that takes a moment. */
const deviceSign = () => (cachedSign ??= (1.5).toLocaleString().includes(',') ? ',' : '.')

/** Converts Arabic, Persian and full-width digits. */
const latinDigits = (text: string) =>
  text.replace(/[٠-٩۰-۹０-９]/g, (digit) => String(digit.charCodeAt(0) & 15)).replace(/٫/g, '.')

/** Removes all characters that can't be part of an amount. */
export function amountChars(typed: string): string {
  return latinDigits(typed).replace(/[^\d.,]/g, '')
}

/**
 * Parses a typed amount, or returns null. A comma is a decimal separator, unless the device uses a dot
 * and the commas are in the place of thousands separators: "1,5" is 1.5 everywhere,
 * "1,000" is a thousand on an English phone. Two decimal separators are an error.
 */
export function parseAmount(typed: string, sign: DecimalSign = deviceSign()): string | null {
  let text = latinDigits(typed.trim())
  if (sign === '.' && /^[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/.test(text)) text = text.replaceAll(',', '')
  text = text.replaceAll(',', '.')
  return /^(\d+\.?\d*|\.\d+)$/.test(text) ? trimZeros(text) : null
}

/**
 * Converts a number or numeric string of a service to a decimal string without an exponent, or null for
 * anything else, negative values included.
 */
export function decimalText(value: unknown): string | null {
  if (typeof value !== 'number' && typeof value !== 'string') return null
  const match = /^\+?(\d*)\.?(\d*)(?:e([+-]?\d{1,3}))?$/i.exec(String(value).trim())
  if (!match) return null
  const [, whole = '', fraction = '', exponent = '0'] = match
  if (!whole && !fraction) return null
  const shift = Number(exponent)
  const digits = whole.padStart(1 - shift, '0') + fraction.padEnd(shift, '0')
  const point = Math.max(whole.length, 1 - shift) + shift
  const text = trimZeros(`${digits.slice(0, point)}.${digits.slice(point)}`)
  return typeof value === 'number' ? cutToPrecision(text) : text
}

/** Floating-point numbers have 15 reliable digits. More could show a balance that is slightly too high. */
function cutToPrecision(text: string): string {
  const [whole = '', fraction = ''] = text.split('.')
  const places = whole === '0' ? fraction.search(/[^0]|$/) + 15 : 15 - whole.length
  return trimZeros(`${whole}.${fraction.slice(0, Math.max(0, places))}`)
}

/** Removes leading and trailing zeros. */
function trimZeros(text: string): string {
  const [whole = '', fraction = ''] = text.split('.')
  const start = whole.replace(/^0+/, '') || '0'
  const end = fraction.replace(/0+$/, '')
  return end ? `${start}.${end}` : start
}

/** Converts to base units. Cuts extra digits, to never send more than the user typed. */
export function toBaseUnits(amount: string, decimals: number): bigint {
  const [whole = '', fraction = ''] = amount.split('.')
  return BigInt(whole + fraction.slice(0, decimals).padEnd(decimals, '0') || '0')
}

export function fromBaseUnits(units: bigint, decimals: number): string {
  const digits = units.toString().padStart(decimals + 1, '0')
  const point = digits.length - decimals
  return trimZeros(`${digits.slice(0, point)}.${digits.slice(point)}`)
}

const fractionDigits = (amount: string) => amount.split('.')[1]?.length ?? 0

/** Compares two amounts, for sorting. */
export function compareAmounts(left: string, right: string): number {
  const decimals = Math.max(fractionDigits(left), fractionDigits(right))
  const difference = toBaseUnits(left, decimals) - toBaseUnits(right, decimals)
  return difference === 0n ? 0 : difference < 0n ? -1 : 1
}

/** Cuts an amount to the decimals of its token. */
export const cutAmount = (amount: string, decimals: number): string =>
  fromBaseUnits(toBaseUnits(amount, decimals), decimals)

/** Subtracts two amounts, with a minimum of 0. */
export function amountLess(amount: string, deduction: string): string {
  const decimals = Math.max(fractionDigits(amount), fractionDigits(deduction))
  const difference = toBaseUnits(amount, decimals) - toBaseUnits(deduction, decimals)
  return difference > 0n ? fromBaseUnits(difference, decimals) : '0'
}

/** Formats a cost, rounded up to two significant digits, so that users reserve enough. */
export function formatCost(amount: string | number): string {
  const text = decimalText(typeof amount === 'number' ? amount.toPrecision(15) : amount) ?? '0'
  const [whole = '0', fraction = ''] = text.split('.')
  const zeros = /^0*/.exec(fraction)?.[0].length ?? 0
  const decimals = Math.max(6, whole === '0' ? zeros + 2 : 0)
  const units = toBaseUnits(text, decimals)
  const isCut = compareAmounts(fromBaseUnits(units, decimals), text) < 0
  return formatBalance(fromBaseUnits(isCut ? units + 1n : units, decimals), decimals)
}

const grouped = (whole: string) => whole.replace(/\B(?=(\d{3})+$)/g, ',')

/**
 * Formats an amount with thousands separators and at most `maxFraction` decimals. Cuts the rest, so
 * that the shown balance is never too high.
 */
export function formatBalance(amount: string | number, maxFraction = 6): string {
  // Corrects floating-point errors: 0.01 + 0.011 is 0.020999999999999998.
  const value = typeof amount === 'number' ? amount.toPrecision(15) : amount
  const [whole = '0', fraction = ''] = (decimalText(value) ?? '0').split('.')
  const shown = fraction.slice(0, maxFraction).replace(/0+$/, '')
  return shown ? `${grouped(whole)}.${shown}` : grouped(whole)
}
