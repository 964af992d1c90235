import { requestId } from '../../api/transport'
import type { PerpSide } from './records'
import { isUnanswered, req } from './request'
import { osdexActiveAddr } from './session'

/** The exchange takes longer over these. */
const ORDER_MS = 30_000

/** The ids of orders that nobody answered yet: whoever sends the same one again means that one. */
const unanswered = new Map<string, { id: string; at: number }>()
/** Later on the same order is a new wish: the user has seen meanwhile what became of the first. */
const SAME_WISH_MS = 10 * 60_000

/** Browsers repeat a request whose connection broke, and users one that got no answer. */
async function post<Answer>(path: string, body: object, timeoutMs?: number): Promise<Answer> {
  const order = JSON.stringify([osdexActiveAddr(), path, body])
  const before = unanswered.get(order)
  const isSame = before && Date.now() - before.at < SAME_WISH_MS
  const { id } = isSame ? before : { id: requestId() }
  unanswered.set(order, { id, at: Date.now() })
  try {
    const answer = await req<Answer>('POST', path, { auth: true, body, timeoutMs, id })
    unanswered.delete(order)
    return answer
  } catch (error) {
    if (!isUnanswered(error)) unanswered.delete(order)
    throw error
  }
}
const remove = (path: string, id: string) =>
  req<unknown>('DELETE', `${path}/${encodeURIComponent(id)}`, { auth: true })

export type NewOrder = {
  symbol: string
  side: PerpSide
  /** In the base asset. */
  qty: number
  type: 'limit' | 'market'
  /** For limit orders only. */
  price?: number
  reduceOnly: boolean
  /** Left out when a position is closed. */
  leverage?: number
}

/** Some exchanges name the order in their answer. */
export const osdexOrder = (order: NewOrder) =>
  post<{ id?: string | number | null } | null>('/order', order, ORDER_MS)
export const osdexCancel = (id: string) => remove('/order', id)

/** Turns a position into one of the same size on the other side. */
export const osdexReverse = (symbol: string) => post('/reverse', { symbol }, ORDER_MS)

export type NewTrigger = {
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
  return post('/trigger', { symbol, posSide, ...prices, ...(orderId && { orderId }) })
}
export const osdexCancelTrigger = (id: string) => remove('/trigger', id)

export type NewTwap = {
  symbol: string
  side: PerpSide
  totalQty: number
  durationSec: number
  slices: number
  leverage: number
  reduceOnly: boolean
}

export const osdexTwap = (twap: NewTwap) => post('/twap', twap, ORDER_MS)
export const osdexCancelTwap = (id: string) => remove('/twap', id)
