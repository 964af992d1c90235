import type { CoinPrices } from '../../api/wallet'
import type { HoldingGroup } from '../assets/holdingGroups'
import { CG } from '../balances/coinIds'

export const coinIdOf = (symbol: string): string | undefined =>
  [symbol, symbol.toUpperCase()]
    .filter((name) => Object.hasOwn(CG, name))
    .map((name) => CG[name])[0]

/** How much the holdings gained since yesterday. Coins without a price count as unchanged. */
export function dayChange(
  holdings: readonly Pick<HoldingGroup, 'symbol' | 'totalUsd'>[],
  prices: CoinPrices,
  totalUsd: number,
) {
  let change = 0
  for (const { symbol, totalUsd: usd } of holdings) {
    const percent = prices[coinIdOf(symbol) ?? '']?.usd_24h_change
    if (typeof percent !== 'number' || !Number.isFinite(percent)) continue
    const yesterday = usd / (1 + percent / 100)
    if (Number.isFinite(yesterday)) change += usd - yesterday
  }
  const base = totalUsd - change
  return { change, percent: base > 0 ? (change / base) * 100 : 0 }
}
