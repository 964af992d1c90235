import { keystore } from '../host'
import { callService } from '../service'

/** A signed transaction. Until its number is used up, whoever holds it can pass it on at any time. */
type Signed = { number: number; hash: string; payment?: string }

type Ask = {
  userId: number
  chain: string
  address: string
  /** The number after the address's last transaction on the chain, and after the last one under way. */
  settled: number
  next: number
  /** Tells one payment from another; absent where the same call may well be meant twice. */
  payment?: string
}

const MOST = 20

/** By item of the store, for one that fails. */
const known = new Map<string, Signed[]>()
const told = new Set<string>()

/** The node may say so only to have the payment signed once more; the service's word is another's. */
async function isDone(chain: string, { hash }: Signed): Promise<boolean> {
  const query = new URLSearchParams({ chain, hash })
  try {
    const { status, confirmations } = await callService<{
      status?: string
      confirmations?: number
    }>(`/tx/status?${query}`)
    return status === 'confirmed' || Number(confirmations) > 0
  } catch {
    return true
  }
}

/**
 * The number for a new transaction. Of all that have the same number only one can count. A node could
 * keep a payment to itself, have it made once more, and then pass on both: so a payment that is ordered
 * again before it is confirmed keeps its number, and the user is told of one that waits for this one.
 */
export async function numberFor({ userId, chain, address, settled, next, payment }: Ask) {
  const item = `pk:numbers:${userId}:${chain}:${address}`
  const stored = async (): Promise<Signed[]> => JSON.parse((await keystore.get(item)) ?? '[]')
  const all = known.get(item) ?? (await stored().catch(() => []))

  const last = Math.max(...all.map(({ number }) => number))
  const warning = `${item} ${last}`
  if (last > next && !told.has(warning)) {
    told.add(warning)
    throw new Error('之前有一笔转账还没上链,这一笔成功后它也会到账。两笔都要付,请再确认一次。')
  }
  const same = all.findLast((one) => payment && one.payment === payment && one.number < next)
  const isOpen = same && (same.number >= settled || !(await isDone(chain, same)))
  const number = isOpen ? same.number : next

  return {
    number,
    /** To be called before the signed transaction leaves the page. */
    async keep(hash: string) {
      const kept = [...(known.get(item) ?? all), { number, hash, payment }].slice(-MOST)
      known.set(item, kept)
      await keystore.set(item, JSON.stringify(kept)).catch(() => {})
    },
  }
}
