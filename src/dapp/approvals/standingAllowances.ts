import { chainsThatCan } from '../../chains/chainTable'
import { evmRpcCall } from '../../wallet/evmRpc'
import { fetchTxPage } from '../../wallet/records/txPages'
import { type Allowance, NoTokenError, type Place, readAllowance } from './allowance'

/** Chains on which allowances can be looked up. */
export const NETWORKS: readonly string[] = chainsThatCan('approvals')

export const keyOf = ({ chain, token, spender, piece = '' }: Place) =>
  `${chain} ${token} ${spender} ${piece}`.toLowerCase()

/** Approval of a token or a piece, and of a whole collection. */
const APPROVAL = '0x8c5be1e5ebec7d5bd14f71427d1e84f3dd0314c0f7b2291e5b200ac8c7c3b925'
const APPROVAL_FOR_ALL = '0x17307eab39ab6107e8899845ad3d59bd9653f200f220920489ca2b5937696c31'

type Receipt = { from: string; logs: { address: string; topics: string[] }[] }

/** What a transaction of the owner's let others take, however deep in it that was. */
export function rightsIn(chain: string, { from, logs }: Receipt, owner: string): Place[] {
  // Anybody can have a contract of their own claim things about the owner.
  if (BigInt(from) !== BigInt(owner)) return []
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

async function rightsOf(chain: string, hash: string, owner: string): Promise<Place[]> {
  const key = `${chain} ${hash} ${owner}`
  const known = read.get(key)
  if (known) return known
  const receipt = await evmRpcCall<Receipt | null>(chain, 'eth_getTransactionReceipt', [hash])
  if (!receipt) return [] // it is on its way
  const rights = rightsIn(chain, receipt, owner)
  read.set(key, rights)
  return rights
}

/** Of what the wallet sent. Strangers can hardly add to these, and push an approval out of sight. */
const OWN = ['contract', 'swap', 'out', 'bridge']

/**
 * What the wallet's transactions still allow, all of them. The history says which there were, the
 * chain says what is left.
 */
export async function standingAllowances(
  walletId: number,
  owner: string,
): Promise<{ allowances: Allowance[]; isComplete: boolean; isChanging: boolean }> {
  const places = new Map<string, Place>()
  let isComplete = true
  let isChanging = false

  async function look(category: string, page = 1): Promise<void> {
    const { items, hasMore } = await fetchTxPage(walletId, page, category)
    const sent = items.filter(({ chain }) => NETWORKS.includes(chain))
    isChanging ||= sent.some(({ status }) => status === 'pending')
    const found = await Promise.allSettled(
      sent.map(({ chain, hash }) => rightsOf(chain, hash, owner)),
    )
    isComplete &&= found.every(({ status }) => status === 'fulfilled')
    for (const answer of found) {
      for (const place of answer.status === 'fulfilled' ? answer.value : []) {
        places.set(keyOf(place), place)
      }
    }
    if (hasMore) await look(category, page + 1)
  }
  for (const category of OWN) await look(category)

  const answers = await Promise.all(
    [...places.values()].map((place) =>
      readAllowance(place, owner).catch((error) => {
        isComplete &&= error instanceof NoTokenError
        return null
      }),
    ),
  )
  const allowances = answers.filter((answer) => answer !== null).filter(({ units }) => units > 0n)
  return { allowances, isComplete, isChanging }
}
