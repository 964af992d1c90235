import { keystore } from '../host'
import { PAID_BEFORE } from '../keyCommands'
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
  /** What another transaction for the same payment has to take too: a number, or a coin. */
  slot: Slot
  /** Names of all that it takes. Of the transactions that share one, a single one can count. */
  takes: (string | number)[]
  /** When its chain stops taking it, in milliseconds; absent where that never happens. */
  until?: number
}

const MOST = 20

/** What this page sent itself, by item of the store: that may fail, or be written by another window. */
const own = new Map<string, Sent<unknown>[]>()

/** What an address has sent from this device. */
export async function sentPayments<Slot>({ userId, again }: Job, chain: string, address: string) {
  const item = `pk:payments:${userId}:${chain}:${address}`
  const stored = async (): Promise<Sent<Slot>[]> => [
    ...JSON.parse((await keystore.get(item)) ?? '[]'),
  ]
  async function read(): Promise<Sent<Slot>[]> {
    const ours = (own.get(item) ?? []) as Sent<Slot>[]
    // One that cannot be read keeps nobody from paying.
    const others = (await stored().catch(() => [])).filter(
      (sent) => !ours.some(({ hash }) => hash === sent.hash),
    )
    return [...others, ...ours]
  }
  const all = await read()

  /** The service's word: the node that a payment goes to could have its reasons. */
  async function isDone({ hash }: Sent<Slot>): Promise<boolean> {
    type Status = { status?: string; confirmations?: number }
    const path = `/tx/status?${new URLSearchParams({ chain, hash })}`
    const answer = await callService<Status>(path).catch(() => null) // then its owner decides
    return answer?.status === 'confirmed' || Number(answer?.confirmations) > 0
  }

  /** The same payment, if it may still arrive. `isOver` may know better than the clock. */
  async function earlier(payment: string | undefined, isOver = (_: Slot) => true) {
    const mayCome = ({ until, slot }: Sent<Slot>) => !until || Date.now() <= until || !isOver(slot)
    const same =
      payment && !again && all.findLast((sent) => sent.payment === payment && mayCome(sent))
    if (!same) return undefined
    const rivals = all.filter(
      (sent) => sent === same || sent.takes.some((name) => same.takes.includes(name)),
    )
    const done = await Promise.all(rivals.map(isDone))
    return done.includes(true) ? undefined : same
  }

  return {
    all,
    earlier,
    /**
     * Tells the coin that the same payment took before, and has to take again, from the others that a
     * node shows. `nameOf` changes when a coin is spent.
     */
    async coinsFor(payment: string | undefined, coins: Slot[], nameOf: (coin: Slot) => string) {
      const taken = (await earlier(payment))?.slot
      if (!taken) return { taken, others: coins }
      const others = coins.filter((coin) => nameOf(coin) !== nameOf(taken))
      if (others.length === coins.length) throw new Error(PAID_BEFORE)
      return { taken, others }
    },
    /** To be called before the signed transaction leaves the page. */
    async keep({ takes, ...sent }: Sent<Slot>) {
      const newest = { ...sent, takes: takes.slice(0, MOST) }
      const kept = [...(await read()), newest].slice(-MOST)
      own.set(item, [...(own.get(item) ?? []), newest].slice(-MOST))
      await keystore.set(item, JSON.stringify(kept)).catch(() => {})
    },
  }
}
