import type { Signed } from '../chains/job'
import { keystore } from '../host'
import { lastPaymentItem as itemOf } from '../keyCommands'

/** Whoever orders the same later than this means another payment. */
const KEPT_MS = 10 * 60_000
/** Time for the app to note what it was answered. */
const TOLD_AFTER_MS = 1000

type Kept = { payment: string; signed: Signed; at: number }

/** Accounts of which this page knows by itself what became of their last payment. */
const known = new Set<number>()

/**
 * The last payment of an account, kept before it is sent: when the app ends before it hears of the
 * payment, and its user orders the same again, the same transaction is sent again.
 */
export const lastPayment = (userId: number, payment: string) => ({
  /** What an earlier page signed for this payment without being able to tell. */
  async untold(): Promise<Signed | null> {
    if (known.has(userId)) return null
    const item = await keystore.get(itemOf(userId)).catch(() => null)
    const kept: Kept | null = item ? JSON.parse(item) : null
    const isMeant = kept?.payment === payment && Date.now() - kept.at < KEPT_MS
    return isMeant ? kept.signed : null
  },
  async keep(signed: Signed) {
    known.add(userId)
    const kept: Kept = { payment, signed, at: Date.now() }
    // A store that fails keeps nobody from paying.
    await keystore.set(itemOf(userId), JSON.stringify(kept)).catch(() => {})
  },
  told() {
    setTimeout(() => void keystore.remove(itemOf(userId)).catch(() => {}), TOLD_AFTER_MS)
  },
})
