import { type PaymentRecord, paymentsItem } from '../../../workers/paymentRecord'
import { mpc2, mpcPk } from '../../account/keys/bridge'
import { privateKeyItems, thresholdItems } from '../../account/keys/deviceItems'

/** For so long a payment that no node has is sent again at each start, and as long again after the last. */
export const RESEND_WINDOW_MS = 10 * 60_000

type OwnPayment = PaymentRecord & {
  /** From now on the same order means another payment. */
  seen(): Promise<unknown>
  failed(): Promise<unknown>
  /** Has it sent until a node has it. */
  sendOn(): Promise<unknown>
}

type Which = { userId: number; hash: string; failed?: true }
const pages = [
  {
    items: thresholdItems,
    seen: (which: Which) => mpc2.call('paymentSeen', which),
    sendOn: (which: Which) => mpc2.call('sendOn', which),
  },
  {
    items: privateKeyItems,
    seen: (which: Which) => mpcPk.call('paymentSeen', which),
    sendOn: (which: Which) => mpcPk.call('sendOn', which),
  },
]

/** What this device has signed and may still count, the newest last. */
export async function localPayments(userId: number): Promise<OwnPayment[]> {
  const lists = pages.map(async ({ items, seen, sendOn }) => {
    const payments: PaymentRecord[] = JSON.parse((await items.get(paymentsItem(userId))) ?? '[]')
    return payments.map((one) => {
      const which = { userId, hash: one.hash }
      return {
        ...one,
        seen: () => seen(which),
        failed: () => seen({ ...which, failed: true }),
        sendOn: () => sendOn(which),
      }
    })
  })
  return (await Promise.all(lists)).flat().sort((one, other) => one.at - other.at)
}

/** Whoever reads that a payment failed may make it once more: should it have arrived, the key page asks. */
export async function markShownAsFailed(userId: number, hashes: string[]): Promise<void> {
  const payments = hashes.length ? await localPayments(userId).catch(() => []) : []
  for (const { hash, state, failed } of payments) {
    if (state !== 'refused' && hashes.includes(hash)) await failed().catch(() => {})
  }
}
