import type { CoinPrices } from '../../api/wallet'
import { CG } from '../balances/coinIds'
import type { BalanceRow } from '../balances/fetchBalances'

export type HoldingSummary = { symbol: string; amount: number; usd: number; logoUrl?: string }

export const coinIdOf = (symbol: string): string | undefined =>
  CG[symbol] ?? CG[symbol.toUpperCase()]

/** What the wallet holds of each symbol over all chains, the most valuable first. */
export function holdingsOf(rows: readonly BalanceRow[]): HoldingSummary[] {
  const bySymbol = new Map<string, HoldingSummary>()
  for (const { symbol, amount, usd, logoUrl } of rows) {
    if (!symbol) continue
    const sum = bySymbol.get(symbol) ?? { symbol, amount: 0, usd: 0, logoUrl }
    sum.amount += Number(amount) || 0
    sum.usd += Number(usd) || 0
    sum.logoUrl ||= logoUrl
    bySymbol.set(symbol, sum)
  }
  return [...bySymbol.values()].sort((a, b) => b.usd - a.usd)
}

/** How much the holdings gained since yesterday. Coins without a price count as unchanged. */
export function dayChange(holdings: HoldingSummary[], prices: CoinPrices, totalUsd: number) {
  let change = 0
  for (const { symbol, usd } of holdings) {
    const percent = prices[coinIdOf(symbol) ?? '']?.usd_24h_change
    if (typeof percent !== 'number' || !Number.isFinite(percent)) continue
    const yesterday = usd / (1 + percent / 100)
    if (Number.isFinite(yesterday)) change += usd - yesterday
  }
  const base = totalUsd - change
  return { change, percent: base > 0 ? (change / base) * 100 : 0 }
}
