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

/** Result of the checks before the sheet opens. */
export type Findings = {
  risk: RecipientRisk
  /** An equal payment that is still pending. */
  pendingDuplicate?: ListedTx
  /** Whether the new payment replaces it; undefined if it can't. */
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
    pendingDuplicate: pending?.[0],
    instead: isStuck ? false : undefined,
  }
}
