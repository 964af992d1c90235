import type { Signed } from './chains/job'
import type { About } from './failures'

/** Name of the item in the secure store. The private-key page may only use names that begin with "pk:". */
export const paymentsItem = (userId: number) => `pk:payments:${userId}:`

/**
 * A transaction that this device has signed. A dishonest node could hold it back until the user pays again,
 * and then release both.
 */
export type PaymentRecord<Slot = unknown> = Signed & {
  chain: string
  from: string
  order?: string
  about?: About
  /** Milliseconds. */
  at: number
  /** "signed" until a node accepts it, "refused" also after the app has shown it as failed. */
  state: 'signed' | 'sent' | 'refused'
  /** Whether the app knows the hash. */
  told?: true
  /** Whether the payment's page has shown the user that it is confirmed. */
  confirmationSeen?: true
  /** The nonce or coin that a retry of the same order has to reuse. */
  slot: Slot
  /** Nonce or coins that it spends. Only one of the transactions that share one can be confirmed. */
  takes: (string | number)[]
  /** Expiry in milliseconds; absent if the transaction never expires. */
  until?: number
}

/** Whether only one of the two can be confirmed. */
export const areConflicting = (payment: PaymentRecord, other: PaymentRecord) =>
  payment.hash !== other.hash &&
  payment.from === other.from &&
  payment.chain === other.chain &&
  payment.takes.some((name) => other.takes.includes(name))
