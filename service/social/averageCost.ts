export type Position = { qty: number; avgCostUsd: number }
export type Trade = {
  /** "out" is none: coins went elsewhere. */
  side: 'buy' | 'sell' | 'out'
  qty: number
  priceUsd: number
  /** What it cost beside the price. */
  feeUsd?: number
  /** Of a bet on a fall, which a sale opens and a purchase closes. */
  isShort?: 0 | 1
}

/**
 * What a trade makes of a position, what it earned, and what the closed part had cost, at average cost.
 * What was not bought here has no known cost: selling it earns nothing. Coins that go elsewhere take
 * their cost along, and come back without one: else those of others would fill up the position, and
 * one purchase could earn again and again.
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
  // A billionth is what the arithmetic left, not the seller.
  const position = { ...before, qty: left > before.qty * 1e-9 ? left : 0 }
  if (side === 'out') return { position, costUsd: 0, realizedUsd: null }
  const gain = (price - before.avgCostUsd) * (isShort ? -1 : 1)
  return {
    position,
    costUsd: closed * before.avgCostUsd,
    realizedUsd: closed > 0 ? closed * gain : null,
  }
}

/** What trades earned, in percent of what the sold part had cost; null while nothing was sold. */
export const percentOfCost = (earnedUsd: number, costUsd: number): number | null =>
  costUsd > 0 ? (earnedUsd / costUsd) * 100 : null
