import { afterEach, expect, test, vi } from 'vitest'
import type { PerpOrder, PerpPosition, PerpTrigger } from '../exchange/records'
import { closePosition, closingQty } from './closePosition'
import { livePosition } from './livePosition'
import { isFarOff, type Order, partOf, placeOrder, refusalOf, steppedPrice } from './order'
import { withdrawableAfter } from './withdrawal'

vi.mock('../exchange/request', () => ({ req: vi.fn(), isUnanswered: () => false }))
vi.mock('../exchange/session', () => ({ osdexActiveAddr: () => '0x1' }))
const { req } = vi.mocked(await import('../exchange/request'))
afterEach(() => req.mockReset())

const order: Order = {
  symbol: 'BTC',
  side: 'long',
  type: 'limit',
  qty: 2,
  price: 100,
  leverage: 5,
  reduceOnly: false,
  takeProfit: 0,
  stopLoss: 0,
  minutes: 30,
  slices: 6,
}

test.each<[Partial<Order>, number | null, string | null]>([
  [{}, null, null],
  [{ qty: 0 }, null, '请输入有效数量'],
  [{ qty: 2.0002 }, 2, null],
  [{ qty: 2.0003 }, 2, '保证金不足,超出可开数量'],
  [{}, 0, '保证金不足,超出可开数量'],
  [{ price: 0 }, null, '请输入委托价格'],
  [{ price: 0, type: 'market' }, null, null],
  [{ reduceOnly: true }, 0, '没有可平的仓位'],
  [{ reduceOnly: true, qty: 3 }, 2, '超出持仓数量'],
  [{ type: 'twap', slices: 1 }, null, '请填写有效的时长与份数'],
  [{ type: 'twap', slices: 100 }, null, null],
  [{ type: 'twap', slices: 101 }, null, '请填写有效的时长与份数'],
  [{ type: 'twap', minutes: 1, slices: 60 }, null, null],
  [{ type: 'twap', minutes: 1, slices: 61 }, null, '请填写有效的时长与份数'],
])('an order with %j and room for %j: %j', (changes, maxQty, refusal) => {
  expect(refusalOf({ ...order, ...changes }, maxQty)).toBe(refusal)
})

test.each<[Partial<Order>, number, boolean]>([
  [{ takeProfit: 101, stopLoss: 99 }, 0, true],
  [{ stopLoss: 100 }, 0, false],
  [{ stopLoss: 95 }, 90, false], // the order is filled at 90
  [{ type: 'market', stopLoss: 95 }, 100, true],
  [{ type: 'market', stopLoss: 105 }, 100, false],
  [{ type: 'market', takeProfit: 95 }, 100, false],
  [{ type: 'market', side: 'short', takeProfit: 95, stopLoss: 105 }, 100, true],
  [{ type: 'market', side: 'short', stopLoss: 95 }, 100, false],
])('guards %j at a mark of %i can stand: %s', (changes, markPx, isSound) => {
  expect(refusalOf({ ...order, ...changes }, null, markPx) === null).toBe(isSound)
})

test('only a limit price over a tenth away from a known mark is asked about', () => {
  const asks = (price: number, mark?: number) => isFarOff({ ...order, price }, mark)
  expect([asks(90, 100), asks(110, 100), asks(5)]).toEqual([false, false, false])
  expect([asks(110.01, 100), asks(89.99, 100)]).toEqual([true, true])
  expect(isFarOff({ ...order, type: 'market', price: 5 }, 100)).toBe(false)
})

test('price steps and parts of a quantity stay on the safe side', () => {
  expect([steppedPrice(65000, 1), steppedPrice(1.2345, -1)]).toEqual(['65065', '1.2333'])
  expect([steppedPrice(0, 1), steppedPrice(0, -1)]).toEqual(['0.01', '0'])
  expect([partOf(0.0000199, 100), partOf(1.5, 25)]).toEqual(['0.000019', '0.375'])
  expect(withdrawableAfter(12.3456789, '1')).toBe('11.345678')
  expect(withdrawableAfter(0.3, '1')).toBe('0')
})

test('closing everything leaves no dust, and never more than there is', () => {
  const held = 1.23456789
  expect(closingQty(1.234568, held)).toBe(held)
  expect(closingQty(held * 0.999, held)).toBe(held * 0.999)
  expect(closingQty(held * 1.000002, held)).toBeNull()
})

test('a position follows the mark: what a long one gains, a short one loses', () => {
  const position = { symbol: 'BTC', entryPx: 100, qty: 2, margin: 40, markPx: 90, roe: -0.5 }
  const at = (side: string, mark?: number) =>
    livePosition({ ...position, side } as unknown as PerpPosition, mark)
  expect(at('long', 110)).toMatchObject({ unrealizedPnl: 20, roe: 0.5 })
  expect(at('short', 110)).toMatchObject({ unrealizedPnl: -20, roe: -0.5 })
  expect(at('long')).toMatchObject({ markPx: 90, unrealizedPnl: -20 })
})

test('a short order sells, and its guards belong to the short position', async () => {
  await placeOrder({ ...order, side: 'short', type: 'market', stopLoss: 120 })
  expect(req.mock.calls.map(([, path, options]) => [path, options?.body])).toEqual([
    ['/order', expect.objectContaining({ side: 'sell', type: 'market', price: undefined })],
    ['/trigger', { symbol: 'BTC', posSide: 'short', sl: 120 }],
  ])
})

test('closing a position spares the guards of an order that still waits', async () => {
  const position = { symbol: 'BTC', side: 'long', qty: 1 } as PerpPosition
  const guard = { id: '7', symbol: 'BTC', side: 'sell' } as PerpTrigger
  const waiting = { symbol: 'BTC', side: 'buy', reduceOnly: false } as PerpOrder
  const cancelled = () => req.mock.calls.some(([method]) => method === 'DELETE')
  expect(await closePosition(position, 1, [guard], [waiting])).toBe(true)
  expect(await closePosition(position, 1, null, [])).toBe(false) // nobody knows what is left
  expect(cancelled()).toBe(false)
  expect(await closePosition(position, 1, [guard], [{ ...waiting, side: 'sell' }])).toBe(true)
  expect(cancelled()).toBe(true)
})

test('an order whose guards were refused is not reported as guarded', async () => {
  req.mockResolvedValueOnce({}).mockRejectedValueOnce(new Error('refused'))
  expect(await placeOrder({ ...order, takeProfit: 120 })).toBe(false)
})
