import { defaultTokens, dispSym } from '../../chains/catalogue'
import { normalAddress } from '../../chains/tokenKeys'
import { type BalanceRow, rowKey } from '../balances/fetchBalances'
import type { ListedTx } from '../records/txRecords'

/** One line of the list: a token with its balances on all chains. */
export type HoldingGroup = {
  /** Unique, also among tokens with the same symbol. */
  key: string
  symbol: string
  verified: boolean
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

/**
 * Returns the key that merges genuine tokens with the same symbol across chains. Other contracts
 * get a line of their own.
 */
export const holdingKey = (row: Parameters<typeof rowKey>[0] & { verified?: boolean }): string =>
  row.verified === false ? rowKey(row) : row.symbol

/** Whether a transaction moved a token, also as one side of a swap. */
export function movedToken(tx: ListedTx, key: string, balances: readonly BalanceRow[]): boolean {
  const { chain, toSymbol, legs } = tx
  const isSameToken = (row: Parameters<typeof holdingKey>[0]) =>
    dispSym(holdingKey(row)).toLowerCase() === dispSym(key).toLowerCase()
  // Fake contracts are only known while the wallet holds their token.
  const isFake = (contract: string | null) =>
    balances.some(
      (row) =>
        row.verified === false && normalAddress(row.tokenAddress) === normalAddress(contract),
    )
  return (
    isSameToken(tx) ||
    (legs
      ? legs.some(({ symbol, contract }) =>
          isSameToken({ chain, symbol, tokenAddress: contract ?? '', verified: !isFake(contract) }),
        )
      : Boolean(toSymbol) && isSameToken({ chain, symbol: toSymbol ?? '' }))
  )
}

export function merge(rows: readonly BalanceRow[]): HoldingGroup[] {
  const groups = new Map<string, HoldingGroup>()
  for (const row of rows) {
    if (!(row.amount > 0)) continue
    const key = holdingKey(row)
    const group = groups.get(key) ?? {
      key,
      symbol: row.symbol,
      verified: row.verified,
      totalUsd: 0,
      totalRaw: 0,
      breakdown: [],
    }
    group.totalUsd += row.usd || 0
    group.totalRaw += row.amount
    group.breakdown.push(row)
    groups.set(key, group)
  }
  return [...groups.values()].sort(
    (a, b) => b.totalUsd - a.totalUsd || Number(b.verified) - Number(a.verified),
  )
}

const isSmallChange = ({ totalRaw, totalUsd, breakdown }: HoldingGroup) =>
  totalRaw > 0 && totalUsd < SMALL_BALANCE_USD && !breakdown.some(({ added }) => added)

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
 * Sorts the list: major tokens first, small balances collapsed. Tokens that the user added always
 * show, and so do the usual tokens of a selected network.
 */
export function holdingLists(rows: readonly BalanceRow[], network: string, search: string) {
  const onNetwork = rows.filter(
    (row) => row.category !== 'defi' && (network === 'ALL' || row.chain === network),
  )
  const groups = merge(onNetwork)
  const usualSymbols = network === 'ALL' ? [] : defaultTokens(network)
  const emptyRows = usualSymbols.map((symbol) => emptyRow(network, symbol))
  for (const row of [...emptyRows, ...onNetwork.filter(({ added }) => added)]) {
    const [key, { symbol, verified }] = [holdingKey(row), row]
    if (groups.some((group) => group.key === key)) continue
    groups.push({ key, symbol, verified, totalUsd: 0, totalRaw: 0, breakdown: [row] })
  }
  const major: HoldingGroup[] = []
  const others: HoldingGroup[] = []
  const small: HoldingGroup[] = []
  for (const group of groups) {
    const names = `${group.symbol} ${dispSym(group.symbol)}`
    if (!names.toLowerCase().includes(search.toLowerCase())) continue
    if (group.verified && isMajorSymbol(group.symbol)) major.push(group)
    else if (isSmallChange(group)) small.push(group)
    else others.push(group)
  }
  return { main: [...major, ...others], small }
}
