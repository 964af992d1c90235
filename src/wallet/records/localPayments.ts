import { type PaymentRecord, paymentsItem } from '../../../workers/paymentRecord'
import { mpc2, mpcPk } from '../../account/keys/bridge'
import { privateKeyItems, thresholdItems } from '../../account/keys/deviceItems'

/** Each start resends payments of this age that no node has. */
export const RESEND_WINDOW_MS = 10 * 60_000

type OwnPayment = PaymentRecord & {
  /** Reports that the user has seen the payment, and its outcome if it is final. */
  seen(outcome?: Outcome): Promise<unknown>
  /** Resends it until a node has it. */
  sendOn(): Promise<unknown>
}

type Outcome = 'confirmed' | 'failed'
type Which = { userId: number; hash: string; outcome?: Outcome }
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

/**
 * Payments that this device has signed, the newest last. Settled ones are deleted after some time.
 */
export async function localPayments(userId: number): Promise<OwnPayment[]> {
  const lists = pages.map(async ({ items, seen, sendOn }) => {
    const payments: PaymentRecord[] = JSON.parse((await items.get(paymentsItem(userId))) ?? '[]')
    return payments.map((one) => {
      const which = { userId, hash: one.hash }
      return {
        ...one,
        seen: (outcome?: Outcome) => seen({ ...which, outcome }),
        sendOn: () => sendOn(which),
      }
    })
  })
  return (await Promise.all(lists)).flat().sort((one, other) => one.at - other.at)
}

/**
 * Tells the key pages which outcome the user has seen. They ask before repeating a payment that was shown as
 * failed but got confirmed, and don't ask after one that was shown as confirmed.
 */
export async function reportOutcome(userId: number, hashes: string[], outcome: Outcome) {
  const payments = hashes.length ? await localPayments(userId).catch(() => []) : []
  for (const { hash, state, confirmationSeen, seen } of payments) {
    const isKnown = outcome === 'failed' ? state === 'refused' : confirmationSeen
    if (!isKnown && hashes.includes(hash)) await seen(outcome).catch(() => {})
  }
}
