/*
 * Runs the matching engine with real accounts on an in-memory database, while the test controls
 * the prices. Each test opens its own market, places orders for one user, and moves the price to
 * make waiting orders due. Results are read back from the accounts, the engine's lists and the
 * reported fills. Waiting orders are executed only during a tick, so a price change has no effect
 * on them before it.
 */
import Driver from 'libsql'
import { expect, test } from 'vitest'
import { asDatabase } from '../../db'
import { openAccounts } from './accounts'
import { UNIT } from './margin'
import { findMarket, type Market } from './markets'
import { type Fill, openMatchingEngine } from './matchingEngine'

/**
 * The price function compares markets by identity, so this has to be the same object that the
 * engine gets from the market list.
 */
const BTC = findMarket('BTC')
const ANN = '0xa'

/** Opens an engine with a BTC price that the test sets. Everything else costs 100. */
function openMarket(deposit = 1000) {
  const db = asDatabase(new Driver(':memory:'))
  let price = 1000
  const markNow = (market: Market) => (market === BTC ? price : 100)
  const accounts = openAccounts(db, markNow)
  const fills: Fill[] = []
  const engine = openMatchingEngine(db, accounts, markNow, (fill) => fills.push(fill))
  accounts.book(ANN, deposit * UNIT)
  const order = (lots: number, terms = {}) => ({
    lots: lots * UNIT,
    reduceOnly: false,
    leverage: 10,
    ...terms,
  })
  return {
    accounts,
    engine,
    heard: fills,
    order,
    buy: (lots: number, terms = {}) => engine.market(ANN, BTC, order(lots, terms)),
    // The first tick only records the funding period, and charges nothing.
    move(to: number) {
      price = to
      engine.tick()
    },
    lots: () => (accounts.position(ANN, 'BTC')?.lots ?? 0) / UNIT,
    balance: () => accounts.money(ANN).balance / UNIT,
  }
}

test('an order without enough margin changes nothing', () => {
  const { buy, lots, balance, heard } = openMarket()
  // A buy executes one tick above the mark, at 1000.01, so 10 lots need a margin of 1000.01. The
  // transaction is rolled back, and its fill is never reported.
  expect(() => buy(10)).toThrow('保证金不足')
  expect([lots(), balance(), heard.length]).toEqual([0, 1000, 0])
  buy(9)
  expect(() => buy(-19)).toThrow('保证金不足') // reversing a position needs margin
  buy(-9) // closing doesn't
  expect([lots(), heard.length]).toEqual([0, 2])
})

test('a reduce-only order never reverses a position', () => {
  const { buy, lots } = openMarket()
  expect(() => buy(1, { reduceOnly: true })).toThrow('没有可平的仓位')
  buy(2)
  // The sale is cut from 5 to the 2 lots that are held.
  buy(-5, { reduceOnly: true })
  expect(lots()).toBe(0)
})

test('a limit order reserves its margin until it is filled', () => {
  const { engine, order, move, lots, accounts, heard } = openMarket()
  expect(engine.limit(ANN, BTC, order(5), 900)).toBe(1)
  // The reserve is 5 * 900 / 10 = 450 for the margin, plus 2.25 for the fee. The remaining 547.75
  // can't cover the 630 that 7 more lots need.
  expect(accounts.standing(ANN).free / UNIT).toBe(1000 - 450 - 2.25)
  expect(() => engine.limit(ANN, BTC, order(7), 900)).toThrow('保证金不足')
  // The price is 600 away from the mark, but at most half of the mark, 500, is allowed.
  expect(() => engine.limit(ANN, BTC, order(1), 400)).toThrow('price_band')
  expect(engine.orders(ANN)).toHaveLength(1)
  // The ask price decides, which is 901.001 here. At 899 it is 899.001, and the order is filled at
  // its own limit of 900.
  move(901)
  expect(lots()).toBe(0)
  move(899)
  expect([lots(), engine.orders(ANN).length, heard[0]?.price]).toEqual([5, 0, 900])
  expect(engine.limit(ANN, BTC, order(1), 950)).toBeNull() // executed at once
  expect(heard[1]?.price).toBeLessThan(900)
})

test.each([
  ['take-profit of a long', 1, 1100, 1099, 1101],
  ['stop-loss of a long', 1, 950, 951, 949],
  ['take-profit of a short', -1, 950, 951, 949],
  ['stop-loss of a short', -1, 1100, 1099, 1101],
] as const)(
  'the %s closes the position at its price and deletes the other trigger',
  (name, direction, price, before, after) => {
    const { engine, buy, move, lots } = openMarket()
    const kind = name.startsWith('take') ? 'tp' : 'sl'
    const other = kind === 'tp' ? 'sl' : 'tp'
    // The other trigger must lie on the far side of the mark of 1000, or it would be rejected as
    // already reached.
    const distantPrice = price > 1000 ? 600 : 1400
    const triggers = [
      { kind, price, direction } as const,
      { kind: other, price: distantPrice, direction } as const,
    ]
    expect(() => engine.addTriggers(ANN, BTC, triggers)).toThrow('没有可平的仓位')
    buy(2 * direction)
    // With the kinds swapped, the same price is already passed: a stop-loss of a long at 1100 is
    // hit at 1000.
    expect(() => engine.addTriggers(ANN, BTC, [{ kind: other, price, direction }])).toThrow(
      '触发价',
    )
    engine.addTriggers(ANN, BTC, triggers)
    move(before)
    expect(lots()).toBe(2 * direction)
    move(after)
    expect([lots(), engine.triggers(ANN)]).toEqual([0, []])
  },
)

