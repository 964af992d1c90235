/*
 * Tests the order checks, the rounding and the position figures directly, and the sending of
 * orders against a fake exchange. Only `req` and the session are mocked, so the order and account
 * modules run with their own logic above them. The sending tests queue outcomes in `mockExchange`,
 * let retries run out under fake timers in `resultOf`, and then compare the fills or the requests
 * sent. Whether lists were loaded before an order changes its result, so tests that depend on it
 * call `readLists` or `invalidateLists` first.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { invalidateLists, osdexFillsMe, osdexOrdersMe } from '../exchange/account'
import type { PerpPosition } from '../exchange/records'
import { closePosition, closingQty } from './closePosition'
import { livePosition } from './livePosition'
import {
  isFarFromMarket,
  type OrderPlan,
  orderError,
  partOf,
  placeOrder,
  steppedPrice,
} from './order'
import { withdrawableAfter } from './withdrawal'

// Vitest hoists this above the imports, so the modules under test get the mocked `req` and the
// real rest of the module.
vi.mock('../exchange/request', async (original) => ({
  ...(await original<object>()),
  req: vi.fn(),
}))
vi.mock('../exchange/session', () => ({ osdexActiveAddr: () => '0x1' }))
const { req } = vi.mocked(await import('../exchange/request'))
beforeAll(() => void vi.useFakeTimers())
afterAll(() => void vi.useRealTimers())
// Drops recorded calls and the fake exchange, so that each test sees only its own requests.
afterEach(() => req.mockReset())

const order: OrderPlan = {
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

// The slack allows 2 * 1.0001 = 2.0002 but not 2.0003. One minute has 60 seconds, so 60 slices
// pass and 61 do not.
test.each<[Partial<OrderPlan>, number | null, string | null]>([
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
])('an order with %j and a maximum of %j gives %j', (changes, maxQty, refusal) => {
  expect(orderError({ ...order, ...changes }, maxQty)).toBe(refusal)
})

// Without a mark price, the limit of 100 counts as the entry. With a mark of 90, a long limit
// order at 100 enters at 90, so a stop-loss of 95 would lie above the entry.
test.each<[Partial<OrderPlan>, number, boolean]>([
  [{ takeProfit: 101, stopLoss: 99 }, 0, true],
  [{ stopLoss: 100 }, 0, false],
  [{ stopLoss: 95 }, 90, false], // the order is filled at 90
  [{ type: 'market', stopLoss: 95 }, 100, true],
  [{ type: 'market', stopLoss: 105 }, 100, false],
  [{ type: 'market', takeProfit: 95 }, 100, false],
  [{ type: 'market', side: 'short', takeProfit: 95, stopLoss: 105 }, 100, true],
  [{ type: 'market', side: 'short', stopLoss: 95 }, 100, false],
])('trigger prices %j at a mark price of %i are valid: %s', (changes, markPx, isSound) => {
  // Quantity and price are valid and the maximum is unknown, so only the trigger prices can cause
  // a refusal.
  expect(orderError({ ...order, ...changes }, null, markPx) === null).toBe(isSound)
})

test('only a limit price more than 10% from the mark price needs a confirmation', () => {
  const asks = (price: number, mark?: number) => isFarFromMarket({ ...order, price }, mark)
  // Exactly 10% passes, and without a mark price there is nothing to compare.
  expect([asks(90, 100), asks(110, 100), asks(5)]).toEqual([false, false, false])
  expect([asks(110.01, 100), asks(89.99, 100)]).toEqual([true, true])
  expect(isFarFromMarket({ ...order, type: 'market', price: 5 }, 100)).toBe(false)
})

test('price steps and percentages are rounded down', () => {
  // A thousandth of 1.2345 is cut to two digits, 0.0012, which gives 1.2333.
  expect([steppedPrice(65000, 1), steppedPrice(1.2345, -1)]).toEqual(['65065', '1.2333'])
  // A price of 0 has no thousandth, so the step is 0.01, and a step down stops at 0.
  expect([steppedPrice(0, 1), steppedPrice(0, -1)]).toEqual(['0.01', '0'])
  expect([partOf(0.0000199, 100), partOf(1.5, 25)]).toEqual(['0.000019', '0.375'])
  expect(withdrawableAfter(12.3456789, '1')).toBe('11.345678')
  expect(withdrawableAfter(0.3, '1')).toBe('0')
})

test('closing everything leaves no rest, and never exceeds the position', () => {
  const held = 1.23456789
  // The typed quantity is about 1e-7 above the position, within the slack, so the exact position
  // comes back.
  expect(closingQty(1.234568, held)).toBe(held)
  expect(closingQty(held * 0.999, held)).toBe(held * 0.999)
  expect(closingQty(held * 1.000002, held)).toBeNull()
})

test('a rising mark price is a profit for long positions and a loss for short ones', () => {
  const position = { symbol: 'BTC', entryPx: 100, qty: 2, margin: 40, markPx: 90, roe: -0.5 }
  const at = (side: string, mark?: number) =>
    livePosition({ ...position, side } as unknown as PerpPosition, mark)
  expect(at('long', 110)).toMatchObject({ unrealizedPnl: 20, roe: 0.5 })
  expect(at('short', 110)).toMatchObject({ unrealizedPnl: -20, roe: -0.5 })
  // Without a new mark the stored 90 is used: (90 - 100) * 2 = -20.
  expect(at('long')).toMatchObject({ markPx: 90, unrealizedPnl: -20 })
})

/**
 * "unanswered" executes an order but fails the request, "lost" never executes it, and "late" fails
 * now and executes once `arrive` is called.
 */
