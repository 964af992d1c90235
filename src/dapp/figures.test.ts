/*
 * Pins the rounding and the placeholder of both formatters.
 */
import { expect, test } from 'vitest'
import { fmtCompactUsd, fmtPrice } from './figures'

test.each([
  [45678.9, '45,679'],
  [Math.PI, '3.14'],
  [0.123456, '0.1235'],
  [0.000345678912, '0.00034568'],
  [-2.5, '-2.5'],
  [0, '0'],
  ['12', '--'],
  [Number.NaN, '--'],
])('the price %s reads %s', (value, text) => {
  expect(fmtPrice(value)).toBe(text)
})

// 999_999 stays in thousands because the unit is chosen before rounding: 999.999 then becomes
// 1000.00.
test.each([
  [1_234_567, '$1.23M'],
  [2.5e12, '$2.50T'],
  [999.5, '$999.50'],
  [999_999, '$1000.00K'],
  [0, '$0.00'],
  [null, '--'],
])('the sum %s reads %s', (value, text) => {
  expect(fmtCompactUsd(value)).toBe(text)
})
