import { DAY } from '../../src/platform/durations'
import type { Service } from '../context'
import { marketCapAt } from '../trade/token/localMarket'
import { networkOf } from '../trade/token/networks'
import { coinBySymbol } from '../wallet/coins'
import { priceAt } from '../wallet/prices'
import { applyTrade, type Position, type Trade } from './averageCost'
import type { Place } from './pages'
import { type Amount, areApart, tradesOf } from './swapTrades'
import { MIRROR } from './tables'

export type TradeRow = Place & {
  user_id: number
  /** "token" or "perp". */
  kind: string
  action: string | null
  symbol: string
  side: 'buy' | 'sell'
  chain: string
  contract: string | null
  token_key: string | null
  qty: number
  price_usd: number
  usd_value: number
  realized_usd: number | null
  cost_usd: number
  market_cap_usd: number | null
  is_main: 0 | 1
  done_at: number | null
  /** The trader's privacy settings, and whether they have written a post about this trade. */
  holdings: 'none' | 'who' | 'amount'
  pnl: 'pct' | 'amount' | 'hidden'
  told: 0 | 1
}

export type PerpFill = {
  /** The exchange account of the position. */
  account: string
  symbol: string
  side: 'buy' | 'sell'
  action: string
  qty: number
  priceUsd: number
  feeUsd: number
}

/** Older trades create no posts and notifications. */
const NEWS_MS = DAY
/**
 * Others see trades rounded up to five minutes, because the exact time would identify the transaction on the
 * chain.
 */
export const DATED_TO_MS = 5 * 60_000
/**
 * Time until a trade is recorded. A trade that appears after its five minutes would reveal that it was one of
 * the last.
 */
const COLLECTED_MS = 30_000
const toldAt = (at: number) => Math.ceil((at + COLLECTED_MS) / DATED_TO_MS) * DATED_TO_MS

type Entry = { userId: number; source: string; at: number; action?: string }
/** Columns that identify a position in the table. */
type PositionOf = { userId: number; kind: string; symbol: string; account: string }

export type TradeBook = ReturnType<typeof tradeBook>

/**
 * Records all trades with their profits, based on actual balance changes. Swaps count at the market price if
 * the actual one was better, and fills include their fee.
 */
