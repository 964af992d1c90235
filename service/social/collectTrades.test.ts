/*
 * Checks how a fill splits against the lots held before it: opposite signs close first, and only
 * the excess opens a new position.
 */
import { expect, test } from 'vitest'
import { tradesFromFill } from './collectTrades'

test.each([
  [0, -5, 'open_short -5'],
  [-5, 3, 'close_short 3'],
  [-5, -1, 'open_short -1'],
  [10, -10, 'close_long -10'],
  [10, -15, 'close_long -10, open_short -5'],
])('with %i lots held, a fill of %i is: %s', (before, lots, expected) => {
  const actions = tradesFromFill(before, lots).map((trade) => `${trade.action} ${trade.lots}`)
  expect(actions.join(', ')).toBe(expected)
})
