import { Tokens } from '../../api/wallet'
import { chainsThatCan } from '../../chains/chainTable'
import { stablecoins } from '../../chains/stablecoins'
import { normalAddress } from '../../chains/tokenKeys'
import { concurrencyLimit } from '../../platform/concurrencyLimit'
import { evmRpcCall } from '../../wallet/evmRpc'
import { padUint } from '../../wallet/padUint'
import { fetchTxHistory, fetchTxPage } from '../../wallet/records/txPages'
import { type Allowance, type ApprovalKey, NoTokenError, readAllowance } from './allowance'

/** Chains that support the approvals screen. */
export const NETWORKS: readonly string[] = chainsThatCan('approvals')

export const keyOf = ({ chain, token, spender, nftId = '' }: ApprovalKey) =>
  `${chain} ${token} ${spender} ${nftId}`.toLowerCase()

/** Topics of `Approval`, for tokens and NFTs, and of `ApprovalForAll`, for collections. */
const APPROVAL = '0x8c5be1e5ebec7d5bd14f71427d1e84f3dd0314c0f7b2291e5b200ac8c7c3b925'
const APPROVAL_FOR_ALL = '0x17307eab39ab6107e8899845ad3d59bd9653f200f220920489ca2b5937696c31'

type Log = { address: string; topics: string[] }
type Receipt = { from: string; logs: Log[] }

/** Returns the approvals of an owner in the logs, except for revocations. */
export function approvalsIn(chain: string, logs: readonly Log[], owner: string): ApprovalKey[] {
  return logs.flatMap(
    ({ address: token, topics: [event, approver = '0x0', spender = '0x0', id] }) => {
      const isAll = event === APPROVAL_FOR_ALL
      const isByOwner = (isAll || event === APPROVAL) && BigInt(approver) === BigInt(owner)
      // An NFT approval is revoked by approving the zero address.
      if (!isByOwner || BigInt(spender) === 0n) return []
      const nftId = isAll ? 'all' : id && String(BigInt(id))
      return [{ chain, token, spender: `0x${spender.slice(-40)}`, nftId }]
    },
  )
}

/** Approvals by chain, transaction hash and owner. Mined transactions don't change. */
const approvalCache = new Map<string, ApprovalKey[]>()

/** Returns the approvals in one of the owner's transactions, including those of inner calls. */
async function approvalsInTransaction(
  chain: string,
  hash: string,
  owner: string,
): Promise<ApprovalKey[]> {
  const key = `${chain} ${hash} ${owner}`
  const known = approvalCache.get(key)
  if (known) return known
  const receipt = await evmRpcCall<Receipt | null>(chain, 'eth_getTransactionReceipt', [hash])
  if (!receipt) return [] // still pending
  // Ignore other senders, because anybody can emit events that name the owner.
  const isFromOwner = BigInt(receipt.from) === BigInt(owner)
  const approvals = isFromOwner ? approvalsIn(chain, receipt.logs, owner) : []
  approvalCache.set(key, approvals)
  return approvals
}

/** Returns the logs of all approvals by an owner, newest first. Many public nodes reject this query. */
async function fetchApprovalLogs(chain: string, owner: string) {
  const topics = [[APPROVAL, APPROVAL_FOR_ALL], `0x${padUint(owner)}`]
  const filter = { fromBlock: '0x0', toBlock: 'latest', topics }
  const logs = await evmRpcCall<(Log & { transactionHash: string })[]>(chain, 'eth_getLogs', [
    filter,
  ])
  return logs.reverse()
}

/** Concurrent requests for each chain. Public nodes block clients that send more. */
const MAX_CONCURRENT = 2
/** Unverified transactions to check on each chain. Strangers can create any number of them. */
const MAX_UNVERIFIED = 300
/**
 * Categories of transactions that the wallet sent. Incoming ones could be spam that hides an
 * approval.
 */
