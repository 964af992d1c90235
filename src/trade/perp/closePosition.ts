import { osdexOrdersMe, osdexPositionsMe, osdexTriggersMe } from '../exchange/account'
import { osdexCancelTrigger, osdexOrder } from '../exchange/orders'
import type { PerpPosition, PerpTrigger } from '../exchange/records'
import { pollFor } from '../exchange/settle'

/** Rounding in a field must leave nothing behind. */
const SLACK = 1e-6

/** How much to close: what was typed, or exactly all of it. Null when it is more than there is. */
export function closingQty(typed: number, held: number): number | null {
  if (typed > held * (1 + SLACK)) return null
  return typed >= held * (1 - SLACK) ? held : typed
}

const closingSideOf = ({ side }: Pick<PerpPosition, 'side'>) => (side === 'long' ? 'sell' : 'buy')

/** The take-profit and stop-loss orders that guard a position, not one that an open order may bring. */
export const tpSlOrdersOf = (position: PerpPosition, triggers: PerpTrigger[]) =>
  triggers.filter(
    ({ symbol, side, orderId }) =>
      symbol === position.symbol && !orderId && (!side || side === closingSideOf(position)),
  )

/**
 * Answers whether nothing of the position's take-profit and stop-loss orders is left behind. As long
 * as the exchange lists the position, they go on guarding it.
 */
export async function closePosition(position: PerpPosition, qty: number): Promise<boolean> {
  const { symbol, side, qty: held } = position
  const closingSide = closingSideOf(position)
  await osdexOrder({ symbol, side: closingSide, qty, type: 'market', reduceOnly: true })
  if (qty < held) return true

  const isHeld = (one: PerpPosition) => one.symbol === symbol && one.side === side
  try {
    const isGone = await pollFor(async () => !(await osdexPositionsMe()).some(isHeld) || undefined)
    if (!isGone) return true
    const [triggers, orders] = await Promise.all([osdexTriggersMe(), osdexOrdersMe()])
    // An order that still waits for its price needs the guards of this side.
    const isNeeded = orders.some(
      (order) => order.symbol === symbol && order.side !== closingSide && !order.reduceOnly,
    )
    if (isNeeded) return true
    await Promise.all(tpSlOrdersOf(position, triggers).map(({ id }) => osdexCancelTrigger(id)))
    return true
  } catch {
    return false // the position is closed, and the user must hear that something may be left
  }
}
