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
import { isUnanswered, req } from './request'
import { osdexActiveAddr } from './session'
import { settle } from './settle'

/** The exchange takes longer over these. */
const ORDER_MS = 30_000

/** What an order of one market and side leaves in the lists: it waits, or it has traded. */
type Traces = { waiting: { id: string }[]; fills: PerpFill[] }
/** The exchange cuts quantities to its own steps. */
const NEARLY = 0.9

/** What of an order has come since `before`; undefined while there is nothing. */
function cameSince(before: Traces, { waiting, fills }: Traces, qty: number) {
  const known = new Set(before.waiting.map(({ id }) => id))
  const order = waiting.find(({ id }) => !known.has(id))
  if (order) return { id: order.id }
  const last = Math.max(0, ...before.fills.map(({ ts }) => ts))
  const traded = fills.reduce((sum, fill) => sum + (fill.ts > last ? fill.qty : 0), 0)
  return traded >= qty * NEARLY ? { id: null } : undefined
}

type Asked = { symbol: string; side: PerpSide }
/** Some exchanges name the order in their answer. */
type Placed = { id?: string | number | null } | null

const LISTS = { orders: osdexOrdersMe, twaps: osdexTwapsMe }

/**
 * The last order, as long as nobody is known to have got it. It may still arrive: whoever sends the
 * same one again means that one, and the exchange does a request with the same id once.
 */
let unsettled: Sent | null = null
type Sent = { content: string; id: string; before: Traces | null }

/** Sends an order once. Without an answer the lists tell whether it stands. */
async function place(
  path: string,
  body: Asked,
  qty: number,
  kind: 'orders' | 'twaps',
): Promise<Placed> {
  const ofOrder = ({ symbol, side }: Asked) => symbol === body.symbol && side === body.side
  const tracesIn = (waiting: (Asked & { id: string })[], fills: PerpFill[]): Traces => ({
    waiting: waiting.filter(ofOrder),
    fills: fills.filter(ofOrder),
  })
  const look = async () => tracesIn(...(await Promise.all([LISTS[kind](), osdexFillsMe()])))

  // What the screen has read by now will do: an order waits for no list.
  const { [kind]: waiting, fills } = lastLists()
  const content = JSON.stringify([osdexActiveAddr(), path, body])
  let order: Sent = {
    content,
    id: requestId(),
    before: waiting && fills ? tracesIn(waiting, fills) : null,
  }
  if (unsettled?.content === content) {
    // Once the earlier one is seen to stand, the same again is another.
    const before = await look()
    const stands = unsettled.before && cameSince(unsettled.before, before, qty)
    order = stands ? { ...order, before } : unsettled
  }
  unsettled = order

  async function send() {
    invalidateLists()
    try {
      return await req<Placed>('POST', path, {
        auth: true,
        body,
        timeoutMs: ORDER_MS,
        id: order.id,
      })
    } catch (error) {
      if (!isUnanswered(error)) unsettled = null
      throw error
    } finally {
      invalidateLists()
      look().catch(() => {}) // for the next order; until then nobody knows what stands
    }
  }
  const { before: known } = order
  const placed = known
    ? await settle(send, async () => cameSince(known, await look(), qty))
    : await send()
  unsettled = null
  return placed
}

/** Ends something that waits; it is gone from its list then. */
async function remove(
  path: string,
  id: string,
  readWaiting: () => Promise<{ id: string }[]>,
): Promise<unknown> {
  unsettled = null // whoever cancels has seen what stands
  return settle(
    () => req<unknown>('DELETE', `${path}/${encodeURIComponent(id)}`, { auth: true }),
    async () => ((await readWaiting()).some((waiting) => waiting.id === id) ? undefined : null),
  )
}

type NewOrder = Asked & {
  /** In the base asset. */
  qty: number
  type: 'limit' | 'market'
  /** For limit orders only. */
  price?: number
  reduceOnly: boolean
  /** Left out when a position is closed. */
  leverage?: number
}

export const osdexOrder = (order: NewOrder) => place('/order', order, order.qty, 'orders')
export const osdexCancel = (id: string) => remove('/order', id, osdexOrdersMe)

/** Turns a position into one of the same size on the other side. */
export const osdexReverse = (symbol: string) =>
  req<unknown>('POST', '/reverse', { auth: true, body: { symbol }, timeoutMs: ORDER_MS })

type NewTrigger = {
  symbol: string
  posSide: 'long' | 'short'
  /** Take-profit price. */
  tp?: number
  /** Stop-loss price. */
  sl?: number
  /** The open order whose position they are for. */
  orderId?: string | number | null
}

export function osdexTrigger({ symbol, posSide, tp = 0, sl = 0, orderId }: NewTrigger) {
  const prices = { ...(tp > 0 && { tp }), ...(sl > 0 && { sl }) }
  const body = { symbol, posSide, ...prices, ...(orderId && { orderId }) }
  return settle(
    () => req<unknown>('POST', '/trigger', { auth: true, body }),
    async () => {
      const triggers = await osdexTriggersMe()
      const stands = Object.entries(prices).every(([kind, price]) =>
        triggers.some(
          (one) => one.symbol === symbol && one.kind === kind && one.triggerPx === price,
        ),
      )
      return stands ? null : undefined
    },
  )
}
export const osdexCancelTrigger = (id: string) => remove('/trigger', id, osdexTriggersMe)

type NewTwap = Asked & {
  totalQty: number
  durationSec: number
  slices: number
  leverage: number
  reduceOnly: boolean
}

export const osdexTwap = (twap: NewTwap) => place('/twap', twap, twap.totalQty, 'twaps')
export const osdexCancelTwap = (id: string) => remove('/twap', id, osdexTwapsMe)
