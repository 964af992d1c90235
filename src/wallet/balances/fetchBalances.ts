import { consumer } from '../../api/service'
import { isGenuine } from '../../chains/isGenuine'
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
  /** The user put it on the list, where it stands whatever it is worth. */
  added?: true
  /** Lending positions are "defi": they count no money and cannot be sent. */
  category: 'token' | 'defi'
  defi?: { protocol: 'Aave V3'; underlying: string }
}

/** The rows of a wallet that nobody has looked into yet. Any other list without rows is an empty wallet's. */
export const NOT_LOADED: BalanceRow[] = []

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

/** What the makers of tokens choose may be missing or absurd. */
type ServiceRow = {
  chain: string
  symbol?: string | null
  amount?: string | number | null
  usd?: string | number | null
  byAddress?: Record<string, string> | null
  tokenAddress?: string | null
  decimals?: string | number | null
  logoUrl?: string | null
  verified?: boolean
  /** The user added it, and wants to see it also while there is none. */
  added?: boolean
}

/** Contracts count them in a byte, but no true one has more. */
const MAX_DECIMALS = 36

/** Null for what is no holding at all. */
function toRow(entry: ServiceRow | null): BalanceRow | null {
  if (typeof entry?.chain !== 'string') return null
  const amountText = decimalText(entry.amount ?? undefined) ?? '0'
  const amount = Number(amountText)
  if (!(amount > 0 || entry.added) || !Number.isFinite(amount)) return null
  const decimals = Number(entry.decimals ?? Number.NaN)
  const isCount = Number.isInteger(decimals) && decimals >= 0 && decimals <= MAX_DECIMALS
  const usd = Number(entry.usd ?? Number.NaN)
  const symbol = typeof entry.symbol === 'string' ? entry.symbol : ''
  const tokenAddress = typeof entry.tokenAddress === 'string' ? entry.tokenAddress : ''
  const row: BalanceRow = {
    chain: entry.chain,
    symbol,
    amount,
    amountText,
    usd: Number.isFinite(usd) ? usd : Number.NaN,
    byAddress: entry.byAddress ?? undefined,
    tokenAddress,
    decimals: (isCount && decimals) || 18,
    tokenDecimals: isCount ? decimals : undefined,
    logoUrl: typeof entry.logoUrl === 'string' ? entry.logoUrl : undefined,
    verified: isGenuine({
      chain: entry.chain,
      symbol,
      token: tokenAddress,
      verified: entry.verified,
    }),
    added: entry.added || undefined,
    category: 'token',
  }
  const underlying = ATOKEN_INDEX.get(row.tokenAddress.toLowerCase())?.symbol
  if (!underlying) return row
  const defi = { protocol: 'Aave V3', underlying } as const
  return { ...row, symbol: underlying, usd: 0, verified: true, category: 'defi', defi }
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
  const path = ofWallet('/wallet/balance', walletId)
  const { balances: entries } = await consumer.get<{ balances?: (ServiceRow | null)[] }>(path)
  if (!Array.isArray(entries)) throw new Error('Expected a list of balances')
  const list = entries.map(toRow).filter((row) => row !== null)
  const balances = { list, totalUsd: sumUsd(list) }
  onResult?.(balances)
  return balances
}

export async function fetchNfts(walletId?: number): Promise<NftItem[]> {
  const { list } = await consumer.get<{ list?: NftItem[] }>(ofWallet('/nft/list', walletId))
  return Array.isArray(list) ? list : []
}

const ofWallet = (path: string, walletId?: number) =>
  `${path}${walletId === undefined ? '' : `?walletId=${walletId}`}`
