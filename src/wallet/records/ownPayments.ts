import { paymentsItem } from '../../../workers/keyCommands'
import type { Payment } from '../../../workers/payments'
import { mpc2, mpcPk } from '../../account/keys/bridge'
import { privateKeyItems, thresholdItems } from '../../account/keys/deviceItems'

type OwnPayment = Payment & {
  /** From now on the same order means another payment. */
  seen(): Promise<unknown>
}

const pages = [
  { items: thresholdItems, seen: (which: Seen) => mpc2.call('paymentSeen', which) },
  { items: privateKeyItems, seen: (which: Seen) => mpcPk.call('paymentSeen', which) },
]
type Seen = { userId: number; hash: string }

/** What this device has signed and may still count, the newest last. */
export async function ownPayments(userId: number): Promise<OwnPayment[]> {
  const lists = pages.map(async ({ items, seen }) => {
    const payments: Payment[] = JSON.parse((await items.get(paymentsItem(userId))) ?? '[]')
    return payments.map((one) => ({ ...one, seen: () => seen({ userId, hash: one.hash }) }))
  })
  return (await Promise.all(lists)).flat().sort((one, other) => one.at - other.at)
}
