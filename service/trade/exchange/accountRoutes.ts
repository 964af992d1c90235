/*
 * Answers a logged-in user's questions about their exchange account by turning stored rows into
 * the fields of the API. Each handler gets the caller's address from the request, reads from
 * `accounts` or `engine`, and converts integer units to whole amounts. Direction is stored as the
 * sign of `lots`, so quantities are sent without a sign and the side is sent as a word.
 */
import type { FastifyRequest } from 'fastify'
import type { Service } from '../../context'
import type { Accounts } from './accounts'
import { inWhole, liquidationPrice, maintenanceOf, marginOf, profitOf } from './margin'
import type { Fill, MatchingEngine } from './matchingEngine'

const BASE = '/exchange/v1'

const sideOf = (lots: number) => (lots > 0 ? 'buy' : 'sell')

/**
 * Also used for the answer to a market order and for the stream, so a fill looks the same
 * everywhere. A fill of -2,000,000 lots is shown as a sale of 2.
 */
export const fillOf = ({ id, symbol, lots, price, fee, pnl, at, liq }: Fill) => ({
  id,
  symbol,
  side: sideOf(lots),
  qty: inWhole(Math.abs(lots)),
  price,
  fee: inWhole(fee),
  pnl: inWhole(pnl),
  ts: at,
  liq: !!liq,
})

/** Returns how close the account is to liquidation. All positions share its margin. */
const marginRatio = ({ equity, maintenance }: { equity: number; maintenance: number }) =>
  equity > 0 ? maintenance / equity : 0

/** Routes for the logged-in account: balance, positions, open orders and fills. */
export function accountRoutes(
  { app }: Service,
  accounts: Accounts,
  engine: MatchingEngine,
  user: (request: FastifyRequest) => string,
) {
  app.get(`${BASE}/account/me`, (request) => {
    const address = user(request)
    const { balance, bonus } = accounts.money(address)
    const account = accounts.standing(address)
    // `free` is cut at zero in the answer, so a shortfall appears as no openable margin instead of
    // a negative one.
    const { equity, unrealised, maintenance, free, withdrawable } = account
    return {
      balance: inWhole(balance),
      bonusBalance: inWhole(bonus),
      unrealizedPnl: inWhole(unrealised),
      equity: inWhole(equity),
      openableMargin: inWhole(Math.max(0, free)),
      maintMargin: inWhole(maintenance),
      marginRatio: marginRatio(account),
      withdrawable: inWhole(withdrawable),
    }
  })

  app.get(`${BASE}/positions/me`, (request) => {
    const address = user(request)
    // Computed once for all rows: the positions share one margin, so each liquidation price
    // depends on the whole account and each row carries the same `marginRatio`.
    const account = accounts.standing(address)
    return accounts.positions(address).map((row) => {
      const held = accounts.heldOf(row)
      const margin = marginOf(row)
      // `entryPx` divides by the signed `lots`, so for a short the cost has to be negative too:
      // -300 / -3 gives 100. Leverage is rounded to one decimal, 12.34 to 12.3.
      return {
        symbol: row.symbol,
        side: row.lots > 0 ? 'long' : 'short',
        qty: inWhole(Math.abs(row.lots)),
        entryPx: row.cost / row.lots,
        markPx: held.mark,
        unrealizedPnl: inWhole(profitOf(held)),
        roe: profitOf(held) / margin,
        margin: inWhole(margin),
        leverage: Math.round(row.leverage * 10) / 10,
        liqPrice: liquidationPrice(held, account),
        notional: inWhole(Math.abs(row.lots)) * held.mark,
        maintMargin: inWhole(maintenanceOf(held)),
        marginRatio: marginRatio(account),
      }
    })
  })

  // `type`, `filledQty` and `status` are constants: each listed order is reported as a limit order
  // of which nothing is filled yet.
  app.get(`${BASE}/orders/me`, (request) =>
    engine.orders(user(request)).map(({ id, symbol, lots, price, reduce_only, leverage, at }) => ({
      id,
      symbol,
      side: sideOf(lots),
      type: 'limit',
      qty: inWhole(Math.abs(lots)),
      price,
      filledQty: 0,
      status: 'open',
      reduceOnly: !!reduce_only,
      leverage,
      ts: at,
    })),
  )
  // `direction` is that of the protected position, and closing goes the other way: 1 for a long
  // becomes -1, a sale.
  app.get(`${BASE}/triggers/me`, (request) =>
    engine.triggers(user(request)).map(({ id, symbol, kind, price, direction, order_id }) => ({
      id,
      symbol,
      kind,
      triggerPx: price,
      closeSide: sideOf(-direction),
      orderId: order_id,
      reduceOnly: true,
      status: 'open',
    })),
  )
  // Both `lots` and `done` lose their sign, so progress can be compared directly for sales as
  // well. The interval goes from milliseconds to seconds, 90,000 to 90.
  app.get(`${BASE}/twaps/me`, (request) =>
    engine.twaps(user(request)).map((twap) => ({
      id: twap.id,
      symbol: twap.symbol,
      side: sideOf(twap.lots),
      totalQty: inWhole(Math.abs(twap.lots)),
      doneQty: inWhole(Math.abs(twap.done)),
      slices: twap.slices,
      intervalSec: twap.interval_ms / 1000,
      reduceOnly: !!twap.reduce_only,
      status: 'open',
    })),
  )
  app.get(`${BASE}/fills/me`, (request) => engine.fills(user(request)).map(fillOf))
}
