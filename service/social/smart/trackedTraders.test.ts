/*
 * Checks that generated trades are the same however the time is divided, and that each position
 * ends with nothing held.
 */
import { expect, test } from 'vitest'
import { DAY } from '../../../src/platform/durations'
import { movesOf, traders } from './trackedTraders'

const now = Date.UTC(2026, 4, 3, 7)

test("the trades don't depend on how often they are requested", () => {
  for (const trader of traders) {
    const once = movesOf(trader, 'seed', now - 3 * DAY, now)
    const often = Array.from({ length: 72 }, (_, hour) => {
      // Neighbouring hours share a boundary. `movesOf` excludes the start and includes the end, so
      // a trade on it is found once.
      const from = now - 3 * DAY + (hour * DAY) / 24
      return movesOf(trader, 'seed', from, from + DAY / 24)
    }).flat()
    expect(often).toEqual(once)
    expect(once.length).toBeGreaterThan(2)
  }
})

test('each position is closed completely, and each data folder has different trades', () => {
  for (const trader of traders) {
    const moves = movesOf(trader, 'seed', now - 10 * DAY, now)
    const rounds = [...new Set(moves.map(({ key }) => key.split(':')[0]))]
    // The period may cut through the first and last round, so only the rounds between are complete
    // for certain.
    for (const round of rounds.slice(1, -1)) {
      const steps = moves.filter(({ key }) => key.startsWith(`${round}:`))
      const left = steps.reduce((sum, { side, qty }) => sum + (side === 'buy' ? qty : -qty), 0)
      expect(Math.abs(left / (steps[0]?.qty ?? 0))).toBeLessThan(1e-9)
    }
    expect(movesOf(trader, 'other', now - 10 * DAY, now)).not.toEqual(moves)
  }
})
