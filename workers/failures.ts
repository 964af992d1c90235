import type { SimulationResult } from './chains/simulationResult'

/** Errors of the key pages that the app handles. It never reads their messages, so these may change. */
type FailureCode =
  /** The fee is far higher than the one that the user saw. */
  | 'FEE_ROSE'
  /** The balance doesn't cover the amount and the fee. */
  | 'TOO_LITTLE'
  /** The balance of the chain's coin doesn't cover the fee of a token transfer or a call. */
  | 'NO_FEE_COIN'
  /** An equal payment was made before, or may still be confirmed. */
  | 'PAID_BEFORE'
  /** Another payment to this recipient was shown as failed, but got confirmed. Reported once. */
  | 'OTHER_ARRIVED'
  /** An earlier payment waits for this nonce, so both would be confirmed. */
  | 'WAITS_FOR_THIS'
  /** The payment that this one should replace is already confirmed. */
  | 'HAS_ARRIVED'
  /** The transaction would do more than the user approved. */
  | 'NOT_AGREED'
  /** The user didn't pass the biometric prompt. */
  | 'NOT_CONFIRMED'
  /** The device has no screen lock, so it can't authenticate anybody. */
  | 'NO_SCREEN_LOCK'
  /** The device has neither a passkey for the account nor a wallet key that could create one. */
  | 'NO_LOCAL_PASSKEY'
  /** The QR code for linking two devices has expired. */
  | 'LINK_EXPIRED'

/** The details that the history shows until the service lists the payment. */
export type About = {
  walletId?: number
  symbol: string
  amount: string
  to: string
  tokenAddress?: string
}

/** An earlier payment. Only the time is known if it had no recipient, such as a swap. */
export type PaidBefore = Partial<About> & {
  /** Time of the signature in milliseconds. */
  at: number
  /** "refused" was shown as failed, but got confirmed. "waiting" is confirmed together with the next one. */
  became: 'unknown' | 'arrived' | 'refused' | 'waiting'
}

type FailureFacts = {
  /** The network fee in the chain's coin. */
  fee?: number
  /** The symbol of the missing coin. */
  coin?: string
  /** The latest simulation. */
  simulation?: SimulationResult
  paid?: PaidBefore
  /** The platform's error code of a failed prompt. */
  reason?: string
}

export class KeyPageError extends Error {
  override name = 'KeyPageError'
  constructor(
    readonly code: FailureCode,
    /** A Chinese source text. */
    message: string,
    readonly facts: FailureFacts = {},
  ) {
    super(message)
  }
}

/** Returns the code and the facts of a key page's error, and neither for other errors. */
export const keyPageFailure = (error: unknown): { code?: FailureCode; facts: FailureFacts } => {
  const { code, facts } = Object(error)
  return { code, facts: facts ?? {} }
}
