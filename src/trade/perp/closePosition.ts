import { osdexCancelTrigger, osdexOrder } from '../exchange/orders'
import type { PerpOrder, PerpPosition, PerpTrigger } from '../exchange/records'

/** Rounding in a field must leave nothing behind. */
const SLACK = 1e-6

/** How much to close: what was typed, or exactly all of it. Null when it is more than there is. */
export function closingQty(typed: number, held: number): number | null {
  if (typed > held * (1 + SLACK)) return null
  return typed >= held * (1 - SLACK) ? held : typed
}

/**
 * Answers whether nothing of the position's take-profit and stop-loss orders is left behind. Null
 * lists are unknown.
 */
export async function closePosition(
  { symbol, side, qty: held }: PerpPosition,
  qty: number,
  triggers: PerpTrigger[] | null,
  orders: PerpOrder[] | null,
): Promise<boolean> {
  const closingSide = side === 'long' ? 'sell' : 'buy'
  await osdexOrder({ symbol, side: closingSide, qty, type: 'market', reduceOnly: true })
  if (qty < held) return true
  if (!triggers || !orders) return false
  // An order that still waits for its price needs the guards of this side.
  const isNeeded = orders.some(
    (order) => order.symbol === symbol && order.side !== closingSide && !order.reduceOnly,
  )
  if (isNeeded) return true
  const ofPosition = triggers.filter(
    (trigger) => trigger.symbol === symbol && (!trigger.side || trigger.side === closingSide),
  )
  const ends = await Promise.allSettled(ofPosition.map(({ id }) => osdexCancelTrigger(id)))
  return ends.every(({ status }) => status === 'fulfilled')
}
