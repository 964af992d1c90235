import type { Terms } from '../chains/terms'

/** The wallet that a command uses, complete or by its ID. */
export type WalletArgs = {
  userId: number
  walletId?: number
  wallet?: { id: number; addresses?: Record<string, string> }
}

export type Agreed = {
  /**
   * The network fee that the user saw, in the native coin. Without it, the first attempt only
   * returns the fee.
   */
  fee: number | undefined
  /** The user's answer about an earlier equal payment: `true` allows both, "instead" replaces it. */
  again?: boolean | 'instead'
}

/** For transactions that sites or services built. */
export type WithTerms = { terms: Terms }

/** What a swap buys. Another token makes it another order. */
export type WithBoughtToken = { into: string }

export type SendArgs = WalletArgs &
  Agreed & {
    chain: string
    /** The token's symbol. */
    token: string
    to: string
    amount: string
    tokenAddress?: string
    /** Decimals of the token that the app's amounts are based on. */
    decimals?: number
    fromAddress?: string
    /** Purpose of a payment that is never made twice, such as "packet 12". */
    order?: string
  }

export type EvmCallArgs = WalletArgs &
  Agreed &
  WithTerms & {
    chain: string
    /** Absent if the call creates a contract. */
    to?: string
    data?: string
    /** In wei. */
    value?: string
    gas?: string
    /** Identifies the order. The same one isn't paid again while it may still be confirmed. */
    order?: string
    /** The call that needs this approval. The user confirms both at once. */
    next?: Omit<EvmCallArgs, keyof Agreed>
  }

export const walletIdOf = ({ walletId, wallet }: WalletArgs) => walletId ?? wallet?.id

/** Returns the name that identifies an order. */
export const orderOf = (wallet: WalletArgs, ...parts: (string | undefined)[]) =>
  JSON.stringify([walletIdOf(wallet), ...parts])
