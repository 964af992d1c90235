import type { PerpSide } from './records'
import { req } from './request'

/** The exchange takes longer over these. */
const ORDER_MS = 30_000

const post = (path: string, body: unknown, timeoutMs?: number) =>
  req<unknown>('POST', path, { auth: true, body, timeoutMs })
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

export const osdexOrder = (order: NewOrder) => post('/order', order, ORDER_MS)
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
}

export function osdexTrigger({ symbol, posSide, tp = 0, sl = 0 }: NewTrigger) {
  const prices = { ...(tp > 0 && { tp }), ...(sl > 0 && { sl }) }
  return post('/trigger', { symbol, posSide, ...prices })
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
