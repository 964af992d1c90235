export type Position = { qty: number; avgCostUsd: number }
export type Trade = {
  /** "out": the coins were transferred, not sold. */
  side: 'buy' | 'sell' | 'out'
  qty: number
  priceUsd: number
  /** The fee, in dollars. */
  feeUsd?: number
  /** Whether the position is short: a sale opens it, a purchase closes it. */
  isShort?: 0 | 1
}

/**
 * Applies a trade to a position. Returns the new position, the profit and the cost of the closed part, using
 * average costs. Coins without a known purchase earn nothing when sold. Transferred coins lose their cost.
 * Otherwise somebody could fill up a position with foreign coins and count the profit of one purchase several
 * times.
 */
export function applyTrade(before: Position, trade: Trade) {
  const { side, qty, priceUsd, feeUsd = 0, isShort = 0 } = trade
  const price = priceUsd + (side === 'buy' ? feeUsd : -feeUsd) / qty
  if ((side === 'buy') !== Boolean(isShort)) {
    const cost = before.qty * before.avgCostUsd + qty * price
    const held = before.qty + qty
    return { position: { qty: held, avgCostUsd: cost / held }, costUsd: 0, realizedUsd: null }
  }
  const closed = Math.min(qty, before.qty)
  const left = before.qty - closed
  // Ignores the rounding error of a closed position.
  const position = { ...before, qty: left > before.qty * 1e-9 ? left : 0 }
  if (side === 'out') return { position, costUsd: 0, realizedUsd: null }
  const gain = (price - before.avgCostUsd) * (isShort ? -1 : 1)
  return {
    position,
    costUsd: closed * before.avgCostUsd,
    realizedUsd: closed > 0 ? closed * gain : null,
  }
}

/** Returns the profit as a percentage of the cost, or null if nothing was sold. */
export const percentOfCost = (earnedUsd: number, costUsd: number): number | null =>
  costUsd > 0 ? (earnedUsd / costUsd) * 100 : null
