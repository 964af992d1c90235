import { requestId } from '../../api/transport'
import {
  invalidateLists,
  lastLists,
  osdexFillsMe,
  osdexOrdersMe,
  osdexTriggersMe,
  osdexTwapsMe,
} from './account'
import type { PerpFill, PerpSide } from './records'
import { isResponseLost, req } from './request'
import { osdexActiveAddr } from './session'
import { settle } from './settle'

/** The exchange needs more time for these requests. */
const ORDER_TIMEOUT_MS = 30_000

/** The traces of an order in the lists: it is open, or it was filled. */
type Traces = { open: { id: string }[]; fills: PerpFill[] }
/** The exchange rounds quantities down to its own steps. */
const MIN_FILLED_RATIO = 0.9

/** Returns the traces of an order that weren't there `before`, or undefined. */
function findNewTraces(before: Traces, { open, fills }: Traces, qty: number) {
  const known = new Set(before.open.map(({ id }) => id))
  const order = open.find(({ id }) => !known.has(id))
  if (order) return { id: order.id }
  const last = Math.max(0, ...before.fills.map(({ ts }) => ts))
  const traded = fills.reduce((sum, fill) => sum + (fill.ts > last ? fill.qty : 0), 0)
  return traded >= qty * MIN_FILLED_RATIO ? { id: null } : undefined
}

type OrderRequest = { symbol: string; side: PerpSide }
/** Some exchanges return the order's ID. */
type Placed = { id?: string | number | null } | null

const LISTS = { orders: osdexOrdersMe, twaps: osdexTwapsMe }

/**
 * The last order while its outcome is unknown. It may still arrive, so an equal order is sent with the same ID,
 * and the exchange executes only one of them.
 */
let pendingOrder: PendingOrder | null = null
type PendingOrder = { content: string; id: string; before: Traces | null }

/** Sends an order once. If the response is lost, the lists show whether the exchange accepted it. */
async function place(
  path: string,
  body: OrderRequest,
  qty: number,
  kind: 'orders' | 'twaps',
): Promise<Placed> {
  const ofOrder = ({ symbol, side }: OrderRequest) => symbol === body.symbol && side === body.side
  const tracesIn = (openOrders: (OrderRequest & { id: string })[], fills: PerpFill[]): Traces => ({
    open: openOrders.filter(ofOrder),
    fills: fills.filter(ofOrder),
  })
  const look = async () => tracesIn(...(await Promise.all([LISTS[kind](), osdexFillsMe()])))

  // Uses the lists that the screen has loaded, so that the order isn't delayed.
  const { [kind]: openOrders, fills } = lastLists()
  const content = JSON.stringify([osdexActiveAddr(), path, body])
  let order: PendingOrder = {
    content,
    id: requestId(),
    before: openOrders && fills ? tracesIn(openOrders, fills) : null,
  }
  if (pendingOrder?.content === content) {
    // If the earlier order was accepted, an equal one is a new order.
    const before = await look()
    const isAccepted = pendingOrder.before && findNewTraces(pendingOrder.before, before, qty)
    order = isAccepted ? { ...order, before } : pendingOrder
  }
  pendingOrder = order

  async function send() {
    invalidateLists()
    try {
      return await req<Placed>('POST', path, {
        auth: true,
        body,
        timeoutMs: ORDER_TIMEOUT_MS,
        id: order.id,
      })
    } catch (error) {
      if (!isResponseLost(error)) pendingOrder = null
      throw error
    } finally {
      invalidateLists()
      look().catch(() => {}) // the next order compares with these lists
    }
  }
  const { before: known } = order
  const placed = known
    ? await settle(send, async () => findNewTraces(known, await look(), qty))
    : await send()
  pendingOrder = null
  return placed
}

/** Cancels an order. If the response is lost, its absence from the list confirms it. */
async function remove(
  path: string,
  id: string,
  readOpen: () => Promise<{ id: string }[]>,
): Promise<unknown> {
  pendingOrder = null // the user has seen the open orders
  return settle(
    () => req<unknown>('DELETE', `${path}/${encodeURIComponent(id)}`, { auth: true }),
    async () => ((await readOpen()).some((order) => order.id === id) ? undefined : null),
  )
}

type NewOrder = OrderRequest & {
  /** In the base asset. */
  qty: number
  type: 'limit' | 'market'
  /** Only for limit orders. */
  price?: number
  reduceOnly: boolean
  /** Missing if the order closes a position. */
  leverage?: number
}

export const osdexOrder = (order: NewOrder) => place('/order', order, order.qty, 'orders')
export const osdexCancel = (id: string) => remove('/order', id, osdexOrdersMe)

/** Reverses a position: a long one becomes a short one of the same size. */
export const osdexReverse = (symbol: string) =>
  req<unknown>('POST', '/reverse', { auth: true, body: { symbol }, timeoutMs: ORDER_TIMEOUT_MS })

type NewTrigger = {
  symbol: string
  posSide: 'long' | 'short'
  /** Take-profit price. */
  tp?: number
  /** Stop-loss price. */
  sl?: number
  /** The open order whose position they will protect. */
  orderId?: string | number | null
}

export function osdexTrigger({ symbol, posSide, tp = 0, sl = 0, orderId }: NewTrigger) {
  const prices = { ...(tp > 0 && { tp }), ...(sl > 0 && { sl }) }
  const body = { symbol, posSide, ...prices, ...(orderId && { orderId }) }
  return settle(
    () => req<unknown>('POST', '/trigger', { auth: true, body }),
    async () => {
      const triggers = await osdexTriggersMe()
      const isAccepted = Object.entries(prices).every(([kind, price]) =>
        triggers.some(
          (one) => one.symbol === symbol && one.kind === kind && one.triggerPx === price,
        ),
      )
      return isAccepted ? null : undefined
    },
  )
}
export const osdexCancelTrigger = (id: string) => remove('/trigger', id, osdexTriggersMe)

type NewTwap = OrderRequest & {
  totalQty: number
  durationSec: number
  slices: number
  leverage: number
  reduceOnly: boolean
}

export const osdexTwap = (twap: NewTwap) => place('/twap', twap, twap.totalQty, 'twaps')
export const osdexCancelTwap = (id: string) => remove('/twap', id, osdexTwapsMe)
