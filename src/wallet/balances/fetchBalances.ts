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
  /** The service's exact value, which "MAX" uses. */
  amountText: string
  usd: number
  /** Balances by address, for families with several. */
  byAddress?: Readonly<Record<string, string>>
  /** Empty for the native coin. */
  tokenAddress: string
  /** For display; 18 if the service sends none. */
  decimals: number
  /** For transfers: the service's value, which can be 0 or missing. */
  tokenDecimals?: number
  logoUrl?: string
  verified: boolean
  /** The user added the token, so it also shows without a balance. */
  added?: true
  /** Lending positions are "defi": they don't count in the total and can't be sent. */
  category: 'token' | 'defi'
  defi?: { protocol: 'Aave V3'; underlying: string }
}

/**
 * The value before the first load. Compare by identity: any other empty list means an empty wallet.
 */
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
  /** The reason why it can't be sent, as a Chinese source text. */
  transferHint?: string
  description?: string
  balance?: string | number
}

type Identity = { chain: string; symbol: string; tokenAddress?: string }

/** Returns the unique key of a holding. */
export const rowKey = ({ chain, symbol, tokenAddress }: Identity): string =>
  `${chain}|${symbol}|${normalAddress(tokenAddress)}`

export const sumUsd = (rows: readonly Pick<BalanceRow, 'usd'>[]): number =>
  rows.reduce((sum, { usd }) => sum + (Number.isFinite(usd) ? usd : 0), 0)

/** Token metadata can be missing or invalid. */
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
  /** The user added the token. */
  added?: boolean
}

/** Contracts allow 255, but real tokens have fewer. */
const MAX_DECIMALS = 36

/** Returns null for invalid and empty holdings. */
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

/** Returns the wallet's holdings in the service's order. Calls `onResult` first. */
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
