import type { Family } from '../../protocol'

/** What the app fixes into the script for one web view. */
export type PageValues = {
  /** The site that may see the wallet from the start, and the addresses that it sees. */
  known: { origin: string; addresses: Partial<Record<Family, string>> } | null
  /** Those in which the wallet has an address. The others get no wallet at all. */
  families: readonly Family[]
  chainId: number
  walletName: string
  rdns: string
  appVersion: string
}
