export type Position = { qty: number; avgCostUsd: number }
export type Trade = { side: 'buy' | 'sell'; qty: number; priceUsd: number }

/**
 * What a trade makes of a position, and what it earned, at average cost. What was not bought here
 * has no known cost: selling it earns nothing.
 */
export function applyTrade(before: Position, { side, qty, priceUsd }: Trade) {
  if (side === 'buy') {
    const cost = before.qty * before.avgCostUsd + qty * priceUsd
    const held = before.qty + qty
    return { position: { qty: held, avgCostUsd: cost / held }, realizedUsd: null }
  }
  const sold = Math.min(qty, before.qty)
  const left = before.qty - sold
  return {
    // A billionth is what the arithmetic left, not the seller.
    position: { ...before, qty: left > before.qty * 1e-9 ? left : 0 },
    realizedUsd: sold > 0 ? sold * (priceUsd - before.avgCostUsd) : null,
  }
}
