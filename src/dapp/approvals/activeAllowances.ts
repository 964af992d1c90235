import { Tokens } from '../../api/wallet'
import { chainsThatCan } from '../../chains/chainTable'
import { stablecoins } from '../../chains/stablecoins'
import { normalAddress } from '../../chains/tokenKeys'
import { concurrencyLimit } from '../../platform/concurrencyLimit'
import { evmRpcCall } from '../../wallet/evmRpc'
import { padUint } from '../../wallet/padUint'
import { fetchTxHistory, fetchTxPage } from '../../wallet/records/txPages'
import { type Allowance, NoTokenError, type Place, readAllowance } from './allowance'

/** Chains on which allowances can be looked up. */
export const NETWORKS: readonly string[] = chainsThatCan('approvals')

export const keyOf = ({ chain, token, spender, piece = '' }: Place) =>
  `${chain} ${token} ${spender} ${piece}`.toLowerCase()

/** Approval of a token or a piece, and of a whole collection. */
const APPROVAL = '0x8c5be1e5ebec7d5bd14f71427d1e84f3dd0314c0f7b2291e5b200ac8c7c3b925'
const APPROVAL_FOR_ALL = '0x17307eab39ab6107e8899845ad3d59bd9653f200f220920489ca2b5937696c31'

type Log = { address: string; topics: string[] }
type Receipt = { from: string; logs: Log[] }

/** What contracts say that the owner lets others take. */
export function rightsIn(chain: string, logs: readonly Log[], owner: string): Place[] {
  return logs.flatMap(({ address: token, topics: [event, giver = '0x0', taker = '0x0', id] }) => {
    const isAll = event === APPROVAL_FOR_ALL
    const isOwn = (isAll || event === APPROVAL) && BigInt(giver) === BigInt(owner)
    // A piece is taken back by allowing it to nobody.
    if (!isOwn || BigInt(taker) === 0n) return []
    const piece = isAll ? 'all' : id && String(BigInt(id))
    return [{ chain, token, spender: `0x${taker.slice(-40)}`, piece }]
  })
}

/** By chain, hash and owner: what has happened stays. */
const read = new Map<string, Place[]>()

/** What a transaction of the owner's let others take, however deep in it that was. */
async function rightsOf(chain: string, hash: string, owner: string): Promise<Place[]> {
  const key = `${chain} ${hash} ${owner}`
  const known = read.get(key)
  if (known) return known
  const receipt = await evmRpcCall<Receipt | null>(chain, 'eth_getTransactionReceipt', [hash])
  if (!receipt) return [] // it is on its way
  // Anybody can have a contract of their own claim things about the owner.
  const isOwn = BigInt(receipt.from) === BigInt(owner)
  const rights = isOwn ? rightsIn(chain, receipt.logs, owner) : []
  read.set(key, rights)
  return rights
}

/** Each of the owner's approvals on a chain, the newest first. Many public nodes refuse to look so far. */
async function approvalsOn(chain: string, owner: string) {
  const topics = [[APPROVAL, APPROVAL_FOR_ALL], `0x${padUint(owner)}`]
  const wanted = { fromBlock: '0x0', toBlock: 'latest', topics }
  const logs = await evmRpcCall<(Log & { transactionHash: string })[]>(chain, 'eth_getLogs', [
    wanted,
  ])
  return logs.reverse()
}

/** Questions to each chain's node at a time: public ones lock out who asks more. */
const AT_ONCE = 2
/** On each chain. Strangers can have their own contracts claim more than anybody wants to check. */
const MAX_CLAIMS = 300
/** Of what the wallet sent. Strangers can hardly add to these, and push an approval out of sight. */
const OWN = ['contract', 'swap', 'out', 'bridge']

type Look = {
  walletId: number
  owner: string
  /** Nobody waits for the answer any more. */
  signal: AbortSignal
  onFound: (allowance: Allowance) => void
}

/**
 * What the wallet still allows others. The chains say which approvals there were and what is left of
 * them. Where a chain does not say the first, the wallet's history leads there, one transaction after
 * the other.
 */
export async function activeAllowances({ walletId, owner, signal, onFound }: Look) {
  const found = new Set<string>()
  let isComplete = true

  function onChain(chain: string) {
    const looked = new Set<string>()
    const turn = concurrencyLimit(AT_ONCE)
    const ask = <Answer>(question: () => Promise<Answer>) =>
      turn(() => (signal.aborted ? Promise.reject(new Error('Nobody waits')) : question()))

    async function lookAt(place: Place) {
      const key = keyOf(place)
      if (looked.has(key)) return
      looked.add(key)
      try {
        const allowance = await ask(() => readAllowance(place, owner))
        if (allowance.units === 0n) return
        found.add(key)
        onFound(allowance)
      } catch (error) {
        isComplete &&= error instanceof NoTokenError
      }
    }

    /** Answers whether the chain said what the transaction did. */
    async function lookInto(hash: string): Promise<boolean> {
      const rights = await ask(() => rightsOf(chain, hash, owner)).catch(() => null)
      isComplete &&= rights !== null
      await Promise.all(rights?.map(lookAt) ?? [])
      return rights !== null
    }

    /** Answers whether the chain said which approvals there were. */
    async function lookAround(): Promise<boolean> {
      const logs = await ask(() => approvalsOn(chain, owner)).catch(() => null)
      if (!logs) return false
      // Others send what the owner allowed by a signature: of these tokens it is true all the same.
      const { list = [] } = logs.length ? await Tokens.list(chain).catch(() => ({ list: [] })) : {}
      const known = [...(stablecoins[chain] ?? []), ...list]
      const tokens = new Set(known.map(({ address }) => normalAddress(address)))
      const isHonest = ({ address }: Log) => tokens.has(normalAddress(address))
      const claims = logs.filter((log) => !isHonest(log)).map((log) => log.transactionHash)
      const hashes = [...new Set(claims)]
      isComplete &&= hashes.length <= MAX_CLAIMS
      await Promise.all([
        ...rightsIn(chain, logs.filter(isHonest), owner).map(lookAt),
        ...hashes.slice(0, MAX_CLAIMS).map(lookInto),
      ])
      return true
    }

    return { lookAround, lookInto }
  }

  const chains = new Map(NETWORKS.map((chain) => [chain, onChain(chain)]))
  await Promise.all(
    [...chains].map(async ([chain, { lookAround }]) => {
      if (await lookAround()) chains.delete(chain)
    }),
  )

  for (const category of OWN) {
    for (let page = 1, hasMore = true; hasMore && chains.size && !signal.aborted; page += 1) {
      const { items, ...answer } = await fetchTxPage(walletId, page, category)
      await Promise.all(
        items.map(async ({ chain, hash }) => {
          // A node that is gone, or has enough, is left alone until somebody asks again.
          if ((await chains.get(chain)?.lookInto(hash)) === false) chains.delete(chain)
        }),
      )
      hasMore = answer.hasMore
    }
  }
  return { found, isComplete }
}

/** Which of the wallet's transactions the chains have not decided about: they may change what is allowed. */
export async function pendingTransactions(walletId: number): Promise<string> {
  const newest = await fetchTxHistory(walletId)
  return newest
    .filter(({ chain, category }) => NETWORKS.includes(chain) && category !== 'in')
    .filter(({ status }) => status === 'pending')
    .map(({ hash }) => hash)
    .join()
}
