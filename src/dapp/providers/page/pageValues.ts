import type { Family } from '../../protocol'

/** Values that the app inserts into the script. */
export type PageValues = {
  /** The connected site and the addresses that it may see. */
  known: { origin: string; addresses: Partial<Record<Family, string>> } | null
  /** Chain families for which the wallet has an address. The others get no provider. */
  families: readonly Family[]
  chainId: number
  walletName: string
  rdns: string
  appVersion: string
}
