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
type PaymentId = { userId: number; hash: string; outcome?: Outcome }
const pages = [
  {
    items: thresholdItems,
    seen: (payment: PaymentId) => mpc2.call('paymentSeen', payment),
    sendOn: (payment: PaymentId) => mpc2.call('sendOn', payment),
  },
  {
    items: privateKeyItems,
    seen: (payment: PaymentId) => mpcPk.call('paymentSeen', payment),
    sendOn: (payment: PaymentId) => mpcPk.call('sendOn', payment),
  },
]

/**
 * Payments that this device has signed, the newest last. Settled ones are deleted after some time.
 */
export async function localPayments(userId: number): Promise<OwnPayment[]> {
  const lists = pages.map(async ({ items, seen, sendOn }) => {
    const payments: PaymentRecord[] = JSON.parse((await items.get(paymentsItem(userId))) ?? '[]')
    return payments.map((payment) => {
      const id = { userId, hash: payment.hash }
      return {
        ...payment,
        seen: (outcome?: Outcome) => seen({ ...id, outcome }),
        sendOn: () => sendOn(id),
      }
    })
  })
  return (await Promise.all(lists)).flat().sort((first, second) => first.at - second.at)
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
