/*
 * These tables pin how base units, typed text and displayed amounts convert into each other. All
 * amounts travel as strings, so neither the inputs nor the expected values pass through
 * floating-point numbers. Strict parsing answers null for bad input, while the input cleaner keeps
 * whatever can still become an amount.
 */
import { describe, expect, test } from 'vitest'
import {
  fmtRpHuman,
  fmtRpUnits,
  formatUnitsStr,
  parseUnitsStr,
  sanitizeAmountInput,
} from './amounts'

// The sign is taken off before the conversion and put back after it. "1.5" makes BigInt throw,
// which counts as 0.
test.each([
  [`15${'0'.repeat(17)}`, 18, '1.5'],
  ['1', 18, '0.000000000000000001'],
  ['-123', 2, '-1.23'],
  ['100', 0, '100'],
  ['1.5', 2, '0'],
  ['', 6, '0'],
])('%s base units with %i decimals are %s', (units, decimals, text) => {
  expect(formatUnitsStr(units, decimals)).toBe(text)
})

test.each([
  ['1.5', 6, '1500000'],
  [' 2 ', 6, '2000000'],
  ['007', 2, '700'],
  ['1.1234567', 6, null], // too many decimals are rejected, not cut
  ['.5', 6, null],
  ['1.', 6, null],
  ['1.0', 0, null],
])('typed %j with %i decimals is %s', (text, decimals, units) => {
  expect(parseUnitsStr(text, decimals)).toBe(units)
})

describe('formatted amounts', () => {
  // The scale depends on the count of whole digits. 1999999.99 has seven, so it becomes 1.99999
  // and is cut to 1.99M, never rounded up to 2M. K needs `compact`.
  test.each([
    ['1234567', 'ETH', false, '1.23M'],
    ['1999999.99', 'ETH', false, '1.99M'],
    ['1005000', 'ETH', false, '1M'],
    ['123456', 'ETH', false, '123,456'],
    ['123456', 'ETH', true, '123.45K'],
    ['1000', 'ETH', true, '1K'],
    ['1234567890123', 'ETH', false, '1,234.56B'],
    ['12.3456789', 'ETH', false, '12.345678'],
    ['0.000000123', 'ETH', false, '<0.000001'],
    ['007.50', 'ETH', false, '7.5'],
    ['.5', 'ETH', false, '0.5'],
    ['0.000', 'ETH', false, '0'],
    ['', 'ETH', false, '0'],
    ['1e5', 'ETH', false, '1e5'],
    ['12.3456789', 'USDT', false, '12.34'],
    ['0.10', 'usdc.e', false, '0.1'],
    ['-0.001', 'axlUSDC', false, '-<0.01'],
    ['12345.678', 'USDT', true, '12.34K'],
  ])('%s %s (compact: %s) is %s', (text, symbol, compact, shown) => {
    expect(fmtRpHuman(text, symbol, { compact })).toBe(shown)
  })

  test('a token without decimals has 18', () => {
    expect(fmtRpUnits(`2${'0'.repeat(18)}`, undefined, 'ETH')).toBe('2')
  })
})

// Later points are dropped and their digits joined, so "1.2.3" gives 1.23. The whole part stops at
// 15 digits.
test.each([
  ['.', 6, '0.'],
  ['5.', 6, '5.'],
  ['5,', 6, '5.'],
  ['00012', 6, '12'],
  ['000', 6, '0'],
  ['1,5', 6, '1.5'],
  ['1,234.5', 6, '1234.5'],
  ['1.2.3', 6, '1.23'],
  ['-3', 6, '3'],
  ['abc', 6, ''],
  ['0.123456789', 6, '0.123456'],
  ['1234567890123456789', 6, '123456789012345'],
  ['12.34', 0, '12'],
])('typing %j with a maximum of %i decimals leaves %j', (typed, maxFraction, expected) => {
  expect(sanitizeAmountInput(typed, maxFraction)).toBe(expected)
})
