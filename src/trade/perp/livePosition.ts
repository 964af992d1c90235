/*
 * Returns a copy of a position with fresh figures, keeping a stored one where its inputs are
 * missing.
 */
import type { PerpPosition } from '../exchange/records'

/** Recalculates a position with the latest mark price. */
export function livePosition(position: PerpPosition, latestMark: number | undefined): PerpPosition {
  const { side, qty, entryPx, margin } = position
  const markPx = latestMark ?? position.markPx
  const direction = side === 'long' ? 1 : -1
  // For 2 units entered at 100, a mark of 110 gives 20 long and -20 short.
  const unrealizedPnl =
    markPx !== null && entryPx > 0 ? (markPx - entryPx) * qty * direction : position.unrealizedPnl
  const roe = unrealizedPnl !== null && margin > 0 ? unrealizedPnl / margin : position.roe
  return { ...position, markPx, unrealizedPnl, roe }
}
