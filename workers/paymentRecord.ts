import type { Signed } from './chains/job'
import type { About } from './failures'

/** Where a page keeps the records of an account's payments: a name that both pages may use. */
export const paymentsItem = (userId: number) => `pk:payments:${userId}:`

/**
 * A transaction that this device has signed. Until its chain has it, whoever holds it can pass it on at
 * any time: a node could keep a payment to itself, have it made once more, and then pass on both.
 */
export type PaymentRecord<Slot = unknown> = Signed & {
  /** Who pays: an address, and where. */
  chain: string
  from: string
  order?: string
  about?: About
  /** Milliseconds. */
  at: number
  /** Whether a node has it: "signed" as long as none has said, "refused" also where the app called it failed. */
  state: 'signed' | 'sent' | 'refused'
  /** The app has heard of it. */
  told?: true
  /** The user has seen on the payment's page that it is confirmed. */
  confirmationSeen?: true
  /** What another transaction for the same order has to take too: a number, or a coin. */
  slot: Slot
  /** Names of all that it takes. Of the transactions that share one, a single one can count. */
  takes: (string | number)[]
  /** When its chain stops taking it, in milliseconds; absent where that never happens. */
  until?: number
}

/** Whether only one of the two can count. */
export const areRivals = (one: PaymentRecord, other: PaymentRecord) =>
  one.hash !== other.hash &&
  one.from === other.from &&
  one.chain === other.chain &&
  one.takes.some((name) => other.takes.includes(name))
