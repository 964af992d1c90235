import { normalAddress } from '../src/chains/tokenKeys'
import { DAY, HOUR } from '../src/platform/durations'
import { serialQueue } from '../src/platform/serialQueue'
import { type HasArrived, hasArrivedAt } from './chains/arrived'
import type { Job, PaymentOrder, Signed } from './chains/job'
import { KeyPageError, type PaidBefore } from './failures'
import { keystore } from './host'
import { areRivals, type PaymentRecord, paymentsItem } from './paymentRecord'
import { callService } from './service'

/** Whoever orders the same so soon, and was told nothing or that it failed, means the same payment. */
const RETRY_WINDOW_MS = 10 * 60_000
/** Whoever orders the same so soon after the app was started anew may have missed that it arrived. */
const RESTART_WINDOW_MS = 3 * HOUR
/**
 * By then nodes may have forgotten a payment, and none passes on what has waited for so long. Bitcoin's forget
 * none that has arrived, and whoever kept one that has not can still pass it on.
 */
const NODE_HISTORY_MS = 14 * DAY
/** Nobody waits longer for a word on an earlier payment. */
const STATUS_TIMEOUT_MS = 10_000
/** So many of an address are kept without asking whether they can still count. */
const MAX_UNCHECKED = 20

/** By account, what this page sent itself: the store may fail, or be written by another window. */
const sentHere = new Map<number, Map<string, PaymentRecord>>()
const sentHereBy = (userId: number) => {
  const payments = sentHere.get(userId) ?? new Map<string, PaymentRecord>()
  sentHere.set(userId, payments)
  return payments
}

async function readRecords(userId: number): Promise<PaymentRecord[]> {
  const stored = async (): Promise<PaymentRecord[]> => [
    ...JSON.parse((await keystore.get(paymentsItem(userId))) ?? '[]'),
  ]
  const ours = sentHereBy(userId)
  // What cannot be read keeps nobody from paying.
  const others = (await stored().catch(() => [])).filter(({ hash }) => !ours.has(hash))
  return [...others, ...ours.values()].sort((one, other) => one.at - other.at)
}

const writeQueue = serialQueue()

/** `change` answers each payment as it is from now on, or nothing to forget it. */
const writeRecords = (
  userId: number,
  change: (payment: PaymentRecord) => PaymentRecord | undefined = (same) => same,
) =>
  writeQueue(async () => {
    const ours = sentHereBy(userId)
    const kept = (await readRecords(userId)).flatMap((payment) => {
      const now = change(payment)
      if (!now) ours.delete(payment.hash)
      else if (ours.has(payment.hash)) ours.set(payment.hash, now)
      return now ?? []
    })
    await keystore.set(paymentsItem(userId), JSON.stringify(kept)).catch(() => {})
  })

/** Puts down what has become known of a payment. */
export const updateRecord = (
  userId: number,
  hash: string,
  news: Partial<Pick<PaymentRecord, 'state' | 'told' | 'confirmationSeen'>>,
) =>
  writeRecords(userId, (payment) => {
    if (payment.hash !== hash) return payment
    const known = { ...payment, ...news }
    // Nobody has to send it any more.
    return known.told && known.state === 'sent' ? { ...known, transaction: '' } : known
  })

/** What an earlier page was still sending when it ended, if no node is known to have it. */
export async function findUnsent(userId: number, hash: string): Promise<PaymentRecord | undefined> {
  if (sentHereBy(userId).has(hash)) return undefined
  const payment = (await readRecords(userId)).find((one) => one.hash === hash)
  // What was only signed for a page has no order: sending it is up to that page.
  return payment?.order && payment.state === 'signed' ? payment : undefined
}

async function statusAtService({ chain, hash }: PaymentRecord): Promise<HasArrived> {
  type Status = { status?: string; confirmations?: number }
  const path = `/tx/status?${new URLSearchParams({ chain, hash })}`
  const answer = await callService<Status>(path).catch(() => null)
  if (answer?.status === 'failed') return false
  return answer?.status === 'confirmed' || Number(answer?.confirmations) > 0 || undefined
}

