/*
 * Checks trade, margin and liquidation arithmetic against amounts worked out by hand. The helper
 * builds positions that go straight into the pure functions, so no database or clock takes part.
 * Expected money is scaled by UNIT, since the functions calculate in millionths.
 */
import { expect, test } from 'vitest'
import {
  applyTrade,
  type Held,
  liquidationPrice,
  marginOf,
  type Position,
  standing,
  UNIT,
} from './margin'

/**
 * Negative lots give a short position with a negative cost: long(-2, 100) costs -200 USDC.
 */
const long = (lots: number, price: number, leverage = 10): Position => ({
  lots: lots * UNIT,
  cost: lots * price * UNIT,
  leverage,
})

// Adding 2 at 110 to 2 at 100 costs 420 for 4, hence 105 each. The crumbs have a margin of 0, so
// their leverage falls back to that of the trade.
test.each<[string, Position | null, number, number, Position | null, number]>([
  ['opens', null, 2, 100, long(2, 100), 0],
  ['adds', long(2, 100), 2, 110, long(4, 105), 0],
  ['adds crumbs that cost nothing', long(1e-6, 0), 1e-6, 0.3, long(2e-6, 0), 0],
  ['closes half', long(4, 105), -2, 100, long(2, 105), -10],
  ['closes all', long(2, 105), -2, 110, null, 10],
  ['turns', long(2, 100), -3, 110, long(-1, 110), 20],
  ['closes a short', long(-2, 100), 2, 90, null, 20],
  ['closes half a short', long(-2, 100), 1, 110, long(-1, 100), -10],
])('calculates a trade that %s', (_, before, lots, price, position, realised) => {
  expect(applyTrade(before, lots * UNIT, price, 10)).toEqual({
    position,
    realised: realised * UNIT,
  })
})

test('adding to a position with another leverage keeps its margin', () => {
  // The margins are 200 / 5 = 40 and 100 / 1 = 100, so the leverage becomes 300 / 140.
  const { position } = applyTrade(long(2, 100, 5), 1 * UNIT, 100, 1)
  expect(position && marginOf(position) / UNIT).toBe(40 + 100)
})

test('closing in parts gives the same profit as closing at once', () => {
  const bought = applyTrade(null, 1_000_003, 0.3333337, 5).position
  const whole = applyTrade(bought, -1_000_003, 0.25, 5).realised
  let position = bought
  let realised = 0
  for (const lots of [333_333, 333_333, 333_337]) {
    const part = applyTrade(position, -lots, 0.25, 5)
    position = part.position
    realised += part.realised
  }
  expect(position).toBeNull()
  expect(Math.abs(realised - whole)).toBeLessThanOrEqual(2) // one rounding error for each part
})

test("unrealized losses reduce the withdrawable amount, but profits don't raise it", () => {
  const money = { balance: 1000 * UNIT, bonus: 100 * UNIT }
  const at = (mark: number): Held[] => [{ position: long(10, 500), mark, maxLeverage: 50 }]
  // The margin is 5000 / 10 = 500, plus 50 reserved. Free is 1200 - 550, but withdrawable starts
  // from the balance: 1000 - 550.
  expect(standing(money, at(520), 50 * UNIT)).toEqual({
    unrealised: 200 * UNIT,
    equity: 1200 * UNIT,
    maintenance: 52 * UNIT,
    free: 650 * UNIT,
    withdrawable: 450 * UNIT,
  })
  expect(standing(money, at(480), 0).withdrawable).toBe(300 * UNIT)
  expect(standing(money, at(400), 0)).toMatchObject({ free: -500 * UNIT, withdrawable: 0 })
  expect(standing(money, [], 0).withdrawable).toBe(900 * UNIT)
})

test.each([10, -10])(
  'at the liquidation price of %i lots equity is the maintenance margin',
  (lots) => {
    const money = { balance: 1000 * UNIT, bonus: 0 }
    const other: Held = { position: long(1, 900), mark: 1000, maxLeverage: 20 }
    const at = (mark: number): Held => ({ position: long(lots, 500), mark, maxLeverage: 50 })
    // The mark of 505 cancels out of the result. For 10 lots it is (5050 - 1125) / 9.9, rounded to
    // 396.465.
    const price = liquidationPrice(at(505), standing(money, [at(505), other], 0)) ?? 0
    const { equity, maintenance } = standing(money, [at(price), other], 0)
    expect(price > 500).toBe(lots < 0)
    expect(Math.abs(equity - maintenance)).toBeLessThan(0.01 * UNIT) // the price has six decimals
  },
)
