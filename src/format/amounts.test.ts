/*
 * Checks how typed text, service values and token units become exact decimal strings, and how
 * these are displayed. Input passes through `parseAmount` or `decimalText`; arithmetic then turns
 * the strings into bigint base units with a common number of decimals. Balances are cut and costs
 * rounded up, so the two directions of rounding are tested separately.
 */
import { expect, test } from 'vitest'
import {
  amountChars,
  amountLess,
  compareAmounts,
  cutAmount,
  decimalText,
  formatBalance,
  formatCost,
  fromBaseUnits,
  parseAmount,
  toBaseUnits,
} from './amounts'

// With a decimal comma, "1,000" becomes "1.000" and is trimmed to "1", while "1,234,567.8" ends up
// with three dots and is rejected. "0,001" stays a fraction on both phones, because a group of
// thousands can't start with 0.
test.each([
  // typed, on an English phone, on a German phone
  ['1,5', '1.5', '1.5'],
  ['1.5', '1.5', '1.5'],
  ['1,000', '1000', '1'],
  ['1,234,567.8', '1234567.8', null],
  ['0,001', '0.001', '0.001'],
  ['1.000', '1', '1'],
  ['007.50', '7.5', '7.5'],
  ['.5', '0.5', '0.5'],
  ['5.', '5', '5'],
  [' ١٢٫٥ ', '12.5', '12.5'],
  ['1.2.3', null, null],
  ['1.234,5', null, null],
  ['1,5,0', null, null],
  ['.', null, null],
  ['', null, null],
  ['1e3', null, null],
  ['-1', null, null],
])('%j is read as %j, and as %j with a decimal comma', (typed, english, german) => {
  expect(parseAmount(typed, '.')).toBe(english)
  expect(parseAmount(typed, ',')).toBe(german)
})

test('an amount field drops everything but digits and signs', () => {
  expect(amountChars('$ 1 234,5 USDT')).toBe('1234,5')
})

// Only values of type number are cut to 15 significant digits, counted after leading zeros:
// 12.345678901234567 keeps 2 + 13 digits. Strings keep all their digits.
test.each([
  [0.1, '0.1'],
  [1e-7, '0.0000001'],
  [1.5e21, '1500000000000000000000'],
  [12.345678901234567, '12.3456789012345'],
  [0.00012345678901234567, '0.000123456789012345'],
  ['12.5e-3', '0.0125'],
  ['1.2345e2', '123.45'],
  ['123456789.123456789123456789', '123456789.123456789123456789'],
  ['0.00', '0'],
  ['-1', null],
  [Number.NaN, null],
  ['', null],
  [null, null],
])('%j from a service is read as %j', (value, text) => {
  expect(decimalText(value)).toBe(text)
})

test.each([
  ['2.5', 2, 250n],
  ['0.129', 2, 12n],
  ['7.9', 0, 7n],
  ['0.000000000000000001', 18, 1n],
])('%s with %i decimals is %s base units', (amount, decimals, units) => {
  expect(toBaseUnits(amount, decimals)).toBe(units)
})

// 9007199254740993 is 2^53 + 1, which a floating-point number can't hold. "1" and "1.0" are equal
// because both become 10 base units at one decimal.
test('amounts too large for floating-point numbers stay exact', () => {
  expect(compareAmounts('0.10000000000000000001', '0.1')).toBeGreaterThan(0)
  expect(compareAmounts('9', '10')).toBeLessThan(0)
  expect(compareAmounts('1', '1.0')).toBe(0)
  expect(amountLess('1', '0.0021')).toBe('0.9979')
  expect(amountLess('9007199254740993', '0.000000000000000001')).toBe(
    '9007199254740992.999999999999999999',
  )
  expect(amountLess('0.1', '0.3')).toBe('0')
  expect(fromBaseUnits(5n, 8)).toBe('0.00000005')
})

test.each([
  ['1234567.1234567', '1,234,567.123456'],
  [0.9999999, '0.999999'],
  ['12.500', '12.5'],
  ['100', '100'],
  [0.01 + 0.011, '0.021'],
])('%j is shown as %s', (amount, figure) => {
  expect(formatBalance(amount)).toBe(figure)
})

test('an amount is cut to the decimals of its token, a cost is rounded up', () => {
  expect([cutAmount('2.5', 0), cutAmount('1.23456789', 6)]).toEqual(['2', '1.234567'])
  // 0.0000321234 is cut to 32 units of 0.000001; as that is less than the cost, one unit is added.
  // 0.0000326 also gives 33, and 0.3 leaves no remainder to round up.
  expect([0.0000326, 0.0000321234, 0.1 + 0.2, 13.3456781, 0].map(formatCost)).toEqual([
    '0.000033',
    '0.000033',
    '0.3',
    '13.345679',
    '0',
  ])
})
