/** What the app fixes into the script for one web view. */
export type PageValues = {
  /** Goes back with every message: frames inside the page do not know it. */
  viewSecret: string
  /** The EVM address, and the site that may see it from the start. */
  selected: { address: string; origin: string } | null
  chainId: number
  /** Of the active wallet. A family without an address gets no wallet at all. */
  addresses: { solana: string; sui: string; tron: string; taproot: string }
  walletName: string
  rdns: string
  appVersion: string
}
