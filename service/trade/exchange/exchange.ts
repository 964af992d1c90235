/*
 * Sets up the exchange's HTTP routes and its stream on top of the accounts, logins, matching
 * engine and vault that it opens. A trading request is checked against its schema, its login is
 * turned into an address, and its decimal quantity becomes integer millionths whose sign is the
 * direction, before the engine acts on it. Every second a round lets the engine work and then
 * sends the mark prices to all sockets. Fills are sent as they happen, only to sockets logged in
 * with the trader's address.
 */
import type { FastifyRequest } from 'fastify'
import type { Hex } from 'viem'
import type { WebSocket } from 'ws'
import { z } from 'zod'
import { toBaseUnits } from '../../../src/format/amounts'
import type { Exchange, Service } from '../../context'
import { ServiceError } from '../../errors'
import { address, amount, flag, id, maybe, number, text, whole } from '../../fields'
import { readFrame, takes } from '../../requests'
import { runPeriodically } from '../../runPeriodically'
import { accountRoutes, fillOf } from './accountRoutes'
import { FEE_BPS, openAccounts } from './accounts'
import { logins } from './logins'
import { inWhole } from './margin'
import { marketRoutes } from './marketRoutes'
import { findMarket, type Market, markAt, markets, markOf, touch } from './markets'
import { type Fill, type NewTrigger, openMatchingEngine } from './matchingEngine'
import { promotions } from './promotions'
import { usdc, vault, vaultAddress, WITHDRAW_FEE } from './vault'

const BASE = '/exchange/v1'
const TICK_MS = 1000
/** The preview leaves a margin, since the price may move before the order. */
const PREVIEW_SHARE = 0.995

const symbol = text(20)
const auth = z.object({ type: z.literal('auth'), token: text() })
const byId = takes({ params: { id } })
const side = z.enum(['buy', 'sell'])
const price = number.refine((price) => price > 0)

const refuse = (reason: string) => new ServiceError(400, reason, 'BAD_REQUEST')

/** Converts a number to millionths. Surplus digits are cut. */
function unitsOf(value: string, name: string): number {
  // "1.2345678" becomes 1,234,567. Zero is refused, and so is anything above 2^53 - 1 millionths,
  // about nine billion, which a number can't hold exactly.
  const units = Number(toBaseUnits(value, 6))
  if (units > 0 && Number.isSafeInteger(units)) return units
  throw refuse(`invalid ${name}`)
}

/**
 * Checked here and not in the request's schema, because the upper limit differs by market.
 */
function leverageOf(leverage: number, { maxLeverage }: Market): number {
  if (leverage >= 1 && leverage <= maxLeverage) return leverage
  throw refuse('invalid leverage')
}

/** Negative for a sale. */
const signed = (units: number, direction: z.output<typeof side>) =>
  direction === 'buy' ? units : -units