type Outcome = 'answered' | 'unanswered' | 'lost' | 'late'

/** A fake exchange that fills every order, and executes equal requests only once. */
function mockExchange(outcomes: Outcome[], lists: Record<string, object[]> = {}) {
  // Keyed by request id, so a repeat with the same id adds no fill, and the size counts the orders
  // executed.
  const fills = new Map<string, object>()
  let deliver = () => {}
  const sent: string[] = []
  req.mockImplementation(async (method, path, { id = '', body } = {}) => {
    if (method === 'GET') return path === '/fills/me' ? [...fills.values()] : (lists[path] ?? [])
    sent.push(`${method} ${path}`)
    // Only writes use up outcomes, in the order sent; once the queue is empty, the rest are
    // answered.
    const result = outcomes.shift() ?? 'answered'
    const execute = () => fills.set(id, fills.get(id) ?? { ...Object(body), ts: fills.size + 1 })
    if (result === 'late') deliver = () => void execute()
    else if (result !== 'lost' && path === '/order') execute()
    if (result !== 'answered') throw new TypeError('Failed to fetch')
    return {}
  })
  // `deliver` is replaced later, so it is looked up at the time of the call; returning it directly
  // would keep the empty function.
  return { fills, sent, arrive: () => deliver() }
}

/** Loads the lists, as the screen does regularly. */
const readLists = () => Promise.all([osdexOrdersMe(), osdexFillsMe()])

/** Returns the result after all retries. */
async function resultOf(work: Promise<unknown>) {
  // The handlers are attached before the clock moves, so a rejection during the retries is already
  // handled.
  const end = work.then(
    (answer) => answer,
    (error) => error.status ?? 'unknown',
  )
  await vi.advanceTimersByTimeAsync(60_000)
  return end
}

const market: OrderPlan = { ...order, type: 'market' }

