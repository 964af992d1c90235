import { canReplace, findPending } from '../records/pendingPayments'
import type { ListedTx } from '../records/txRecords'
import { precheckRecipient, type RecipientRisk } from './rules/recipient'

type Payment = {
  userId?: number
  walletId: number
  chain: string
  symbol: string
  tokenAddress: string
  to: string
  amount: string
}

/** What is found out about a payment before its sheet opens. */
export type Findings = {
  risk: RecipientRisk
  /** The same payment, which has not arrived yet. */
  former?: ListedTx
  /** This one can take its place, or be one more. */
  instead?: boolean
}

export async function checkPayment({
  userId,
  tokenAddress,
  ...wanted
}: Payment): Promise<Findings> {
  const [risk, pending] = await Promise.all([
    precheckRecipient(wanted.chain, wanted.to, tokenAddress),
    findPending(wanted).catch(() => null),
  ])
  const isStuck = pending && userId && (await canReplace(userId, pending))
  return {
    risk: pending ? risk : { ...risk, unchecked: true },
    former: pending?.[0],
    instead: isStuck ? false : undefined,
  }
}
