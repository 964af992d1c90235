import { defaultTokens } from '../../chains/catalogue'
import type { BalanceRow } from '../balances/fetchBalances'

/** One line of the holdings list: a symbol over all the places it is held. */
export type HoldingGroup = {
  symbol: string
  totalUsd: number
  /** Whole units. */
  totalRaw: number
  breakdown: BalanceRow[]
}

const MAJOR = new Set(
  'ETH WETH BTC WBTC BNB WBNB SOL WSOL USDT USDC USDE DAI FDUSD TUSD MATIC POL AVAX TRX TON XRP LTC DOGE ADA LINK UNI AAVE ARB OP'.split(
    ' ',
  ),
)
const SMALL_BALANCE_USD = 1

export const isMajorSymbol = (symbol: string) => MAJOR.has(symbol.toUpperCase())

export function merge(rows: readonly BalanceRow[]): HoldingGroup[] {
  const groups = new Map<string, HoldingGroup>()
  for (const row of rows) {
    if (!(row.amount > 0)) continue
    const group = groups.get(row.symbol) ?? {
      symbol: row.symbol,
      totalUsd: 0,
      totalRaw: 0,
      breakdown: [],
    }
    group.totalUsd += row.usd || 0
    group.totalRaw += row.amount
    group.breakdown.push(row)
    groups.set(row.symbol, group)
  }
  return [...groups.values()].sort((a, b) => b.totalUsd - a.totalUsd)
}

export const emptyRow = (chain: string, symbol: string): BalanceRow => ({
  chain,
  symbol,
  tokenAddress: '',
  amount: 0,
  amountText: '0',
  usd: 0,
  decimals: 18,
  verified: true,
  category: 'token',
})

/**
 * What the tab lists: major tokens first, then the rest, and the small change folded away. A chosen
 * network also shows its usual tokens that the wallet does not hold yet.
 */
export function holdingLists(rows: readonly BalanceRow[], network: string, search: string) {
  const onNetwork = rows.filter(
    (row) => row.category !== 'defi' && (network === 'ALL' || row.chain === network),
  )
  const groups = merge(onNetwork)
  if (network !== 'ALL') {
    for (const symbol of defaultTokens(network)) {
      if (groups.some((group) => group.symbol === symbol)) continue
      groups.push({ symbol, totalUsd: 0, totalRaw: 0, breakdown: [emptyRow(network, symbol)] })
    }
  }
  const major: HoldingGroup[] = []
  const others: HoldingGroup[] = []
  const small: HoldingGroup[] = []
  for (const group of groups) {
    if (!group.symbol.toLowerCase().includes(search.toLowerCase())) continue
    if (isMajorSymbol(group.symbol)) major.push(group)
    else if (group.totalRaw > 0 && group.totalUsd < SMALL_BALANCE_USD) small.push(group)
    else others.push(group)
  }
  return { main: [...major, ...others], small }
}