/** Node and service both have to say so: one alone could hold a payment back until there are two. */
async function hasArrived(node: string, payment: PaymentRecord): Promise<HasArrived> {
  const isForgotten = payment.family !== 'BTC' && Date.now() - payment.at > NODE_HISTORY_MS
  const words = Promise.all([statusAtService(payment), !isForgotten && hasArrivedAt(node, payment)])
  const silence = new Promise<[]>((resolve) => setTimeout(resolve, STATUS_TIMEOUT_MS, []))
  const [ofService, ofNode] = await Promise.race([words, silence])
  return isForgotten || ofService === ofNode ? ofService : undefined
}

/** Whether another took what a payment takes: that one has arrived, or failed on its chain. */
async function isReplaced(node: string, payment: PaymentRecord, all: PaymentRecord[]) {
  const rivals = all.filter((one) => areRivals(one, payment))
  const words = await Promise.all(rivals.map((one) => hasArrived(node, one)))
  return words.some((word) => word !== undefined)
}

/** Whether a payment has arrived, or cannot any more. */
const isSettled = async (node: string, payment: PaymentRecord, all: PaymentRecord[]) =>
  (await hasArrived(node, payment)) !== undefined || isReplaced(node, payment, all)

const isShownAsFailed = ({ state, confirmationSeen }: PaymentRecord) =>
  state === 'refused' && !confirmationSeen

/** For its user to say whether they want another one. */
export const duplicateError = (
  { about, at }: PaymentRecord,
  became: PaidBefore['became'] = 'unknown',
  code: 'PAID_BEFORE' | 'OTHER_ARRIVED' = 'PAID_BEFORE',
) =>
  new KeyPageError(
    code,
    '同样的付款之前已经签名,可能还会到账,即使记录里显示失败。继续的话,两笔都可能付出去。请先查看交易记录。',
    { paid: { ...about, at, became } },
  )

/**
 * Whether the same was paid before. Answers the payment that an order means: that one is sent again, and
 * nothing new is signed. Fails where only the user can tell. What may still arrive is up to its chain, where
 * the new payment can often take its place.
 */
export async function findDuplicate(node: string, userId: number, order: PaymentOrder) {
  const { name, about, isOnce, mayRepeat } = order
  const all = await readRecords(userId)
  await ensureNoRefusedOneArrived(userId, order, all)
  for (const payment of all.filter((one) => one.order === name).reverse()) {
    const { hash, state, told, confirmationSeen, at, until = Infinity } = payment
    const isRefused = isShownAsFailed(payment)
    const isThere = isRefused || !mayRepeat ? await hasArrived(node, payment) : undefined
    const isLate = isOnce && Date.now() >= until
    // The one before may have arrived after all, and taken the place of this one.
    const mayCome = async () => !isRefused && !isLate && !(await isReplaced(node, payment, all))
    if (isThere === false || (!isThere && !(await mayCome()))) continue
    if (isOnce) return payment

    const age = Date.now() - at
    const isOurs = sentHereBy(userId).has(hash)
    if (isRefused) {
      if (age < RETRY_WINDOW_MS) return payment
      if (mayRepeat || age > DAY) return undefined
      throw duplicateError(payment, 'refused')
    }
    if (!isThere) {
      const isUnheard = state === 'signed' || (!told && !isOurs)
      return isUnheard && age < RETRY_WINDOW_MS ? payment : undefined
    }
    // What is ordered beside payments, such as a swap, shows by what it brought.
    const isKnown = confirmationSeen || (told && (isOurs || !about))
    if (isKnown || age > RESTART_WINDOW_MS) return undefined
    throw duplicateError(payment, 'arrived')
  }
  return undefined
}

