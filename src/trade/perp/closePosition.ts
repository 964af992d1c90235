import { osdexOrdersMe, osdexPositionsMe, osdexTriggersMe } from '../exchange/account'
import { osdexCancelTrigger, osdexOrder } from '../exchange/orders'
import type { PerpPosition, PerpTrigger } from '../exchange/records'
import { pollFor } from '../exchange/settle'

/** Quantities this close to the whole position close all of it, despite rounding in the field. */
const SLACK = 1e-6

/** Returns the quantity to close, or null if it is more than the position. */
export function closingQty(typed: number, positionQty: number): number | null {
  if (typed > positionQty * (1 + SLACK)) return null
  return typed >= positionQty * (1 - SLACK) ? positionQty : typed
}

const closingSideOf = ({ side }: Pick<PerpPosition, 'side'>) => (side === 'long' ? 'sell' : 'buy')

/** Returns the take-profit and stop-loss orders of a position, without those of open orders. */
export const tpSlOrdersOf = (position: PerpPosition, triggers: PerpTrigger[]) =>
  triggers.filter(
    ({ symbol, side, orderId }) =>
      symbol === position.symbol && !orderId && (!side || side === closingSideOf(position)),
  )

/**
 * Closes a position. Once all of it is closed, also cancels its take-profit and stop-loss orders, and returns false
 * if some of them may be left.
 */
export async function closePosition(position: PerpPosition, qty: number): Promise<boolean> {
  const { symbol, side, qty: positionQty } = position
  const closingSide = closingSideOf(position)
  await osdexOrder({ symbol, side: closingSide, qty, type: 'market', reduceOnly: true })
  if (qty < positionQty) return true

  const isSamePosition = (position: PerpPosition) =>
    position.symbol === symbol && position.side === side
  try {
    const isClosed = await pollFor(
      async () => !(await osdexPositionsMe()).some(isSamePosition) || undefined,
    )
    if (!isClosed) return true
    const [triggers, orders] = await Promise.all([osdexTriggersMe(), osdexOrdersMe()])
    // An open order may need the take-profit and stop-loss orders of this side.
    const isNeeded = orders.some(
      (order) => order.symbol === symbol && order.side !== closingSide && !order.reduceOnly,
    )
    if (isNeeded) return true
    await Promise.all(tpSlOrdersOf(position, triggers).map(({ id }) => osdexCancelTrigger(id)))
    return true
  } catch {
    return false // the position is closed, but the user has to check the remaining orders
  }
}
