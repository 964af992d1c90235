import { usd } from '../../format/figures'

/** Removes the prefix of the market or network from a symbol. */
export function cleanSym(symbol?: string | null): string {
  return (
    String(symbol ?? '')
      .replace(/^[^:\s]+:/, '')
      .trim() || '—'
  )
}

/** Formats the market cap at the time of a trade. */
export function atMarketCap(marketCapUsd: unknown, inChinese: boolean): string {
  const marketCap = Number(marketCapUsd)
  if (!(marketCap > 0)) return ''
  const size = marketCap >= 1e9 ? usd(marketCap / 1000).replace('M', 'B') : usd(marketCap)
  return inChinese ? `以 ${size} 市值` : `at ${size} mcap` // not shown through the tables
}