/** Nobody who was paid although the app had said that it failed gets another amount without a word. */
async function ensureNoRefusedOneArrived(
  userId: number,
  { name, about, isOnce }: PaymentOrder,
  all: PaymentRecord[],
) {
  if (!about || isOnce) return
  const to = normalAddress(about.to)
  const refused = all.filter(
    (one) =>
      isShownAsFailed(one) &&
      one.order !== name &&
      normalAddress(one.about?.to) === to &&
      Date.now() - one.at < DAY,
  )
  const areThere = await Promise.all(refused.map(statusAtService))
  const missed = refused.find((_, place) => areThere[place])
  if (!missed) return
  await updateRecord(userId, missed.hash, { state: 'sent', told: true })
  throw duplicateError(missed, 'refused', 'OTHER_ARRIVED')
}

const isFrom = (chain: string, from: string) => (payment: PaymentRecord) =>
  payment.chain === chain && payment.from === from

/** The app knows: from now on the same order means another payment. What cannot count is forgotten. */
export async function acknowledge(node: string, userId: number, hash: string): Promise<void> {
  await updateRecord(userId, hash, { told: true })
  const all = await readRecords(userId)
  const payment = all.find((one) => one.hash === hash)
  if (!payment) return
  sentHereBy(userId).set(hash, payment) // an earlier page may have signed it
  const over = new Set<string>()
  for (const old of all.filter(isFrom(payment.chain, payment.from)).slice(0, -MAX_UNCHECKED)) {
    if (await isSettled(node, old, all)) over.add(old.hash)
  }
  const isOver = ({ hash, until = Infinity }: PaymentRecord) =>
    over.has(hash) || until + DAY < Date.now()
  if (all.some(isOver)) await writeRecords(userId, (one) => (isOver(one) ? undefined : one))
}

/** What is ordered, whichever wallet orders it: several can have one address. */
const withoutWalletId = (order = '') => order.replace(/^\[\d+,/, '[')

/** Signs where nothing but its age keeps a transaction from counting beside another for the same order. */
export async function signOnce(
  job: Job,
  chain: string,
  from: string,
  sign: () => Promise<Signed & { until: number }>,
): Promise<Signed> {
  const sent = await paymentHistory(job, chain, from)
  const earlier = await sent.earlier()
  if (earlier) throw duplicateError(earlier)
  return sent.record({ ...(await sign()), slot: undefined, takes: [] })
}

/** What an address has signed on this device, and what that means for the job's payment. */
export async function paymentHistory<Slot>(job: Job, chain: string, from: string) {
  const { userId, again, order, node } = job
  const all = (await readRecords(userId)).filter(isFrom(chain, from)) as PaymentRecord<Slot>[]

  /**
   * The same payment, if it may still arrive. Of one to somebody nobody but the recipient knows for a day
   * whether it did: node or service could deny it.
   */
  async function earlier() {
    if (!order || order.mayRepeat || again) return undefined
    const same = all.findLast(
      ({ order: name, at, until }) =>
        withoutWalletId(name) === withoutWalletId(order.name) &&
        (!until || Date.now() <= until || (order.about && Date.now() - at < DAY)),
    )
    return same && !(await isSettled(node, same, all)) ? same : undefined
  }

  return {
    all,
    earlier,
    /**
     * Tells the coin that the same payment took before, and has to take again, from the others that a
     * node shows. `nameOf` changes when a coin is spent.
     */
    async coinsFor(coins: Slot[], nameOf: (coin: Slot) => string) {
      const same = await earlier()
      if (!same) return { taken: undefined, others: coins }
      const others = coins.filter((coin) => nameOf(coin) !== nameOf(same.slot))
      if (others.length === coins.length) throw duplicateError(same)
      return { taken: same.slot, others }
    },
    /** Writes the record. Only what this answers may leave the page. */
    async record({
      takes,
      ...signed
    }: Signed & Pick<PaymentRecord<Slot>, 'slot' | 'takes' | 'until'>): Promise<Signed> {
      const payment: PaymentRecord = {
        ...signed,
        takes: takes.slice(0, MAX_UNCHECKED),
        chain,
        from,
        order: order?.name,
        about: order?.about,
        at: Date.now(),
        state: 'signed',
      }
      sentHereBy(userId).set(signed.hash, payment)
      await writeRecords(userId)
      return signed
    },
  }
}
