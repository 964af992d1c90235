import type { Database } from '../../db'
import { ServiceError } from '../../errors'
import { type Accounts, FEE_BPS, feeOf } from './accounts'
import { applyTrade, type Position } from './margin'
import { findMarket, fundingPeriod, fundingRate, type Market, markets, touch } from './markets'

export type Fill = {
  id: number
  address: string
  symbol: string
  /** Negative for a sale. */
  lots: number
  price: number
  fee: number
  pnl: number
  at: number
  liq: 0 | 1
}

type OpenOrder = {
  id: number
  address: string
  symbol: string
  lots: number
  price: number
  reduce_only: 0 | 1
  leverage: number
  at: number
}

export type NewTrigger = {
  kind: 'tp' | 'sl'
  price: number
  /** 1 for a long position, -1 for a short one. */
  direction: 1 | -1
}
export type Trigger = NewTrigger & {
  id: number
  address: string
  symbol: string
  /** The open order that has to be filled first, or null if the position exists. */
  order_id: number | null
}

type Twap = {
  id: number
  address: string
  symbol: string
  lots: number
  done: number
  slices: number
  sent: number
  interval_ms: number
  next_at: number
  reduce_only: 0 | 1
  leverage: number
}

/** `lots` is negative for a sale. */
type Trade = { lots: number; reduceOnly: boolean; leverage?: number }

const side = (lots: number) => (lots > 0 ? 'buy' : 'sell')
const isHit = ({ kind, price, direction }: NewTrigger, mark: number) =>
  kind === 'tp' ? (mark - price) * direction >= 0 : (mark - price) * direction <= 0
const opposes = (position: Position | null, lots: number): position is Position =>
  !!position && position.lots > 0 !== lots > 0
/** Orders further away from the mark price are rejected as mistakes. */
const PRICE_BAND = 0.5
/** The maximum number of open orders of each kind. */
const MAX_WAITING = 200

