import { areConflicting, type PaymentRecord } from '../../../workers/paymentRecord'
import { cacheKey } from '../../account/sessionCache'
import { Gas } from '../../api/wallet'
import { readCache, writeCache } from '../../platform/cache'
import { DAY } from '../../platform/durations'
import { serialQueue } from '../../platform/serialQueue'
import { localPayments } from '../records/localPayments'

/** A top-up that the service hasn't credited yet. */
export type PendingCredit = {
  /** The paying account. Only this one gets the credit. Missing in entries of earlier versions. */
  userId?: number
  chain: string
  txHash: string
  /** What left the wallet, such as "10 USDT". */
  sum?: string
  /** Milliseconds. */
  ts: number
}

const MAX_PENDING = 20
const GIVE_UP_MS = DAY

/** Serializes changes, so that no entry is lost between reading and writing. */
const step = serialQueue()

type Named = Pick<PendingCredit, 'chain' | 'txHash'>
const isSame = (a: Named, b: Named) => a.chain === b.chain && a.txHash === b.txHash

export const isCreditOf = ({ userId: payer }: PendingCredit, userId?: number) =>
  (payer ?? userId) === userId

export async function loadPending(): Promise<PendingCredit[]> {
  const stored = await readCache(cacheKey.pendingCredits)
  return Array.isArray(stored) ? stored : []
}

/** If writing fails, the open screen still reports the top-up. */
export const savePending = (list: readonly PendingCredit[]) =>
  writeCache(cacheKey.pendingCredits, list.slice(-MAX_PENDING))

export const addPending = (entry: PendingCredit) =>
  step(async () => {
    const list = await loadPending()
    if (!list.some((other) => isSame(other, entry))) await savePending([...list, entry])
  })

export const dropPending = (done: readonly Named[]) =>
  step(async () => {
    const list = await loadPending()
    await savePending(list.filter((entry) => !done.some((other) => isSame(other, entry))))
  })

/**
 * Returns the status of the payments that this phone has signed and still remembers. Of two payments with the
 * same nonce, only one can be confirmed.
 */
export async function paymentStatuses(userId = 0): Promise<Map<string, 'pending' | 'failed'>> {
  const payments = await localPayments(userId).catch(() => [])
  const hasFailed = (payment: PaymentRecord) =>
    payment.state === 'refused' ||
    payments.some((other) => other.confirmationSeen && areConflicting(other, payment))
  return new Map(payments.map((one) => [one.hash, hasFailed(one) ? 'failed' : 'pending']))
}

let running: Promise<boolean> | undefined

/** Reports the uncredited top-ups of an account again. Returns whether one was credited. */
export function retryPending(userId?: number): Promise<boolean> {
  running ??= retryAll(userId).finally(() => {
    running = undefined
  })
  return running
}

async function retryAll(userId?: number): Promise<boolean> {
  const pending = (await loadPending()).filter((credit) => isCreditOf(credit, userId))
  if (pending.length === 0) return false
  const statuses = await paymentStatuses(userId)
  const done: PendingCredit[] = []
  let credited = false
  for (const entry of pending) {
    const answer = await Gas.recordDeposit(entry.chain, entry.txHash).catch(() => null)
    if (answer?.ok) credited = true
    // The money may still arrive if the payment is stuck, or if the response came from a captive portal.
    const mayArrive = answer?.ok !== false || statuses.get(entry.txHash) === 'pending'
    const isExpired = !mayArrive && Date.now() - entry.ts >= GIVE_UP_MS
    if (answer?.ok || isExpired) done.push(entry)
  }
  if (done.length > 0) await dropPending(done)
  return credited
}
