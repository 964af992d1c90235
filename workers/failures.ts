import type { SimulationResult } from './chains/simulationResult'

/**
 * Why a key page did not do what it was asked for, where the app acts on it. The sentence beside it is
 * for people: it may be bettered at any time.
 */
type FailureCode =
  /** The fee has risen far above what its payer saw. */
  | 'FEE_ROSE'
  /** The balance does not pay for both the amount and the fee. */
  | 'TOO_LITTLE'
  /** The chain's coin is missing for the fee of something else. */
  | 'NO_FEE_COIN'
  /** The same was paid before, or may still be. */
  | 'PAID_BEFORE'
  /** The same recipient got another amount that the app had called failed. It is said once. */
  | 'OTHER_ARRIVED'
  /** This payment would set an earlier one free. */
  | 'WAITS_FOR_THIS'
  /** The payment in whose place this one would go has arrived. */
  | 'HAS_ARRIVED'
  /** The transaction would do more than its owner agreed to. */
  | 'NOT_AGREED'
  /** The owner did not pass the device's prompt. */
  | 'NOT_CONFIRMED'
  /** The device has no screen lock, so it cannot ask for its owner. */
  | 'NO_SCREEN_LOCK'
  /** There is neither a passkey of the account here, nor a wallet's key that could make one. */
  | 'NO_LOCAL_PASSKEY'
  /** The QR code between two devices is no longer good. */
  | 'LINK_EXPIRED'

/** What the history shows of a payment while this device alone knows of it. */
export type About = {
  walletId?: number
  symbol: string
  amount: string
  to: string
  tokenAddress?: string
}

/** What is known of an earlier payment. Of what was none to somebody, only the time. */
export type PaidBefore = Partial<About> & {
  /** When it was signed, in milliseconds. */
  at: number
  /** "refused" has arrived although the app had said that it failed; "waiting" arrives with the next one. */
  became: 'unknown' | 'arrived' | 'refused' | 'waiting'
}

type FailureFacts = {
  /** What the network asks for, in the chain's coin. */
  fee?: number
  /** The coin that it is paid in, where that is missing. */
  coin?: string
  /** What the transaction would do by now. */
  foreseen?: SimulationResult
  paid?: PaidBefore
  /** The device's own word for a prompt that failed. */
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

/** What a failure of a key page says beside its sentence; nothing for any other. */
export const keyPageFailure = (error: unknown): { code?: FailureCode; facts: FailureFacts } => {
  const { code, facts } = Object(error)
  return { code, facts: facts ?? {} }
}
