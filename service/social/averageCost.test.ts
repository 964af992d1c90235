/*
 * Feeds lists of trades through `applyTrade` one after the other, each starting from the position
 * the last one left, and checks the profit of each trade, the final position and, in some rows,
 * the summed cost. The small builders keep the rows of the table short.
 */
import { expect, test } from 'vitest'
import { applyTrade, type Position, type Trade } from './averageCost'

const buy = (qty: number, priceUsd: number): Trade => ({ side: 'buy', qty, priceUsd })
const sell = (qty: number, priceUsd: number): Trade => ({ side: 'sell', qty, priceUsd })
const send = (qty: number): Trade => ({ side: 'out', qty, priceUsd: 0 })
/** A trade of a short position, or one with a fee. */
const short = (trade: Trade, feeUsd = 0): Trade => ({ ...trade, feeUsd, isShort: 1 })

// Each row lists trades, the profit per trade (null where nothing was realized), the final
// position and, optionally, the total cost of the closed parts. In the row about fees, opening at
// 100 with a fee of 2 gives 98 and closing at 97 costs 99, so the result is -1.
test.each<
  [name: string, trades: Trade[], earned: (number | null)[], left: Position, cost?: number]
>([
  [
    'a rise, sold in two parts',
    [buy(2, 10), sell(1, 15), sell(1, 8)],
    [null, 5, -2],
    { qty: 0, avgCostUsd: 10 },
  ],
  [
    'two purchases share one average',
    [buy(1, 10), buy(3, 30), sell(2, 35)],
    [null, null, 20],
    { qty: 2, avgCostUsd: 25 },
  ],
  [
    'what was received without a price earns nothing',
    [sell(5, 100)],
    [null],
    { qty: 0, avgCostUsd: 0 },
  ],
  [
    'only the bought part of a sale counts, and its cost',
    [buy(1, 10), sell(4, 12)],
    [null, 2],
    { qty: 0, avgCostUsd: 10 },
    10,
  ],
  [
    'what was sent away earns nothing, also when it is back',
    [buy(2, 10), send(1), buy(1, 20), send(1), sell(4, 50)],
    [null, null, null, null, 35],
    { qty: 0, avgCostUsd: 15 },
    15,
  ],
  [
    'nothing is left of what was bought in odd parts',
    [buy(0.1, 10), buy(0.2, 10), sell(0.3, 10)],
    [null, null, 0],
    { qty: 0, avgCostUsd: 10 },
  ],
  [
    'a new position forgets the old cost',
    [buy(1, 10), sell(1, 20), buy(1, 50), sell(1, 50)],
    [null, 10, null, 0],
    { qty: 0, avgCostUsd: 50 },
  ],
  [
    'a fall that was bet on, half of it',
    [short(sell(2, 100)), short(buy(1, 50))],
    [null, 50],
    { qty: 1, avgCostUsd: 100 },
    100,
  ],
  [
    'a bet that earned less than its fees',
    [short(sell(1, 100), 2), short(buy(1, 97), 2)],
    [null, -1],
    { qty: 0, avgCostUsd: 98 },
    98,
  ],
])('%s', (_, trades, earned, left, cost) => {
  let position: Position = { qty: 0, avgCostUsd: 0 }
  let costUsd = 0
  const results = trades.map((trade) => {
    const result = applyTrade(position, trade)
    position = result.position
    costUsd += result.costUsd
    return result.realizedUsd
  })
  // Rounding hides floating-point noise, and null passes through `usd &&` as it is.
  expect(results.map((usd) => usd && Number(usd.toFixed(9)))).toEqual(earned)
  // The quantity must match exactly: 0.1 + 0.2 - 0.3 leaves a tiny rest that `applyTrade` has to
  // turn into 0.
  expect(position).toEqual({ qty: left.qty, avgCostUsd: expect.closeTo(left.avgCostUsd) })
  if (cost) expect(costUsd).toBe(cost)
})