const OUTGOING = ['contract', 'swap', 'out', 'bridge']

type Search = {
  walletId: number
  owner: string
  /** Aborted when the result is no longer needed. */
  signal: AbortSignal
  onFound: (allowance: Allowance) => void
}

/**
 * Finds the approvals that are still active, and reads the remaining allowance from the chain. If a
 * node rejects the log query, it searches the wallet's transactions instead.
 */
export async function activeAllowances({ walletId, owner, signal, onFound }: Search) {
  const found = new Set<string>()
  let isComplete = true

  function searchChain(chain: string) {
    const checked = new Set<string>()
    const limit = concurrencyLimit(MAX_CONCURRENT)
    const request = <Answer>(send: () => Promise<Answer>) =>
      limit(() => (signal.aborted ? Promise.reject(new Error('Search aborted')) : send()))

    async function checkAllowance(approval: ApprovalKey) {
      const key = keyOf(approval)
      if (checked.has(key)) return
      checked.add(key)
      try {
        const allowance = await request(() => readAllowance(approval, owner))
        if (allowance.units === 0n) return
        found.add(key)
        onFound(allowance)
      } catch (error) {
        isComplete &&= error instanceof NoTokenError
      }
    }

    /** Returns false if the node didn't return the transaction. */
    async function searchTransaction(hash: string): Promise<boolean> {
      const approvals = await request(() => approvalsInTransaction(chain, hash, owner)).catch(
        () => null,
      )
      isComplete &&= approvals !== null
      await Promise.all(approvals?.map(checkAllowance) ?? [])
      return approvals !== null
    }

    /** Returns false if the node rejected the log query. */
    async function searchLogs(): Promise<boolean> {
      const logs = await request(() => fetchApprovalLogs(chain, owner)).catch(() => null)
      if (!logs) return false
      // Known tokens don't fake events, so their approvals count even if others sent them, as with
      // permits.
      const { list = [] } = logs.length ? await Tokens.list(chain).catch(() => ({ list: [] })) : {}
      const known = [...(stablecoins[chain] ?? []), ...list]
      const tokens = new Set(known.map(({ address }) => normalAddress(address)))
      const isKnownToken = ({ address }: Log) => tokens.has(normalAddress(address))
      const unverified = logs.filter((log) => !isKnownToken(log)).map((log) => log.transactionHash)
      const hashes = [...new Set(unverified)]
      isComplete &&= hashes.length <= MAX_UNVERIFIED
      await Promise.all([
        ...approvalsIn(chain, logs.filter(isKnownToken), owner).map(checkAllowance),
        ...hashes.slice(0, MAX_UNVERIFIED).map(searchTransaction),
      ])
      return true
    }

    return { searchLogs, searchTransaction }
  }

  const chains = new Map(NETWORKS.map((chain) => [chain, searchChain(chain)]))
  await Promise.all(
    [...chains].map(async ([chain, { searchLogs }]) => {
      if (await searchLogs()) chains.delete(chain)
    }),
  )

  for (const category of OUTGOING) {
    for (let page = 1, hasMore = true; hasMore && chains.size && !signal.aborted; page += 1) {
      const { items, ...response } = await fetchTxPage(walletId, page, category)
      await Promise.all(
        items.map(async ({ chain, hash }) => {
          // Stop asking a node that failed, until the user reloads.
          if ((await chains.get(chain)?.searchTransaction(hash)) === false) chains.delete(chain)
        }),
      )
      hasMore = response.hasMore
    }
  }
  return { found, isComplete }
}

/** Returns the hashes of the wallet's pending transactions, which may change approvals. */
export async function pendingTransactions(walletId: number): Promise<string> {
  const newest = await fetchTxHistory(walletId)
  return newest
    .filter(({ chain, category }) => NETWORKS.includes(chain) && category !== 'in')
    .filter(({ status }) => status === 'pending')
    .map(({ hash }) => hash)
    .join()
}
