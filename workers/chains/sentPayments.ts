import { keystore } from '../host'
import { callService } from '../service'
import type { Job } from './job'

/**
 * A signed transaction. Until its chain has it, whoever holds it can pass it on at any time: a node
 * could keep a payment to itself, have it made once more, and then pass on both.
 */
type Sent<Slot> = {
  hash: string
  /** Tells one payment from another; absent where the same call may well be meant twice. */
  payment?: string
  /** Of all transactions that take the same, only one can count: a number, or a coin. */
  slot: Slot
}

const MOST = 20

export const UNDER_WAY = '上一笔还在等待上链,请先查看交易记录'

/** By item of the store, for one that fails. */
const known = new Map<string, Sent<unknown>[]>()

/** What an address has sent from this device. */
export async function sentPayments<Slot>({ userId }: Job, chain: string, address: string) {
  const item = `pk:payments:${userId}:${chain}:${address}`
  const stored = async () => JSON.parse((await keystore.get(item)) ?? '[]')
  const all = (known.get(item) ?? (await stored().catch(() => []))) as Sent<Slot>[]

  /** The service's word: the node that a payment goes to could have its reasons. */
  async function stateOf(hash: string): Promise<'done' | 'pending' | 'lost' | 'unknown'> {
    type Status = { status?: string; confirmations?: number }
    const path = `/tx/status?${new URLSearchParams({ chain, hash })}`
    const told = await callService<Status>(path).catch(() => null)
    if (!told) return 'unknown'
    if (told.status === 'confirmed' || Number(told.confirmations) > 0) return 'done'
    return told.status === 'failed' ? 'lost' : 'pending'
  }

  return {
    slots: all.map(({ slot }) => slot),
    /** The same payment, if it may still arrive. */
    async earlier(payment: string) {
      const same = all.findLast((sent) => sent.payment === payment)
      const state = same && (await stateOf(same.hash))
      return same && state !== 'done' ? { slot: same.slot, state } : undefined
    },
    /** To be called before the signed transaction leaves the page. */
    async keep(sent: Sent<Slot>) {
      const kept = [...(known.get(item) ?? all), sent].slice(-MOST)
      known.set(item, kept)
      await keystore.set(item, JSON.stringify(kept)).catch(() => {})
    },
  }
}
