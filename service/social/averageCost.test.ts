import { expect, test } from 'vitest'
import { applyTrade, type Position, type Trade } from './averageCost'

const buy = (qty: number, priceUsd: number): Trade => ({ side: 'buy', qty, priceUsd })
const sell = (qty: number, priceUsd: number): Trade => ({ side: 'sell', qty, priceUsd })

test.each<[name: string, trades: Trade[], earned: (number | null)[], left: Position]>([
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
    'only the bought part of a sale counts',
    [buy(1, 10), sell(4, 12)],
    [null, 2],
    { qty: 0, avgCostUsd: 10 },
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
])('%s', (_, trades, earned, left) => {
  let position: Position = { qty: 0, avgCostUsd: 0 }
  const results = trades.map((trade) => {
    const result = applyTrade(position, trade)
    position = result.position
    return result.realizedUsd
  })
  expect(results.map((usd) => usd && Number(usd.toFixed(9)))).toEqual(earned)
  expect(position).toEqual({ qty: left.qty, avgCostUsd: expect.closeTo(left.avgCostUsd) })
})