test("the triggers of a cancelled order don't close a later position", () => {
  const { engine, buy, order, move, lots } = openMarket()
  const id = engine.limit(ANN, BTC, order(1), 900)
  // Without a position or an order ID, the trigger goes to the last open order, and is deleted
  // with it.
  engine.addTriggers(ANN, BTC, [{ kind: 'tp', price: 950, direction: 1 }])
  engine.cancel(ANN, 'orders', Number(id))
  buy(1)
  move(1000)
  expect([lots(), engine.triggers(ANN)]).toEqual([1, []])
})

test('the triggers of an open order are inactive until it is filled', () => {
  const { engine, buy, order, move, lots } = openMarket()
  const id = Number(engine.limit(ANN, BTC, order(1), 900))
  const profit = { kind: 'tp', price: 950, direction: 1 } as const
  const loss = { kind: 'sl', price: 880, direction: 1 } as const
  // The trigger is compared with the order's price of 900, not with the mark, so a stop-loss at
  // 901 counts as reached.
  expect(() => engine.addTriggers(ANN, BTC, [{ ...loss, price: 901 }], id)).toThrow('触发价')
  buy(1)
  engine.addTriggers(ANN, BTC, [profit, loss], id)
  move(1000)
  expect(lots()).toBe(1) // 950 is reached, but the trigger belongs to the open order
  // Closing the position deletes only triggers without an order, so both of these remain.
  buy(-1)
  expect(engine.triggers(ANN)).toHaveLength(2)
  move(899)
  expect(lots()).toBe(1)
  move(879)
  expect([lots(), engine.triggers(ANN)]).toEqual([0, []])
})

test("the triggers of an order that only reduced a position don't apply to the next one", () => {
  const { engine, buy, order, move, lots } = openMarket()
  buy(-3)
  const id = Number(engine.limit(ANN, BTC, order(1), 900))
  engine.addTriggers(ANN, BTC, [{ kind: 'tp', price: 950, direction: 1 }], id)
  // The filled order reduces the short from 3 to 2. No long position results, so its trigger is
  // deleted instead of activated.
  move(899)
  expect([lots(), engine.triggers(ANN)]).toEqual([-2, []])
})

test('an account without enough margin is liquidated and owes nothing', () => {
  const { engine, buy, order, move, lots, balance, heard } = openMarket()
  buy(9)
  engine.limit(ANN, findMarket('ETH'), order(1), 90)
  // The loss of 720 leaves almost 280 before fees, above the maintenance margin of 9 * 920 / 200 =
  // 41.4. At 880 the loss of 1080 exceeds the deposit.
  move(920)
  expect(lots()).toBe(9)
  move(880)
  expect([lots(), balance(), engine.orders(ANN).length, heard.at(-1)?.liq]).toEqual([0, 0, 0, 1])
})

test('a TWAP order executes all of its slices, and stops without margin', () => {
  const { engine, order, lots } = openMarket()
  // A third is truncated to 333,333 lots, and the last slice takes the remaining 333,334, so that
  // the total is exact.
  const thirds = { ...order(1), lots: 1_000_000 }
  engine.twap(ANN, BTC, thirds, 3, 3000)
  expect(lots()).toBeCloseTo(0.333333, 9)
  engine.tick(Date.now() + 900)
  expect(lots()).toBeCloseTo(0.333333, 9)
  // Slices are 1000 ms apart, counted from the tick that sent the previous one. After this tick at
  // 1100 the next is due at about 2100.
  engine.tick(Date.now() + 1100)
  engine.tick(Date.now() + 2200)
  expect([lots(), engine.twaps(ANN)]).toEqual([1, []])
  expect(() => engine.twap(ANN, BTC, order(40), 2, 2000)).toThrow('保证金不足')
  // The first slice of 6 raises the position to 7. The second would need a margin of about 1300,
  // so it is refused and the TWAP order ends.
  engine.twap(ANN, BTC, order(12), 2, 2000)
  engine.tick(Date.now() + 1100)
  expect([lots(), engine.twaps(ANN)]).toEqual([7, []])
})

test('the number of open orders is limited', () => {
  const { engine, order } = openMarket()
  // One lot is a millionth of a BTC, so the margin doesn't run out before the limit of 200 orders
  // is reached.
  const place = () => engine.limit(ANN, BTC, order(0.000001), 900)
  for (let count = 0; count < 200; count += 1) place()
  expect(place).toThrow('委托数量已达上限')
})
