import type { WalletAddress } from '../../api/account'
import { comparableAddress } from '../../format/shortAddress'

/** An address that can be imported, with its activity on the chain. */
export type ImportCandidate = WalletAddress & {
  hasBalance: boolean
  /** True if the address was used, or if the check failed. */
  used: boolean
  /** The balance, such as "0.5000 SOL". */
  balanceText?: string
  /** Number of tokens, if the address has no coins. */
  tokenCount?: number
}

export const candidateKey = ({ family, subtype = '', address }: WalletAddress) =>
  `${family}:${subtype}:${address}`

export const isBitcoin = ({ family }: WalletAddress) => family === 'BTC' || family === 'BTC_TR'

/**
 * Returns whether the user can select the address. Only Solana and Bitcoin have several addresses for one
 * phrase.
 */
export const isChoice = (address: WalletAddress) => address.family === 'SOL' || isBitcoin(address)

/** Shows enough characters to compare the address with another wallet. */
export const shownAddress = ({ address }: WalletAddress) => comparableAddress(address)
