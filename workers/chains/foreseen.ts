/** What a transaction that somebody else built would do to the wallet. */
export type Foreseen = {
  /** What comes, or with a minus goes, in base units. */
  changes: {
    /** Mint or coin type; absent for the chain's own coin. */
    token?: string
    units: string
    decimals: number
  }[]
  /** What is worse than a payment, as Chinese source texts. */
  risks: string[]
}
