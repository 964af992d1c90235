import type { Signer } from '../signer'

/** What it takes to get a transaction signed and onto its chain. */
export type Job = {
  signer: Signer
  /** Address of the chain's node. */
  node: string
  /** Fails when the app has stopped waiting; nothing may be broadcast then. */
  ensureInTime(): void
}

export type Payment = {
  to: string
  /** Whole units as decimal text. */
  amount: string
  /** Contract, mint or coin type; absent for the native coin. */
  tokenAddress?: string
  /** The wallet's address that pays, where its family has several. */
  from?: string
}

export const TOO_LITTLE = '余额不足,或不够支付网络手续费'

/** The app turns this into its own sentence, which tells how to get the coin. */
export const feeCoinMissing = (coin: string) => new Error(`本链 ${coin} 不足以支付矿工费`) // not shown
