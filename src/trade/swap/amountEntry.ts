import { decimalText, fromBaseUnits, toBaseUnits } from '../../format/amounts'

/** The maximum number of decimals, for typed and for computed amounts. */
const MAX_DECIMALS = 8

export type Key = '1' | '2' | '3' | '4' | '5' | '6' | '7' | '8' | '9' | '.' | '0' | 'back'

export const isFull = (text: string) => (text.split('.')[1]?.length ?? 0) >= MAX_DECIMALS

/** Returns the amount after a key press. */
export function applyKey(text: string, key: Key): string {
  if (key === 'back') return text.slice(0, -1)
  if (key === '.') return text.includes('.') ? text : `${text || '0'}.`
  if (text === '0' || text === '') return key
  return isFull(text) ? text : text + key
}

/** Two amounts of equal value, as decimal text. */
export type Rate = { pay: string; receive: string }

const DIGITS = 18

/** Returns the amount to pay for a received amount, with as many decimals as the keypad allows. */
export function toPay(receive: string, rate: Rate): string {
  const [wanted, paid, received] = [receive, rate.pay, rate.receive].map((text) =>
    toBaseUnits(text, DIGITS),
  ) as [bigint, bigint, bigint]
  const surplus = 10n ** BigInt(DIGITS - MAX_DECIMALS)
  const units = (wanted * paid) / received
  return fromBaseUnits((units + surplus / 2n) / surplus, MAX_DECIMALS)
}

/** Returns a percentage of an amount, rounded down to the decimals of the keypad. */
export function shareOf(amount: string, percent: number): string {
  return fromBaseUnits((toBaseUnits(amount, MAX_DECIMALS) * BigInt(percent)) / 100n, MAX_DECIMALS)
}

/** Converts a number of the service to decimal text. Returns "0" if it is missing. */
export const figure = (value?: number | string) => decimalText(value) ?? '0'

export const isPositive = (amount: string) => /[1-9]/.test(amount)
