import { areConflicting, type PaymentRecord } from '../../../workers/paymentRecord'
import { useSession } from '../../account/session'
import { localPayments, RESEND_WINDOW_MS, reportOutcome } from './localPayments'
import type { ListedTx } from './txRecords'

const keyOf = ({ chain, hash }: Pick<ListedTx, 'chain' | 'hash'>) =>
  `${chain} ${hash}`.toLowerCase()

function toRecord({ chain, hash, from, about, state, at }: PaymentRecord): ListedTx {
  const { symbol = chain, amount = '0', to = '', tokenAddress = '' } = about ?? {}
  const isAbandoned = state === 'signed' && Date.now() - at > 2 * RESEND_WINDOW_MS
  return {
    ...{ chain, hash, from, to, tokenAddress, ts: at },
    ...{ direction: 'out', category: 'out', amount: Number(amount) },
    symbol: symbol.toUpperCase(),
    status: state === 'refused' || isAbandoned ? 'refused' : 'pending',
  }
}

/**
 * Adds the payments that only this device knows: refused ones, and those that the service hasn't
 * seen yet. Of a payment and its replacement, only the valid one is listed. If another payment used
 * the nonce, it is shown as refused.
 */
export function mergeLocalRecords(
  listed: ListedTx[],
  payments: PaymentRecord[],
  isWhole = true,
): ListedTx[] {
  const known = new Map(listed.map((tx) => [keyOf(tx), tx]))
  const hasArrived = (payment: PaymentRecord) => known.get(keyOf(payment))?.status === 'confirmed'
  const replaced = new Set<string>()
  const over = new Set<string>()
  for (const payment of payments.filter((record) => !hasArrived(record))) {
    const conflicting = payments.filter((other) => areConflicting(payment, other))
    const isInstead = (other: PaymentRecord) =>
      other.order === payment.order &&
      (hasArrived(other) || (other.state !== 'refused' && other.at > payment.at))
    if (conflicting.some(isInstead)) replaced.add(keyOf(payment))
    else if (conflicting.some(hasArrived)) over.add(keyOf(payment))
  }
  const oldest = isWhole ? 0 : (listed.at(-1)?.ts ?? 0)
  const rows = [...listed]
  for (const payment of payments) {
    if (!payment.about || known.has(keyOf(payment)) || payment.at < oldest) continue
    const index = rows.findIndex(({ ts }) => ts && ts <= payment.at)
    rows.splice(index < 0 ? rows.length : index, 0, toRecord(payment))
  }
  return rows
    .filter((tx) => !replaced.has(keyOf(tx)))
    .map((tx) =>
      tx.status === 'pending' && over.has(keyOf(tx)) ? { ...tx, status: 'refused' } : tx,
    )
}

/** `mergeLocalRecords` with the records that this device stores for the wallet. */
export async function withLocalRecords(walletId: number, listed: ListedTx[], isWhole: boolean) {
  const { user } = useSession.getState()
  // Without the store, only the newest payments are missing.
  const payments = user ? await localPayments(user.id).catch(() => []) : []
  const failed = listed.filter(({ status }) => status === 'failed').map(({ hash }) => hash)
  if (user) void reportOutcome(user.id, failed, 'failed')
  return mergeLocalRecords(
    listed,
    payments.filter(({ about }) => about?.walletId === walletId),
    isWhole,
  )
}
