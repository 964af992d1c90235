import type { WalletAddress } from '../../../api/account'
import { addressOn } from '../../../chains/addressOn'
import { getChain, getChains, isEvmChain } from '../../../chains/catalogue'
import type { ChainFamily } from '../../../chains/chainTable'
import type { BalanceRow } from '../../balances/fetchBalances'
import { type Asset, findHolding, isSendable } from './amount'

type Wallet = Parameters<typeof addressOn>[0] & { addressList?: readonly WalletAddress[] | null }

/** The chains a wallet has an address on, in catalogue order. */
export const walletChains = (wallet: Wallet): string[] =>
  getChains()
    .map(({ key }) => key)
    .filter((key) => addressOn(wallet, key))

/** The addresses that can pay on this chain. */
export function sourceAddresses({ addressList }: Wallet, chain: string): WalletAddress[] {
  const families = isEvmChain(chain) ? ['EVM'] : chain === 'BTC' ? ['BTC', 'BTC_TR'] : [chain]
  return (addressList ?? []).filter(({ family }) => families.includes(family))
}

/** Returns the paying address: the chosen one, or the wallet's default. */
export function payingAddress(wallet: Wallet, chain: string, chosen?: string): WalletAddress {
  const sources = sourceAddresses(wallet, chain)
  const address = chosen || addressOn(wallet, chain) || sources[0]?.address || ''
  return sources.find((source) => source.address === address) ?? { family: chain, address }
}

/**
 * Returns the chain key under which the address's balance is listed. Taproot coins have their own.
 */
export const payingChain = (chain: string, { family }: WalletAddress) =>
  family === 'BTC_TR' ? family : chain

const SUBTYPES = new Map([
  ['p2pkh', 'Legacy'],
  ['p2sh', 'Nested'],
  ['p2wpkh', 'SegWit'],
  ['p2tr', 'Taproot'],
  ['sol_0_0', 'Phantom'],
  ['sol_0', 'Solflare'],
])

/** "SegWit …a1b2c3" */
export function sourceLabel({ family, address, subtype }: WalletAddress): string {
  return `${subtype ? (SUBTYPES.get(subtype) ?? subtype) : family} …${address.slice(-6)}`
}

export type ChosenAsset = Asset & { tokenAddress: string; decimals?: number }

const chosen = ({ chain, symbol, tokenAddress, tokenDecimals }: BalanceRow): ChosenAsset => ({
  chain,
  symbol,
  tokenAddress,
  decimals: tokenDecimals,
})

export const nativeAsset = (chain: string): ChosenAsset => ({
  chain,
  symbol: getChain(chain)?.native ?? '',
  tokenAddress: '',
})

/**
 * Returns the asset that a link asks for. A symbol alone means the native coin, or the first
 * verified token with that symbol.
 */
export function wantedAsset(requested: Asset, balances: readonly BalanceRow[]): ChosenAsset {
  const matching = balances.filter(
    (row) => isSendable(row) && row.chain === requested.chain && row.symbol === requested.symbol,
  )
  const row =
    findHolding(balances, requested) ?? matching.find((token) => token.verified) ?? matching[0]
  return row ? chosen(row) : { ...requested, tokenAddress: '' }
}

/**
 * Returns the first asset to show: the one sent last if any is left, otherwise the first holding.
 */
export function openingAsset(
  balances: readonly BalanceRow[],
  chains: readonly string[],
  sentLast: Asset | null = null,
): ChosenAsset | null {
  const last = sentLast && chains.includes(sentLast.chain) && findHolding(balances, sentLast)
  const holding =
    last && last.amount > 0
      ? last
      : balances.find((row) => isSendable(row) && row.verified && row.amount > 0)
  return holding ? chosen(holding) : null
}

/** Returns the most valuable holding that an address of this family can receive. */
export function assetFor(
  family: ChainFamily,
  balances: readonly BalanceRow[],
  chains: readonly string[],
): ChosenAsset | null {
  const matchingChains = chains.filter((key) => getChain(key)?.family === family)
  const holdings = balances.filter(({ chain }) => matchingChains.includes(chain))
  return (
    openingAsset(holdings, matchingChains) ??
    (matchingChains[0] ? nativeAsset(matchingChains[0]) : null)
  )
}

/** The first chain to show if the wallet holds nothing. */
export function openingChain(lastUsed: string | null, chains: readonly string[]): string {
  if (lastUsed && chains.includes(lastUsed)) return lastUsed
  return chains.includes('BSC') ? 'BSC' : (chains[0] ?? 'ETH')
}