/** The local exchange for perpetual futures, with its own API, accounts and vault. */
export function exchange(service: Service): Exchange {
  const { app, db } = service
  const markNow = (market: Market) => markAt(market, Date.now())
  const accounts = openAccounts(db, markNow)
  const users = logins(db, service.origin)
  // `notify` is hoisted and can be passed already, but it reads `listeners`, which is created
  // further down. The engine must therefore not report a fill while it is being opened.
  const engine = openMatchingEngine(db, accounts, markNow, notify)
  const funds = vault(service, accounts)
  const user = (request: Pick<FastifyRequest, 'headers'>) =>
    users.addressOf(request.headers.authorization)
  /** Executes an order only once if it is sent again with the same `Idempotency-Key`. */
  function once<Answer extends object>(
    { headers, url, body }: FastifyRequest,
    by: string,
    work: () => Answer,
  ): Answer {
    const name = headers['idempotency-key']?.toString()
    // The URL and body go along with the key, so that a true repetition can be told from a
    // different order under the same key. `by` ties the key to one trader.
    return service.once({ what: 'order', by, name, asked: `${url} ${JSON.stringify(body)}` }, work)
  }
  marketRoutes(service)
  accountRoutes(service, accounts, engine, user)
  promotions(service, user)

  app.get(`${BASE}/config`, async () => {
    // The client learns the vault's address only once the vault is open, since it will send
    // deposits there.
    await funds.open()
    return {
      chainId: 42161,
      vault: vaultAddress,
      usdc,
      usdcDecimals: 6,
      withdrawFee: inWhole(WITHDRAW_FEE),
    }
  })

  app.post(`${BASE}/auth/nonce`, takes({ body: { address } }), ({ body }) => ({
    message: users.message(body.address),
  }))
  const proof = takes({ body: { address, signature: text(10_000) } })
  app.post(`${BASE}/auth/verify`, proof, ({ body }) => users.verify(body.address, body.signature))

  app.get(
    `${BASE}/order-preview`,
    takes({ query: { symbol, leverage: whole(), side, qty: maybe(amount) } }),
    (request) => {
      const address = user(request)
      const { query } = request
      const market = findMarket(query.symbol)
      const leverage = leverageOf(query.leverage, market)
      const { side } = query
      const mark = markNow(market)
      const price = touch(mark, side)
      // Each unit costs its margin, the fee, and the immediate loss against the mark price.
      const unitCost = price / leverage + (price * FEE_BPS.taker) / 10_000 + Math.abs(price - mark)
      const free = Math.max(0, accounts.standing(address).free) * PREVIEW_SHARE
      // Negative if the order would reduce the position: with 3 lots long, a sale gives -3, and 3
      // lots are added to the maximum because closing them needs no free margin.
      const opposite = signed(accounts.position(address, market.symbol)?.lots ?? 0, side)
      // With a price and mark of 100, leverage 20 and 1000 free, a unit costs 5 + 0.05 = 5.05, and
      // 995 / 5.05 is cut to 197 lots.
      const maxLots = Math.floor(free / unitCost) + Math.max(0, -opposite)
      // Left out of the answer if no quantity or "0" is asked for: `unitsOf` refuses zero, which
      // would fail the whole preview.
      const figures = (lots: number) => {
        const notional = inWhole(lots) * price
        return {
          qty: inWhole(lots),
          notional,
          initMargin: notional / leverage,
          estFee: (notional * FEE_BPS.taker) / 10_000,
        }
      }
      return {
        symbol: market.symbol,
        markPx: mark,
        leverage,
        maxLeverage: market.maxLeverage,
        takerFeeBps: FEE_BPS.taker,
        ...(query.qty && query.qty !== '0' && figures(unitsOf(query.qty, 'qty'))),
        maxQty: inWhole(maxLots),
        maxNotional: inWhole(maxLots) * price,
        balance: inWhole(accounts.money(address).balance),
      }
    },
  )

  // Shared by orders and TWAPs. A TWAP overrides `leverage` to make it mandatory.
  const terms = { symbol, side, leverage: maybe(whole()), reduceOnly: maybe(flag) }
  const newOrder = takes({
    body: { ...terms, qty: amount, type: z.enum(['market', 'limit']), price: maybe(price) },
  })
  app.post(`${BASE}/order`, newOrder, (request) => {
    const address = user(request)
    const { body } = request
    const market = findMarket(body.symbol)
    // Prepared outside `once`, so invalid input is refused before the request is recorded under
    // its key.
    const order = {
      lots: signed(unitsOf(body.qty, 'qty'), body.side),
      reduceOnly: body.reduceOnly === true,
      leverage: body.leverage === undefined ? undefined : leverageOf(body.leverage, market),
    }
    const { price } = body
    if (body.type === 'limit' && !price) throw refuse('invalid price')
    return once(request, address, () => {
      // A limit order without a price was refused above. `!price` only tells the compiler that
      // `price` is a number in the call of `limit`.
      if (body.type === 'market' || !price) {
        return { ok: true, status: 'filled', fill: fillOf(engine.market(address, market, order)) }
      }
      // The id is null if the order was filled at once and nothing is left in the book.
      const id = engine.limit(address, market, order, price)
      return { ok: true, id, status: id === null ? 'filled' : 'open' }
    })
  })

  const newGuards = takes({
    body: {
      symbol,
      posSide: z.enum(['long', 'short']),
      tp: maybe(price),
      sl: maybe(price),
      /** The open order whose position they will protect. */
      orderId: maybe(id),
    },
  })
  app.post(`${BASE}/trigger`, newGuards, (request) => {
    const address = user(request)
    const { symbol, posSide, tp, sl, orderId } = request.body
    const market = findMarket(symbol)
    // The direction of the position to protect, not of the order that will close it.
    const direction = posSide === 'long' ? 1 : -1
    const triggers: NewTrigger[] = []
    if (tp !== undefined) triggers.push({ kind: 'tp', price: tp, direction })
    if (sl !== undefined) triggers.push({ kind: 'sl', price: sl, direction })
    if (!triggers.length) throw refuse('no trigger price')
    // Both prices are added in one call under one key, so a repeated request can't add either of
    // them again.
    return once(request, address, () => {
      engine.addTriggers(address, market, triggers, orderId)
      return { ok: true }
    })
  })

  const newTwap = takes({
    body: {
      ...terms,
      leverage: whole(),
      totalQty: amount,
      durationSec: whole(30 * 24 * 3600),
      slices: whole(100),
    },
  })
  app.post(`${BASE}/twap`, newTwap, (request) => {
    const address = user(request)
    const { symbol, side, totalQty, durationSec, slices, leverage, reduceOnly } = request.body
    const market = findMarket(symbol)
    const lots = signed(unitsOf(totalQty, 'totalQty'), side)
    // Guarantees at least two slices and at least one second for each.
    if (slices < 2 || durationSec < slices) throw refuse('invalid slices')
    // Each slice needs at least one lot: 0.00005 is 50 lots and can't be spread over 100 slices.
    if (Math.abs(lots) < slices) throw refuse('invalid totalQty')
    const order = {
      lots,
      reduceOnly: reduceOnly === true,
      leverage: leverageOf(leverage, market),
    }
    return once(request, address, () => {
      engine.twap(address, market, order, slices, durationSec * 1000)
      return { ok: true }
    })
  })

  for (const kind of ['order', 'twap', 'trigger'] as const) {
    app.delete(`${BASE}/${kind}/:id`, byId, (request) => {
      // The plural names the kind for the engine, such as `twaps`. The address is passed too,
      // because ids of orders are counted across all traders.
      const wasOpen = engine.cancel(user(request), `${kind}s`, request.params.id)
      // A closed position deletes its triggers, so a missing one counts as cancelled.
      if (!wasOpen && kind !== 'trigger') {
        throw new ServiceError(409, '该委托已成交或已撤销', 'NOT_OPEN')
      }
    })
  }

  const withdrawal = takes({
    body: {
      amount,
      nonce: z.union([text(), number]).transform(String),
      deadline: whole(1e12),
      userSig: text(10_000),
    },
  })
  app.post(`${BASE}/withdraw-submit`, withdrawal, async (request) => {
    const address = user(request)
    const { amount, nonce, deadline, userSig } = request.body
    // To the contract, "01" is the same nonce as "1", so it would be charged twice but paid once.
    if (!/^(0|[1-9]\d{0,77})$/.test(nonce)) throw refuse('invalid request')
    // Doesn't use `once`: the signed nonce already distinguishes a repeated request from a new
    // withdrawal.
    await funds.request({
      address,
      nonce,
      amount: unitsOf(amount, 'amount'),
      deadline,
      signature: userSig as Hex,
    })
  })

  /** The connected sockets, each with the address whose fills it gets. */
  const listeners = new Map<WebSocket, string | null>()
  app.get(`${BASE}/stream`, { websocket: true }, (socket) => {
    // Until it logs in, a socket has no address and gets only the mark prices.
    listeners.set(socket, null)
    socket.on('close', () => listeners.delete(socket))
    socket.on('message', (frame) => {
      // Frames that aren't a login are ignored. A later login on the same socket replaces its
      // address.
      const login = readFrame(auth, frame)
      if (!login) return
      try {
        listeners.set(socket, users.addressOf(login.token))
      } catch {
        // The login has expired. The socket still gets the public updates.
      }
    })
  })

  function notify(fill: Fill) {
    const frame = JSON.stringify({ type: 'fill', data: fillOf(fill) })
    // Null never equals an address, so sockets without a login are skipped. A trader with several
    // sockets gets the fill on each.
    for (const [socket, address] of listeners) if (address === fill.address) socket.send(frame)
  }

  async function round() {
    // Comes before the check for listeners, since waiting orders must be worked on even when
    // nobody is connected.
    engine.tick()
    if (!listeners.size) return
    const frame = JSON.stringify({
      type: 'marks',
      data: markets.map((market) => markOf(market, Date.now())),
    })
    for (const socket of listeners.keys()) socket.send(frame)
  }
  runPeriodically(service, TICK_MS, round, 'Orders wait for the next round')

  // Includes the unrealised result of open positions but not the bonus, which isn't the trader's
  // own money: 320.25 - 20 = 300.25.
  const heldBy = (trader: string) => accounts.standing(trader).equity - accounts.money(trader).bonus

  service.money.add('exchange', (userId) => {
    const ownWallets = service.wallets.proven(userId).filter(({ family }) => family === 'EVM')
    // Accounts are stored under lower-case addresses. The set counts an address once even if
    // several wallets of the user contain it.
    const holders = new Set(ownWallets.map(({ address }) => address.toLowerCase()))
    // A withdrawal leaves the balance as soon as it is requested. Adding what is still on its way
    // keeps the user's total from dropping until it arrives.
    const units = [...holders].map((trader) => heldBy(trader) + funds.leaving(trader))
    return inWhole(units.reduce((sum, value) => sum + value, 0))
  })

  return {
    heldUsd: (address) => inWhole(heldBy(address.toLowerCase())),
  }
}
