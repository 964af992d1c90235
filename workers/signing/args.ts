import type { Terms } from '../chains/terms'

/** How a command names its wallet: whole, or by its id alone. */
export type WalletArgs = {
  userId: number
  walletId?: number
  wallet?: { id: number; addresses?: Record<string, string> }
}

export type Agreed = {
  /** The network fee in the chain's coin, as the user saw it. Without it, the first try only tells it. */
  fee: number | undefined
  /** Of the same payment before: it may count, too, or this one is made instead of it. */
  again?: boolean | 'instead'
}

/** For whatever others built: what its owner agreed to. */
export type HeldTo = { terms: Terms }

/** What a swap brings, by any name: for something else it is another swap. */
export type Into = { into: string }

export type SendArgs = WalletArgs &
  Agreed & {
    chain: string
    /** The symbol. */
    token: string
    to: string
    amount: string
    tokenAddress?: string
    /** Of the token, as the app counts its amounts. */
    decimals?: number
    fromAddress?: string
    /** What it pays for, such as "packet 12": its record goes by this name. */
    order?: string
  }

export type EvmCallArgs = WalletArgs &
  Agreed &
  HeldTo & {
    chain: string
    /** Absent when the call data create a contract. */
    to?: string
    data?: string
    /** In wei. */
    value?: string
    gas?: string
    /** Tells one order of the user from another: the same is not made twice while it may still count. */
    order?: string
    /** What this approval is for: the owner confirms both at once. */
    next?: Omit<EvmCallArgs, keyof Agreed>
  }

export const walletIdOf = ({ walletId, wallet }: WalletArgs) => walletId ?? wallet?.id

/** Tells one order of a wallet from another. */
export const orderOf = (wallet: WalletArgs, ...meant: (string | undefined)[]) =>
  JSON.stringify([walletIdOf(wallet), ...meant])
