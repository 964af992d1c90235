import { chainsThatCan } from '../../chains/chainTable'
import { evmRpcCall } from '../../wallet/evmRpc'
import { newestRecords } from '../../wallet/records/txRecords'
import { type Allowance, readAllowance } from './allowance'

/** Chains on which allowances can be looked up. */
export const NETWORKS: readonly string[] = chainsThatCan('approvals')

export const keyOf = ({ chain, token, spender }: Allowance) =>
  `${chain} ${token} ${spender}`.toLowerCase()

/**
 * What the wallet's latest approvals still allow. The history says which there were, the chain says
 * what is left of them.
 */
export async function standingAllowances(
  walletId: number,
  owner: string,
): Promise<{ allowances: Allowance[]; isComplete: boolean; isChanging: boolean }> {
  const approvals = (await newestRecords(walletId)).filter(
    ({ chain, category, approveSpender, from }) =>
      category === 'approval' &&
      approveSpender &&
      NETWORKS.includes(chain) &&
      from.toLowerCase() === owner.toLowerCase(),
  )
  const found = await Promise.allSettled(
    approvals.map(async ({ chain, hash, approveSpender: spender = '' }) => {
      const sent = await evmRpcCall<{ to?: string }>(chain, 'eth_getTransactionByHash', [hash])
      return readAllowance({ chain, token: sent.to ?? '', spender }, owner)
    }),
  )
  const standing = new Map<string, Allowance>()
  for (const answer of found) {
    // One that cannot be read can still be looked up by hand.
    if (answer.status === 'rejected' || answer.value.units === 0n) continue
    standing.set(keyOf(answer.value), answer.value)
  }
  return {
    allowances: [...standing.values()],
    isComplete: found.every(({ status }) => status === 'fulfilled'),
    isChanging: approvals.some(({ status }) => status === 'pending'),
  }
}
