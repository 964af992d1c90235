import type { WalletAddress } from '../../api/account'
import { comparableAddress } from '../../format/shortAddress'

/** An address that an import may take, with what the chain knows of it. */
export type ImportCandidate = WalletAddress & {
  hasBalance: boolean
  /** It was used before, or nobody asked. */
  used: boolean
  /** What it holds, such as "0.5000 SOL". */
  balanceText?: string
  /** How many tokens it holds, when it has no coins. */
  tokenCount?: number
}

export const candidateKey = ({ family, subtype = '', address }: WalletAddress) =>
  `${family}:${subtype}:${address}`

export const isBitcoin = ({ family }: WalletAddress) => family === 'BTC' || family === 'BTC_TR'

/** Solana and Bitcoin have several addresses for one phrase; of the others the only one is taken. */
export const isChoice = (address: WalletAddress) => address.family === 'SOL' || isBitcoin(address)

/** Enough of both ends to compare it with another wallet's. */
export const shownAddress = ({ address }: WalletAddress) => comparableAddress(address)
