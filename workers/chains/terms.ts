/** So much of a token, in base units; of the chain's own coin where none is named. */
export type Sum = { units: string; token?: string }

/** What somebody else may take from now on. */
export type Right = Sum & { spender: string }

/** What the owner of a wallet has agreed to. No transaction that others built is signed past it. */
export type Terms = {
  /** All that may leave the wallet, the network fee aside. */
  pays: Sum[]
  /** What has to come in with the same transaction. */
  gets?: Sum[]
  allows?: Right[]
  /** Warnings that the owner has read, as Chinese source texts. */
  risks?: string[]
}