export function tradeBook({ db, accounts, isWithinLimit }: Service) {
  accounts.onDelete((userId) => db.run`delete from trades where user_id = ${userId}`)
  const listeners: ((trade: TradeRow) => void)[] = []
  const disclosureListeners: ((trade: TradeRow) => void)[] = []

  const insert = db.prepare(
    `insert or ignore into trades (user_id, source, kind, action, symbol, side, chain, contract,
       token_key, qty, price_usd, usd_value, market_cap_usd, is_main, at, done_at, account, fee_usd)
     values (:userId, :source, :kind, :action, :symbol, :side, :chain, :contract, :tokenKey, :qty,
       :priceUsd, :usdValue, :marketCapUsd, :isMain, :at, :exactly, :account, :feeUsd)`,
  )
  const dropOthers = db.prepare(
    `delete from trades where user_id = :userId and source = :source
       and side || ' ' || symbol not in (select value from json_each(:kept))
     returning symbol, at, id`,
  )
  const ofPosition = `from trades
    where user_id = :userId and symbol = :symbol and kind = :kind and account = :account`
  const isShort = "coalesce(action, '') like '%short' as isShort"
  const readBefore = db.prepare(
    `select held_qty as qty, avg_cost_usd as avgCostUsd, ${isShort} ${ofPosition}
     and (at, id) < (:at, :id) order by at desc, id desc limit 1`,
  )
  const tradesWhere = (condition: string) =>
    `select id, at, side, qty, price_usd as priceUsd, fee_usd as feeUsd, ${isShort}
     ${ofPosition} and ${condition}`
  // Two conditions, because a single one would scan all trades with the same time, of which a script can
  // create thousands.
  const readSince = db.prepare(
    `${tradesWhere('at = :at and id >= :id')} union all ${tradesWhere('at > :at')} order by at, id`,
  )

  const find = (id: number) =>
    db.row<TradeRow>`select * from shared_trades where id = ${id}` ?? null

  /** Returns the position and its average cost before a trade. */
  const position = (
    place: PositionOf,
    { at, id }: Place = { at: Number.MAX_SAFE_INTEGER, id: 0 },
  ) =>
    (readBefore.get({ ...place, at, id }) as (Position & { isShort: 0 | 1 }) | undefined) ?? {
      qty: 0,
      avgCostUsd: 0,
      isShort: 0,
    }

  /** Recalculates the profits of later trades, because trades from other chains can arrive late. */
  function settle(place: PositionOf, from: Place) {
    let held: Position = position(place, from)
    const { at, id } = from
    const rows = readSince.all({ ...place, at, id }) as (Trade & { id: number })[]
    for (const { id, ...trade } of rows) {
      const result = applyTrade(held, trade)
      held = result.position
      db.run`update trades set realized_usd = ${result.realizedUsd}, cost_usd = ${result.costUsd},
        held_qty = ${held.qty}, avg_cost_usd = ${held.avgCostUsd} where id = ${id}`
    }
  }

  const datedTo = (userId: number, at: number) => (userId > MIRROR ? at : toldAt(at))

  const endWait = (id: number) => db.run`delete from untold_trades where trade_id = ${id}`

  function notifyListeners(trade: TradeRow) {
    endWait(trade.id)
    for (const listener of listeners) listener(trade)
  }

  function announce(ids: number[], time: number) {
    const now = Date.now()
    if (time < now - NEWS_MS) return
    for (const id of ids) {
      const trade = find(id)
      if (!trade?.is_main || !isWithinLimit('tradesTold', trade.user_id)) continue
      if (trade.at <= now) notifyListeners(trade)
      else db.run`insert or ignore into untold_trades values (${id})`
    }
  }

  return {
    find,
    /** Called for each recent trade, once others may see it. */
    onTrade: (listener: (trade: TradeRow) => void) => void listeners.push(listener),
    /** Called when the user writes about a private trade. */
    onDisclosure: (listener: (trade: TradeRow) => void) => void disclosureListeners.push(listener),
    disclose(id: number) {
      const trade = find(id)
      endWait(id)
      if (trade) for (const listener of disclosureListeners) listener(trade)
    },
    /** Announces the trades whose delay is over. */
    tellNews() {
      const due = db.values<number>`select id from trades join untold_trades on trade_id = id
        where at <= ${Date.now()} order by at, id`
      for (const id of due) {
        const trade = find(id)
        if (trade) notifyListeners(trade)
      }
    },

    /**
     * Records the balance changes of a transaction. Replaces earlier records of it: if another address turns
     * out to belong to the same user, two payments can become a swap, or nothing.
     */
    recordChanges({ userId, source, at: time, action }: Entry, changes: Amount[]) {
      const trades = tradesOf(changes, time)
      const at = datedTo(userId, time)
      const description = JSON.stringify(trades.map(({ side, coin }) => `${side} ${coin.symbol}`))
      type Row = Place & { symbol: string }
      const dropped = dropOthers.all({ userId, source, kept: description }) as Row[]
      const entered = trades.flatMap(({ coin, chain, isMain, ...trade }): Row[] => {
        const network = networkOf(chain)
        const { changes, lastInsertRowid } = insert.run({
          ...trade,
          userId,
          source,
          kind: 'token',
          action: isMain ? (action ?? null) : null,
          symbol: coin.symbol,
          chain: network,
          tokenKey: trade.contract && `${network}:${trade.contract}`,
          marketCapUsd: marketCapAt(coin, time),
          isMain: Number(isMain),
          at,
          exactly: time,
          account: '',
          feeUsd: 0, // the amounts already include the fee
        })
        return changes ? [{ symbol: coin.symbol, at, id: Number(lastInsertRowid) }] : []
      })
      for (const { symbol, ...place } of [...dropped, ...entered]) {
        settle({ userId, kind: 'token', symbol, account: '' }, place)
      }
      announce(
        entered.map(({ id }) => id),
        time,
      )
    },

    recordFill({ userId, source, at: time }: Omit<Entry, 'action'>, fill: PerpFill) {
      const { symbol, account, qty, priceUsd } = fill
      const at = datedTo(userId, time)
      const { changes, lastInsertRowid } = insert.run({
        ...fill,
        userId,
        source,
        kind: 'perp',
        chain: 'perp',
        contract: symbol,
        tokenKey: `perp:${symbol}`,
        usdValue: qty * priceUsd,
        marketCapUsd: null,
        isMain: 1,
        at,
        exactly: time,
      })
      if (!changes) return
      const id = Number(lastInsertRowid)
      settle({ userId, kind: 'perp', symbol, account }, { at, id })
      announce([id], time)
    },

    position,

    /** Migrates trades of earlier versions. */
    migrateOldTrades() {
      const positions = db.rows<PositionOf>`select distinct user_id as userId, kind, symbol, account
        from trades where cost_usd is null`
      if (!positions.length) return
      type Swap = { id: number; symbol: string; price: number; at: number }
      const swaps = db.rows<Swap>`select id, symbol, price_usd as price, at from trades
        where cost_usd is null and kind = 'token'`
      db.transaction(() => {
        for (const { id, symbol, price, at } of swaps) {
          const coin = coinBySymbol(symbol)
          if (coin && areApart(price, priceAt(coin, at))) {
            db.run`delete from trades where id = ${id}`
          }
        }
        const minutes = `at = at - at % ${DATED_TO_MS}`
        db.exec(`
          update posts set ${minutes} where text = '' and user_id < ${MIRROR}
            and trade_id in (select id from trades where cost_usd is null);
          update trades set ${minutes} where cost_usd is null and user_id < ${MIRROR}`)
        for (const place of positions) settle(place, { at: 0, id: 0 })
      })()
    },
  }
}
