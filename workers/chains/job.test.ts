/*
 * Checks that baseUnits converts typed amounts exactly, beyond the precision of floating point,
 * and refuses malformed or zero ones.
 */
import { expect, test } from 'vitest'
import { baseUnits } from './job'

test.each([
  ['0.123456789012345678', 18, 123456789012345678n],
  ['2.5', 2, 250n],
  ['0.129', 2, 12n],
  ['.5', 3, 500n],
  ['7.', 0, 7n],
  ['123456789012345678901.000000000000000001', 18, 123456789012345678901000000000000000001n],
])('%j with %i decimals is %s base units', (typed, decimals, units) => {
  expect(baseUnits(typed, decimals)).toBe(units)
})

// At 2 decimals, "0.001" is cut to 0 units and refused like "0".
test.each(['', '.', '-1', '1e3', '1.2.3', '0x10', '1,5', '0', '0.001'])(
  '%j is refused',
  (typed) => {
    expect(() => baseUnits(typed, 2)).toThrow()
  },
)
