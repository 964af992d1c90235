/*
 * Checks the display text of prices, sums, quantities and percentages, which is for reading and
 * not for further calculation. Each formatter first picks decimals or a unit from the size of the
 * unrounded number and rounds afterwards, so the rows sit close to those limits. Missing or
 * invalid input gives "--", "$0" or an empty text, depending on the formatter.
 */
import { expect, test } from 'vitest'
import {
  coinPrice,
  fmtCompactUsd,
  fmtPrice,
  fmtQty,
  formatDollars,
  formatPercent,
  formatSignedPercent,
  isLoss,
  marketPrice,
  signed,
  signedUsd,
  usd,
} from './figures'

// On an exchange, six significant digits decide the decimals: 0.000345678912 has its first digit
// in the fourth place, so it gets 5 + 4 = 9 decimals. Zero has no logarithm and is treated like a
// one-digit number, with five.
test.each([
  [45678.9, '45,679', '45,678.9', '45,678.9'],
  [3151.456, '3,151', '3,151.46', '3,151.46'],
  [Math.PI, '3.14', '3.14', '3.14159'],
  [0.123456, '0.1235', '0.123456', '0.123456'],
  [0.000345678912, '0.00034568', '0.000346', '0.000345679'],
  [-2.5, '-2.5', '-2.5', '-2.50000'],
  [0, '0', '0', '0.00000'],
])('the price %s is shown as %s in general, %s in the wallet and %s on an exchange', (...row) => {
  const [price, short, coin, market] = row
  expect([fmtPrice(price), marketPrice(price)]).toEqual([short, market])
  if (price >= 0) expect(coinPrice(price)).toBe(coin)
})

// `fmtPrice` doesn't convert strings, so "12" counts as unknown here, whereas `usd` and `fmtQty`
// do convert numeric strings.
test('market prices have the decimals of the market, including zeros', () => {
  expect([marketPrice(3155.1, 2), marketPrice(95_123, 1)]).toEqual(['3,155.10', '95,123.0'])
  expect([marketPrice(undefined), fmtPrice('12'), fmtPrice(Number.NaN)]).toEqual(['--', '--', '--'])
})

test.each([
  [1_234_567, '$1.23M'],
  [2.5e12, '$2.50T'],
  [999.5, '$999.50'],
  [999_999, '$1000.00K'],
  [0, '$0.00'],
  [null, '--'],
])('the sum %s is shown as %s', (value, text) => {
  expect(fmtCompactUsd(value)).toBe(text)
})

test.each([
  [1.005, '$1'], // stored as slightly less
  [12.5, '$12.5'],
  [100, '$100'],
  [999.996, '$1000'], // its unit is chosen before it is rounded
  [1500, '$1.5K'],
  [999_999.999, '$1000K'],
  [2_000_000, '$2M'],
  [0.012345, '$0.0123'],
  [0.001234, '$0.001234'],
  [-0.0000001, '$0'],
  [-1500, '$-1.5K'],
  ['abc', '$0'],
  [null, '$0'],
  [Number.NaN, '$0'],
])('%j dollars are %s', (value, text) => {
  expect(usd(value)).toBe(text)
})

// 999,999.5 is below the limit for "M", so it is rounded to a full 1,000,000. `Math.round` rounds
// halves upwards, which turns -1500.5 into -1,500.
test.each([
  [0, ''],
  ['abc', ''],
  [123_456_789, '123.46M'],
  [999_999.5, '1,000,000'],
  [-1500.5, '-1,500'],
  [12.5, '12.5'],
  [-2.5, '-2.5'],
  [0.01234, '0.0123'],
  [0.0012345, '0.0012'],
  [0.00000012345, '1.2e-7'],
])('a quantity of %j is %j', (value, text) => {
  expect(fmtQty(value)).toBe(text)
})

test.each([
  [formatDollars(844.2), '$844.20'],
  [formatDollars(-0.001), '$0.00'],
  [formatDollars(undefined), '--'],
  [signedUsd(1234.5), '+$1.23K'],
  [signedUsd(-5.41), '-$5.41'],
  [signedUsd(-0.1841), '-$0.18'],
  [signedUsd(0.004116), '+$0.0041'],
  [signedUsd(-1e-9), '$0'],
  [signedUsd(undefined), '--'],
  [formatSignedPercent(-3, 1), '-3.0%'],
  [formatSignedPercent(250, 0), '+250%'],
  [formatSignedPercent(Number.NaN), '--'],
  [formatPercent(0.625, 0), '63%'],
  [formatPercent(null), '--'],
])('%s is shown as %s', (shown, expected) => {
  expect(shown).toBe(expected)
})

// Between 0.000001 and 0.005, `signed` adds decimals until a digit shows: -0.004 needs three.
// -1e-9 is below that range and becomes "+0.00", so `isLoss`, which reads the text, reports no
// loss.
test('the sign fits the rounded number', () => {
  expect([signed(1234.5), signed(-0.004), signed(-1)]).toEqual(['+1,234.50', '-0.004', '-1.00'])
  expect([formatSignedPercent(-1.234), formatSignedPercent(-0.001)]).toEqual(['-1.23%', '+0.00%'])
  expect([isLoss(signed(-0.004)), isLoss(signed(-1e-9))]).toEqual([true, false])
})