/** Executes market orders at once, and limit, trigger and TWAP orders when they are due. */
export function openMatchingEngine(
  db: Database,
  accounts: Accounts,
  markNow: (market: Market) => number,
  onFill: (fill: Fill) => void,
) {
  db.exec(`
    create table if not exists exchange_fills (
      id integer primary key autoincrement, address text not null, symbol text not null,
      lots integer not null, price real not null, fee integer not null, pnl integer not null,
      at integer not null, liq integer not null
    );
    create index if not exists exchange_fills_of on exchange_fills (address, id);
    create table if not exists exchange_triggers (
      id integer primary key autoincrement, address text not null, symbol text not null,
      kind text not null, price real not null, direction integer not null, order_id integer
    );
    create table if not exists exchange_twaps (
      id integer primary key autoincrement, address text not null, symbol text not null,
      lots integer not null, done integer not null, slices integer not null, sent integer not null,
      interval_ms integer not null, next_at integer not null, reduce_only integer not null,
      leverage integer not null
    );
    create index if not exists exchange_triggers_of on exchange_triggers (address);
    create index if not exists exchange_triggers_on on exchange_triggers (symbol, order_id);
    create index if not exists exchange_triggers_of_order on exchange_triggers (order_id);
    create index if not exists exchange_twaps_of on exchange_twaps (address);
    create index if not exists exchange_twaps_by_time on exchange_twaps (next_at);
    create table if not exists exchange_funding (period integer not null);
  `)
  const all = <Row>(table: string, address: string) =>
    db
      .prepare(`select * from exchange_${table} where address = ? order by id`)
      .all(address) as Row[]

  /** Limits the open orders of a user, since all of them are checked after each price change. */
  function ensureRoom(table: 'orders' | 'triggers' | 'twaps', address: string) {
    if (all(table, address).length < MAX_WAITING) return
    throw new ServiceError(409, '委托数量已达上限,请先撤销一些', 'TOO_MANY_ORDERS')
  }
  const drop = (table: string, id: number, address: string) =>
    db.prepare(`delete from exchange_${table} where id = ? and address = ?`).run(id, address)
      .changes > 0

  /** Runs the work in a transaction, and reports its fills once they are stored. */
  function settle<Result>(work: (fills: Fill[]) => Result): Result {
    const fills: Fill[] = []
    const result = db.transaction(() => work(fills))()
    fills.forEach(onFill)
    return result
  }

  function trade(
    address: string,
    { symbol, maxLeverage }: Market,
    { lots: requestedLots, reduceOnly, leverage }: Trade,
    price: number,
    { bps = FEE_BPS.taker, liq = false } = {},
  ): Fill {
    const before = accounts.position(address, symbol)
    const reduces = opposes(before, requestedLots)
    if (reduceOnly && !reduces) throw nothingToClose()
    const lots = reduceOnly && reduces ? atMost(-before.lots, requestedLots) : requestedLots
    const terms = leverage ?? before?.leverage ?? maxLeverage
    const { position, realised } = applyTrade(before, lots, price, terms)
    const fee = feeOf(lots * price, bps)
    accounts.savePosition(address, symbol, position)
    accounts.book(address, realised - fee)

    const turns = reduces && opposes(position, before.lots)
    if ((!reduces || turns) && accounts.standing(address).free < 0) throw shortOfMargin()
    if (reduces && (turns || !position)) {
      // Its take-profit and stop-loss orders must not close the next position.
      db.run`
        delete from exchange_triggers
        where address = ${address} and symbol = ${symbol} and direction = ${Math.sign(before.lots)}
          and order_id is null`
    }
    const fill = { address, symbol, lots, price, fee, pnl: realised, at: Date.now(), liq: +liq }
    return db.insert('exchange_fills', fill)
  }

  const atMarket = (address: string, market: Market, order: Trade, costs = {}) =>
    trade(address, market, order, touch(markNow(market), side(order.lots)), costs)

  const isReached = ({ lots, price }: Pick<OpenOrder, 'lots' | 'price'>, market: Market) => {
    const offered = touch(markNow(market), side(lots))
    return lots > 0 ? offered <= price : offered >= price
  }

  /** Deletes an open order with its take-profit and stop-loss orders. */
  function dropOrder(id: number, address: string): boolean {
    return db.transaction(() => {
      if (!drop('orders', id, address)) return false
      db.run`delete from exchange_triggers where order_id = ${id}`
      return true
    })()
  }

  /** Activates the take-profit and stop-loss orders of a filled order, unless it only reduced a position. */
  function activateTriggers({ id, address, symbol, lots }: OpenOrder) {
    const isHeld = (accounts.position(address, symbol)?.lots ?? 0) * lots > 0
    if (isHeld) db.run`update exchange_triggers set order_id = null where order_id = ${id}`
    else db.run`delete from exchange_triggers where order_id = ${id}`
  }

  /**
   * Executes an order that is due. If the exchange refuses it, the order ends. After other errors it stays open, and
   * the following orders are executed all the same.
   */
  function runWaiting(work: (fills: Fill[]) => void, end: () => void) {
    try {
      settle(work)
    } catch (error) {
      if (error instanceof ServiceError) end()
      else console.error('Could not execute an order, retrying', error)
    }
  }

  function runOrders(market: Market) {
    const { symbol } = market
    const [ask, bid] = [touch(markNow(market), 'buy'), touch(markNow(market), 'sell')]
    const reached = db.rows<OpenOrder>`
      select * from exchange_orders where symbol = ${symbol}
      and (lots > 0 and price >= ${ask} or lots < 0 and price <= ${bid}) order by id`
    for (const order of reached) {
      const { id, address, lots, price, leverage } = order
      const terms = { lots, leverage, reduceOnly: !!order.reduce_only }
      runWaiting(
        (fills) => {
          drop('orders', id, address)
          fills.push(trade(address, market, terms, price, { bps: FEE_BPS.maker }))
          activateTriggers(order)
        },
        () => dropOrder(id, address),
      )
    }
  }

  function runTriggers(market: Market) {
    const { symbol } = market
    const mark = markNow(market)
    const triggered = db.rows<Trigger>`
      select * from exchange_triggers where symbol = ${symbol} and order_id is null
      and case when (kind = 'tp') = (direction = 1) then price <= ${mark} else price >= ${mark} end
      order by id`
    for (const { id, address, direction } of triggered) {
      const position = accounts.position(address, symbol)
      if (Math.sign(position?.lots ?? 0) !== direction) continue
      const lots = -(position?.lots ?? 0)
      runWaiting(
        (fills) => fills.push(atMarket(address, market, { lots, reduceOnly: true })),
        () => drop('triggers', id, address),
      )
    }
  }

  function sendSlice(twap: Twap, now: number): Fill {
    const { id, address, slices, sent, interval_ms, leverage } = twap
    const isLast = sent + 1 === slices
    const lots = isLast ? twap.lots - twap.done : Math.trunc(twap.lots / slices)
    if (isLast) drop('twaps', id, address)
    else {
      const next = { done: twap.done + lots, sent: sent + 1, next_at: now + interval_ms }
      db.update('exchange_twaps', next, { id })
    }
    const order = { lots, leverage, reduceOnly: !!twap.reduce_only }
    return atMarket(address, findMarket(twap.symbol), order)
  }

  function runTwaps(now: number) {
    const due = db.rows<Twap>`select * from exchange_twaps where next_at <= ${now} order by id`
    for (const twap of due) {
      runWaiting(
        (fills) => fills.push(sendSlice(twap, now)),
        () => drop('twaps', twap.id, twap.address),
      )
    }
  }

  const traders = () => db.values<string>`select distinct address from exchange_positions`

  /** Liquidates accounts whose equity is below the maintenance margin. */
  function liquidate() {
    for (const address of traders()) {
      const { equity, maintenance } = accounts.standing(address)
      if (equity >= maintenance) continue
      settle((fills) => {
        for (const table of ['orders', 'triggers', 'twaps']) {
          db.prepare(`delete from exchange_${table} where address = ?`).run(address)
        }
        for (const { symbol, lots } of accounts.positions(address)) {
          const order = { lots: -lots, reduceOnly: true }
          fills.push(atMarket(address, findMarket(symbol), order, { liq: true }))
        }
      })
    }
  }

  /** Transfers the funding payments between longs and shorts at the end of each period. */
  function payFunding(now: number) {
    const period = fundingPeriod(now)
    const last = db.row<{ period: number }>`select period from exchange_funding`
    if (last?.period === period) return
    settle(() => {
      db.exec('delete from exchange_funding')
      db.run`insert into exchange_funding values (${period})`
      if (!last) return
      for (const address of traders()) {
        for (const { symbol, lots } of accounts.positions(address)) {
          const market = findMarket(symbol)
          const rate = fundingRate(market, period - 1)
          accounts.book(address, -Math.round(lots * markNow(market) * rate))
        }
      }
    })
  }

  return {
    fills: (address: string) =>
      db.rows<Fill>`
        select * from exchange_fills where address = ${address} order by id desc limit 100`,
    orders: (address: string) => all<OpenOrder>('orders', address),
    triggers: (address: string) => all<Trigger>('triggers', address),
    twaps: (address: string) => all<Twap>('twaps', address),

    market(address: string, market: Market, order: Trade): Fill {
      return settle((fills) => {
        const fill = atMarket(address, market, order)
        fills.push(fill)
        return fill
      })
    },

    /** Executes a limit order if the market has reached its price. Otherwise stores it and returns its ID. */
    limit(address: string, market: Market, order: Trade, price: number): number | null {
      const { lots, reduceOnly, leverage = market.maxLeverage } = order
      const mark = markNow(market)
      if (Math.abs(price - mark) > mark * PRICE_BAND) throw new ServiceError(400, 'price_band')
      if (reduceOnly && !opposes(accounts.position(address, market.symbol), lots)) {
        throw nothingToClose()
      }
      if (isReached({ lots, price }, market)) {
        this.market(address, market, order)
        return null
      }
      ensureRoom('orders', address)
      return settle(() => {
        const { symbol } = market
        const terms = { lots, price, reduce_only: +reduceOnly, leverage, at: Date.now() }
        const { id } = db.insert<OpenOrder>('exchange_orders', { address, symbol, ...terms })
        if (!reduceOnly && accounts.standing(address).free < 0) throw shortOfMargin()
        return id
      })
    },

    /**
     * Adds take-profit and stop-loss orders to a position or to an open order. Without an `orderId` and a position,
     * they belong to the last open order. All of them have the same direction.
     */
    addTriggers(address: string, market: Market, triggers: NewTrigger[], orderId?: number) {
      const { symbol } = market
      const held = Math.sign(accounts.position(address, symbol)?.lots ?? 0)
      settle(() => {
        for (const trigger of triggers) {
          ensureRoom('triggers', address)
          const { direction } = trigger
          const opening = all<OpenOrder>('orders', address).filter(
            (order) => order.symbol === symbol && !order.reduce_only && order.lots * direction > 0,
          )
          const isHeld = held === direction
          const order =
            opening.find(({ id }) => id === orderId) ?? (isHeld ? undefined : opening.at(-1))
          if (!order && !isHeld) throw nothingToClose()
          if (isHit(trigger, order?.price ?? markNow(market))) {
            throw new ServiceError(400, '触发价已越过当前标记价', 'WOULD_TRIGGER')
          }
          db.insert('exchange_triggers', { address, symbol, ...trigger, order_id: order?.id })
        }
      })
    },

    /** Starts a TWAP order. Its first slice is executed at once. */
    twap(address: string, { symbol }: Market, order: Required<Trade>, slices: number, ms: number) {
      const { lots, leverage, reduceOnly } = order
      ensureRoom('twaps', address)
      settle((fills) => {
        const plan = { slices, sent: 0, interval_ms: Math.round(ms / slices), next_at: 0 }
        const order = { lots, done: 0, reduce_only: +reduceOnly, leverage }
        const twap = db.insert<Twap>('exchange_twaps', { address, symbol, ...order, ...plan })
        fills.push(sendSlice(twap, Date.now()))
      })
    },

    /** Returns false if the user has no such order. */
    cancel: (address: string, table: 'orders' | 'triggers' | 'twaps', id: number) =>
      table === 'orders' ? dropOrder(id, address) : drop(table, id, address),

    /** Executes everything that is due at the current time and prices. */
    tick(now = Date.now()) {
      payFunding(now)
      liquidate()
      for (const market of markets) {
        runOrders(market)
        runTriggers(market)
      }
      runTwaps(now)
    },
  }
}

/** Returns the smaller of two amounts with the same sign. */
const atMost = (limit: number, lots: number) => (Math.abs(lots) < Math.abs(limit) ? lots : limit)

const nothingToClose = () => new ServiceError(400, '没有可平的仓位', 'NO_POSITION')
const shortOfMargin = () => new ServiceError(400, '保证金不足,请减少数量或先充值', 'MARGIN')

export type MatchingEngine = ReturnType<typeof openMatchingEngine>