// The count tells whether the second order was a new one. After "unanswered" the first is known to
// be filled, so the second adds another. After "lost", or "late" without an early arrival, the
// second repeats the same request and the total stays 1.
test.each<[Outcome, boolean, unknown, number]>([
  ['unanswered', false, true, 2],
  ['lost', false, 408, 1],
  ['late', true, 408, 2], // it is executed before the user sends the next one
  ['late', false, 408, 1],
])(
  'an order with the outcome "%s" is executed once, also if it is repeated',
  async (fate, arrivesFirst, result, count) => {
    const { fills, arrive } = mockExchange([fate])
    await readLists()
    expect(await resultOf(placeOrder(market))).toBe(result)
    if (arrivesFirst) arrive()
    expect(await resultOf(placeOrder(market))).toBe(true)
    arrive()
    expect(fills.size).toBe(count)
  },
)

test('an order is sent without loading lists, and its outcome is unknown if none was loaded', async () => {
  const { fills } = mockExchange(['unanswered'])
  invalidateLists()
  expect(await resultOf(placeOrder(market))).toBe('unknown')
  // The first request is the order itself, so no list was read before it.
  expect(req.mock.calls[0]?.[0]).toBe('POST')
  expect(await resultOf(placeOrder(market))).toBe(true)
  expect(fills.size).toBe(1)
})

test('a short order sells, and its trigger prices protect the short position', async () => {
  // The mock has no implementation here and answers undefined, which is enough for a market order
  // because its trigger needs no order id.
  await placeOrder({ ...market, side: 'short', stopLoss: 120 })
  const writes = req.mock.calls.filter(([method]) => method === 'POST')
  expect(writes.map(([, path, options]) => [path, options?.body])).toEqual([
    ['/order', expect.objectContaining({ side: 'sell', type: 'market', price: undefined })],
    ['/trigger', { symbol: 'BTC', posSide: 'short', sl: 120 }],
  ])
})

test.each<[string, Outcome[], object[], unknown]>([
  ['without a response', ['unanswered'], [], true],
  ['without a response, whose trigger prices were lost', ['unanswered', 'lost'], [], false],
  ['whose trigger prices were lost', ['answered', 'lost'], [], false],
  [
    'whose trigger prices got no response',
    ['answered', 'unanswered'],
    [{ kind: 'sl', triggerPx: 90 }],
    true,
  ],
])(
  'after an order %s, the user learns whether its trigger prices were accepted',
  async (_, fates, triggers, isAccepted) => {
    // The fake exchange stores no triggers, so this list alone decides whether an unanswered
    // trigger request turns out to be accepted.
    const lists = { '/triggers/me': triggers.map((trigger) => ({ symbol: 'BTC', ...trigger })) }
    const { sent } = mockExchange(fates, lists)
    await readLists()
    expect(await resultOf(placeOrder({ ...market, stopLoss: 90 }))).toBe(isAccepted)
    // Each request is sent once, even if its response was missing.
    expect(sent).toEqual(['POST /order', 'POST /trigger'])
  },
)

const position = { symbol: 'BTC', side: 'long', qty: 1 } as PerpPosition
const waiting = { symbol: 'BTC', side: 'buy', reduceOnly: false }

// A listed position makes the polling run out, and a waiting buy order may still need the
// triggers; both leave them in place.
test.each<[string, Record<string, object[]>, number]>([
  ['are cancelled', {}, 1],
  ['stay while the exchange still lists the position', { '/positions/me': [position] }, 0],
  ['stay if an open order needs them', { '/orders/me': [waiting] }, 0],
  [
    'are cancelled despite another closing order',
    { '/orders/me': [{ ...waiting, side: 'sell' }] },
    1,
  ],
])('the take-profit and stop-loss orders of a closed position %s', async (_, lists, cancelled) => {
  const trigger = { id: '7', symbol: 'BTC', closeSide: 'sell' }
  const { sent } = mockExchange([], { '/triggers/me': [trigger], ...lists })
  expect(await resultOf(closePosition(position, 1))).toBe(true)
  expect(sent.filter((request) => request === 'DELETE /trigger/7')).toHaveLength(cancelled)
})
