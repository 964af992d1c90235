import type { Signed } from '../chains/job'
import { keystore } from '../host'
import { lastPaymentItem as itemOf } from '../keyCommands'

/** Whoever orders the same later than this means another payment. */
const KEPT_MS = 10 * 60_000
/** Time for the app to note what it was answered. */
const TOLD_AFTER_MS = 1000

type Kept = { payment: string; signed: Signed; at: number }

/** By account what this page itself kept last: of that it knows what became. */
const known = new Map<number, Kept>()

/**
 * The last payment of an account, kept before it is sent: when the app ends before it hears of the
 * payment, and its user orders the same again, the same transaction is sent again.
 */
export function lastPayment(userId: number, payment: string) {
  let own: Kept | undefined
  return {
    /** What an earlier page signed for this payment without being able to tell. */
    async untold(): Promise<Signed | null> {
      if (known.has(userId)) return null
      const stored = async () => JSON.parse((await keystore.get(itemOf(userId))) ?? 'null')
      const kept: Kept | null = await stored().catch(() => null)
      const isMeant = kept?.payment === payment && Date.now() - kept.at < KEPT_MS
      return isMeant ? kept.signed : null
    },
    async keep(signed: Signed) {
      own = { payment, signed, at: Date.now() }
      known.set(userId, own)
      // A store that fails keeps nobody from paying.
      await keystore.set(itemOf(userId), JSON.stringify(own)).catch(() => {})
    },
    told() {
      setTimeout(() => {
        // The next payment may be under way already.
        if (known.get(userId) === own) void keystore.remove(itemOf(userId)).catch(() => {})
      }, TOLD_AFTER_MS)
    },
  }
}
