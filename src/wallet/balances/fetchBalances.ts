import { api } from '../../api/transport'
import { normalAddress } from '../../chains/tokenKeys'
import { decimalText } from '../../format/amounts'
import { ATOKEN_INDEX } from './aave'

/** One holding of the active wallet. */
export type BalanceRow = {
  chain: string
  symbol: string
  /** Whole units, for reading and sorting. */
  amount: number
  /** The same, exactly as the service says it: what "MAX" writes. */
  amountText: string
  usd: number
  /** Whole units by address, where a wallet may have several of one family. */
  byAddress?: Readonly<Record<string, string>>
  /** Empty for the native coin. */
  tokenAddress: string
  /** For showing: 18 when the service names none. */
  decimals: number
  /** The service's own value, 0 included: what a transfer uses. */
  tokenDecimals?: number
  logoUrl?: string
  verified: boolean
  /** Lending positions are "defi": they count no money and cannot be sent. */
  category: 'token' | 'defi'
  defi?: { protocol: 'Aave V3'; underlying: string }
}

export type Balances = { list: BalanceRow[]; totalUsd: number }

/** One NFT as the service lists it. */
export type NftItem = {
  chain: string
  family: 'EVM' | 'SOL' | 'SUI'
  /** Contract, mint or object id. */
  contract: string
  tokenId?: string | number
  name?: string
  image?: string
  thumb?: string
  collection?: string
  /** "ERC721" or "ERC1155". */
  tokenType?: string
  transferable?: boolean
  /** Why not, as a Chinese source text. */
  transferHint?: string
  description?: string
  balance?: string | number
}

type Identity = { chain: string; symbol: string; tokenAddress?: string }

/** Chain, symbol and token address together tell one holding from another. */
export const rowKey = ({ chain, symbol, tokenAddress }: Identity): string =>
  `${chain}|${symbol}|${normalAddress(tokenAddress)}`

export const sumUsd = (rows: readonly Pick<BalanceRow, 'usd'>[]): number =>
  rows.reduce((sum, { usd }) => sum + (Number.isFinite(usd) ? usd : 0), 0)

type ServiceRow = {
  chain: string
  symbol: string
  amount?: string | number
  usd?: string | number
  byAddress?: Record<string, string>
  tokenAddress?: string
  decimals?: string | number
  logoUrl?: string
  verified?: boolean
}

function toRow(entry: ServiceRow): BalanceRow {
  const decimals = Number(entry.decimals ?? Number.NaN)
  const row: BalanceRow = {
    chain: entry.chain,
    symbol: entry.symbol,
    amount: Number(entry.amount),
    amountText: decimalText(entry.amount) ?? '0',
    usd: Number(entry.usd ?? Number.NaN),
    byAddress: entry.byAddress,
    tokenAddress: entry.tokenAddress ?? '',
    decimals: decimals || 18,
    tokenDecimals: Number.isInteger(decimals) && decimals >= 0 ? decimals : undefined,
    logoUrl: entry.logoUrl,
    verified: entry.verified !== false,
    category: 'token',
  }
  const deposit = ATOKEN_INDEX.get(row.tokenAddress.toLowerCase())
  if (!deposit) return row
  const { symbol } = deposit
  const defi = { protocol: 'Aave V3', underlying: symbol } as const
  return { ...row, symbol, usd: 0, verified: true, category: 'defi', defi }
}

/**
 * What the wallet holds, in the service's order. `onResult` gets the answer before the call
 * returns.
 */
export async function fetchBalances(
  _addresses?: unknown,
  onResult?: (balances: Balances) => void,
  walletId?: number,
): Promise<Balances> {
  const answer = await api<{ balances?: ServiceRow[] }>('GET', ofWallet('wallet/balance', walletId))
  const entries = Array.isArray(answer?.balances) ? answer.balances : []
  const list = entries.filter(({ amount }) => Number(amount) > 0).map(toRow)
  const balances = { list, totalUsd: sumUsd(list) }
  onResult?.(balances)
  return balances
}

export async function fetchNfts(walletId?: number): Promise<NftItem[]> {
  const answer = await api<{ list?: NftItem[] }>('GET', ofWallet('nft/list', walletId))
  return Array.isArray(answer?.list) ? answer.list : []
}

const ofWallet = (path: string, walletId?: number) =>
  `/v1/consumer/${path}${walletId === undefined ? '' : `?walletId=${walletId}`}`
