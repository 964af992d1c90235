import type { Database } from '../../db'
import { type Held, marginOf, type Position, standing } from './margin'
import { findMarket, type Market } from './markets'

/** Basis points of the value traded. */
export const FEE_BPS = { maker: 2, taker: 5 }
export const feeOf = (value: number, bps: number) => Math.ceil((Math.abs(value) * bps) / 10_000)

type PositionRow = Position & { symbol: string }

/** Stores balances and positions by lower-case address. The units are those of margin.ts. */
export function openAccounts(db: Database, markNow: (market: Market) => number) {
  db.exec(`
    create table if not exists exchange_accounts (
      address text primary key, balance integer not null default 0,
      bonus integer not null default 0, bonus_at integer
    );
    create table if not exists exchange_positions (
      address text not null, symbol text not null, lots integer not null, cost integer not null,
      leverage integer not null, primary key (address, symbol)
    );
    create table if not exists exchange_orders (
      id integer primary key autoincrement, address text not null, symbol text not null,
      lots integer not null, price real not null, reduce_only integer not null,
      leverage integer not null, at integer not null
    );
    create index if not exists exchange_orders_of on exchange_orders (address);
    create index if not exists exchange_orders_by_price on exchange_orders (symbol, price);
  `)
  const money = (address: string) =>
    db.row<{ balance: number; bonus: number }>`
      select balance, bonus from exchange_accounts where address = ${address}
    ` ?? { balance: 0, bonus: 0 }
  const positions = (address: string) =>
    db.rows<PositionRow>`select * from exchange_positions where address = ${address}`

  function heldOf(row: PositionRow): Held {
    const market = findMarket(row.symbol)
    return { position: row, mark: markNow(market), maxLeverage: market.maxLeverage }
  }

  /** Returns the margin and fees that are reserved for open orders. */
  function reserved(address: string): number {
    const rows = db.rows<{ lots: number; price: number; leverage: number }>`
      select lots, price, leverage from exchange_orders
      where address = ${address} and reduce_only = 0`
    return rows.reduce((sum, { lots, price, leverage }) => {
      const cost = Math.abs(lots) * price
      return sum + marginOf({ lots, cost, leverage }) + feeOf(cost, FEE_BPS.taker)
    }, 0)
  }

  return {
    money,
    positions,
    heldOf,
    position: (address: string, symbol: string) =>
      positions(address).find((row) => row.symbol === symbol) ?? null,
    standing: (address: string) =>
      standing(money(address), positions(address).map(heldOf), reserved(address)),

    /** Changes the balance. Trial funds can't exceed it. */
    book(address: string, amount: number) {
      db.run`
        insert into exchange_accounts (address, balance) values (${address}, ${amount})
        on conflict do update set balance = balance + excluded.balance`
      // Without positions, a negative balance is reset: users never owe money.
      if (!positions(address).length) {
        db.run`update exchange_accounts set balance = max(0, balance) where address = ${address}`
      }
      db.run`
        update exchange_accounts set bonus = min(bonus, max(0, balance)) where address = ${address}`
    },

    savePosition(address: string, symbol: string, position: Position | null) {
      db.run`delete from exchange_positions where address = ${address} and symbol = ${symbol}`
      if (!position) return
      const { lots, cost, leverage } = position
      db.insert('exchange_positions', { address, symbol, lots, cost, leverage })
    },
  }
}

export type Accounts = ReturnType<typeof openAccounts>
