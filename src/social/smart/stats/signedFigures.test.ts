/*
 * Checks the formatters by example, including zero, which gets a plus sign, and missing or NaN
 * input, which becomes "--".
 */
import { expect, test } from 'vitest'
import { signedPercent, signedUsd, wholePercent } from './signedFigures'

// The formatters run while this table is built, before the first test starts.
test.each([
  [signedUsd(1234.5), '+$1.23K'],
  [signedUsd(-0.5), '-$0.5'],
  [signedUsd(0), '+$0'],
  [signedUsd(undefined), '--'],
  [signedPercent(-3, 1), '-3.0%'],
  [signedPercent(250, 0), '+250%'],
  [signedPercent(Number.NaN, 0), '--'],
  [wholePercent(0.625), '63%'],
  [wholePercent(null), '--'],
])('%s reads %s', (shown, expected) => {
  expect(shown).toBe(expected)
})
