/**
 * Money as decimal text in whole units ("0.1"), never as a floating number. Everything a user
 * types into an amount field goes through `parseAmount`.
 */

type DecimalSign = '.' | ','

let keypadSign: DecimalSign | undefined

/** What the keypad of this device offers as its decimal sign. Asking takes a moment, so it waits. */
const deviceSign = () => (keypadSign ??= (1.5).toLocaleString().includes(',') ? ',' : '.')

/** Arabic, Persian and full-width keypads have digits of their own. */
const latinDigits = (text: string) =>
  text.replace(/[٠-٩۰-۹０-９]/g, (digit) => String(digit.charCodeAt(0) & 15)).replace(/٫/g, '.')

/** What an amount field keeps of what was typed or pasted into it. */
export function amountChars(typed: string): string {
  return latinDigits(typed).replace(/[^\d.,]/g, '')
}

/**
 * The amount that was typed, or null when it is none. A comma is a decimal sign, unless the device
 * writes decimals with a dot and the commas stand where thousands do: "1,5" is 1.5 everywhere,
 * "1,000" is a thousand on an English phone. With two decimal signs the amount is refused.
 */
export function parseAmount(typed: string, sign: DecimalSign = deviceSign()): string | null {
  let text = latinDigits(typed.trim())
  if (sign === '.' && /^[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/.test(text)) text = text.replaceAll(',', '')
  text = text.replaceAll(',', '.')
  return /^(\d+\.?\d*|\.\d+)$/.test(text) ? tidy(text) : null
}

/**
 * A number or numeric text of a service as exact decimal text without an exponent; null for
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
  const text = tidy(`${digits.slice(0, point)}.${digits.slice(point)}`)
  return typeof value === 'number' ? sureDigits(text) : text
}

/** A number is sure of 15 digits. The rest may be rounded up: a balance that nobody can pay. */
function sureDigits(text: string): string {
  const [whole = '', fraction = ''] = text.split('.')
  const places = whole === '0' ? fraction.search(/[^0]|$/) + 15 : 15 - whole.length
  return tidy(`${whole}.${fraction.slice(0, Math.max(0, places))}`)
}

/** Without zeros that say nothing. */
function tidy(text: string): string {
  const [whole = '', fraction = ''] = text.split('.')
  const start = whole.replace(/^0+/, '') || '0'
  const end = fraction.replace(/0+$/, '')
  return end ? `${start}.${end}` : start
}

/** Whole base units for the chain. Surplus digits are cut: never send more than was typed. */
export function toBaseUnits(amount: string, decimals: number): bigint {
  const [whole = '', fraction = ''] = amount.split('.')
  return BigInt(whole + fraction.slice(0, decimals).padEnd(decimals, '0') || '0')
}

export function fromBaseUnits(units: bigint, decimals: number): string {
  const digits = units.toString().padStart(decimals + 1, '0')
  const point = digits.length - decimals
  return tidy(`${digits.slice(0, point)}.${digits.slice(point)}`)
}

const fractionDigits = (amount: string) => amount.split('.')[1]?.length ?? 0

/** Negative, zero or positive, as sorting wants it. */
export function compareAmounts(left: string, right: string): number {
  const decimals = Math.max(fractionDigits(left), fractionDigits(right))
  const difference = toBaseUnits(left, decimals) - toBaseUnits(right, decimals)
  return difference === 0n ? 0 : difference < 0n ? -1 : 1
}

/** As far as a token can be divided: the rest can be neither sent nor shown as if it were. */
export const cutAmount = (amount: string, decimals: number): string =>
  fromBaseUnits(toBaseUnits(amount, decimals), decimals)

/** What is left of an amount after a deduction, at least 0. */
export function amountLess(amount: string, deduction: string): string {
  const decimals = Math.max(fractionDigits(amount), fractionDigits(deduction))
  const rest = toBaseUnits(amount, decimals) - toBaseUnits(deduction, decimals)
  return rest > 0n ? fromBaseUnits(rest, decimals) : '0'
}

/** A cost for reading: rounded up to two digits that say something, so that nobody keeps back too little. */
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
 * For reading: thousands grouped by commas, at most `maxFraction` fraction digits. The rest is cut,
 * so that no figure promises more than there is.
 */
export function formatBalance(amount: string | number, maxFraction = 6): string {
  // A sum of numbers may miss by a hair: 0.01 + 0.011 is 0.020999999999999998.
  const value = typeof amount === 'number' ? amount.toPrecision(15) : amount
  const [whole = '0', fraction = ''] = (decimalText(value) ?? '0').split('.')
  const shown = fraction.slice(0, maxFraction).replace(/0+$/, '')
  return shown ? `${grouped(whole)}.${shown}` : grouped(whole)
}
