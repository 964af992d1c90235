import { decimalText, fromBaseUnits, toBaseUnits } from '../../format/amounts'

/** The keypad's longest fraction; amounts that are worked out keep to it too. */
const MAX_DECIMALS = 8

export type Key = '1' | '2' | '3' | '4' | '5' | '6' | '7' | '8' | '9' | '.' | '0' | 'back'

export const isFull = (text: string) => (text.split('.')[1]?.length ?? 0) >= MAX_DECIMALS

/** The amount after one more key. */
export function applyKey(text: string, key: Key): string {
  if (key === 'back') return text.slice(0, -1)
  if (key === '.') return text.includes('.') ? text : `${text || '0'}.`
  if (text === '0' || text === '') return key
  return isFull(text) ? text : text + key
}

/** Two amounts that are worth the same, as decimal text. */
export type Rate = { pay: string; receive: string }

const DIGITS = 18

/** What has to be paid to receive an amount, rounded to what the keypad could have typed. */
export function toPay(receive: string, rate: Rate): string {
  const [wanted, paid, received] = [receive, rate.pay, rate.receive].map((text) =>
    toBaseUnits(text, DIGITS),
  ) as [bigint, bigint, bigint]
  const surplus = 10n ** BigInt(DIGITS - MAX_DECIMALS)
  const units = (wanted * paid) / received
  return fromBaseUnits((units + surplus / 2n) / surplus, MAX_DECIMALS)
}

/** A part of an amount, cut to what the keypad could have typed. */
export function shareOf(amount: string, percent: number): string {
  return fromBaseUnits((toBaseUnits(amount, MAX_DECIMALS) * BigInt(percent)) / 100n, MAX_DECIMALS)
}

/** For a figure of the service: exact decimal text, "0" when there is none. */
export const figure = (value?: number | string) => decimalText(value) ?? '0'

export const isPositive = (amount: string) => /[1-9]/.test(amount)
