import { canOutbid, underWay } from '../records/underWay'
import { precheckRecipient, type RecipientRisk } from './rules/recipient'

type Payment = {
  userId?: number
  walletId: number
  chain: string
  tokenAddress: string
  to: string
  amount: string
}

/** What is found out about a payment before its sheet opens. */
export type Findings = {
  risk: RecipientRisk
  /** Another payment to the same recipient has not arrived yet. */
  repeats?: boolean
  /** It is the same payment: this one can take its place, or be one more. */
  instead?: boolean
}

export async function findingsOn({ userId, walletId, to, ...wanted }: Payment): Promise<Findings> {
  const { chain, tokenAddress } = wanted
  const [risk, pending] = await Promise.all([
    precheckRecipient(chain, to, tokenAddress),
    underWay(walletId, chain, to).catch(() => null),
  ])
  const isStuck = pending && userId && (await canOutbid(userId, pending, wanted))
  return {
    risk: pending ? risk : { ...risk, unchecked: true },
    repeats: Boolean(pending?.length),
    instead: isStuck ? false : undefined,
  }
}
