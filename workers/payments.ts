import { normalAddress } from '../src/chains/tokenKeys'
import { inTurn } from '../src/platform/inTurn'
import type { Job, Signed } from './chains/job'
import { KeyPageError } from './failures'
import { keystore } from './host'
import { paymentsItem } from './keyCommands'
import { callService } from './service'

/** What the history shows of a payment while this device alone knows of it. */
export type About = {
  walletId?: number
  symbol: string
  amount: string
  to: string
  tokenAddress?: string
}

/** What its owner wants: the same order once more is the same payment, unless that one has arrived. */
export type Order = {
  name: string
  about?: About
  /** A page may well mean the same twice, so nobody is asked about it. */
  mayRepeat?: true
  /** It names what is paid for, such as a red packet: nobody ever means to pay for that again. */
  isOnce?: boolean
}

/**
 * A transaction that this device has signed. Until its chain has it, whoever holds it can pass it on at
 * any time: a node could keep a payment to itself, have it made once more, and then pass on both.
 */
export type Payment<Slot = unknown> = Signed & {
  /** Who pays: an address, and where. */
  chain: string
  from: string
  order?: string
  about?: About
  /** Milliseconds. */
  at: number
  /** Whether a node has it: "signed" as long as none has said. */
  state: 'signed' | 'sent' | 'refused'
  /** The app has heard of it. */
  told?: true
  /** What another transaction for the same order has to take too: a number, or a coin. */
  slot: Slot
  /** Names of all that it takes. Of the transactions that share one, a single one can count. */
  takes: (string | number)[]
  /** When its chain stops taking it, in milliseconds; absent where that never happens. */
  until?: number
}

/** Whoever orders the same later than this means another payment. */
const MEANT_MS = 10 * 60_000
const DAY_MS = 86_400_000
/** Whoever pays somebody the same again so soon may have heard that nothing came… */
const SOON_MS = DAY_MS / 2
/** … and so soon where their own history says that it did. Later they mean another one. */
const LATELY_MS = DAY_MS / 8
/** So many of an address are kept without asking whether they can still count. */
const MOST = 20

/** By account, what this page sent itself: the store may fail, or be written by another window. */
const own = new Map<number, Map<string, Payment>>()
const ownOf = (userId: number) => {
  const payments = own.get(userId) ?? new Map<string, Payment>()
  own.set(userId, payments)
  return payments
}

async function read(userId: number): Promise<Payment[]> {
  const stored = async (): Promise<Payment[]> => [
    ...JSON.parse((await keystore.get(paymentsItem(userId))) ?? '[]'),
  ]
  const ours = ownOf(userId)
  // What cannot be read keeps nobody from paying.
  const others = (await stored().catch(() => [])).filter(({ hash }) => !ours.has(hash))
  return [...others, ...ours.values()].sort((one, other) => one.at - other.at)
}

const writing = inTurn()

const write = (userId: number, change: (all: Payment[]) => Payment[]) =>
  writing(async () => {
    const before = await read(userId)
    const kept = change(before)
    const ours = ownOf(userId)
    for (const { hash } of before) {
      const payment = kept.find((one) => one.hash === hash)
      if (!payment) ours.delete(hash)
      else if (ours.has(hash)) ours.set(hash, payment)
    }
    await keystore.set(paymentsItem(userId), JSON.stringify(kept)).catch(() => {})
  })

/** Puts down what has become known of a payment. */
export const noteOf = (
  userId: number,
  hash: string,
  news: Partial<Pick<Payment, 'state' | 'told'>>,
) =>
  write(userId, (all) =>
    all.map((payment) => {
      if (payment.hash !== hash) return payment
      const known = { ...payment, ...news }
      // Nobody has to send it any more.
      return known.told && known.state === 'sent' ? { ...known, transaction: '' } : known
    }),
  )

/**
 * What was signed for an order and may not have gone out, or went out without anybody hearing of it: an
 * earlier page may have ended first. It is sent once more, and nothing new is signed. Once it has arrived,
 * another one may be meant: then this fails, for its user to decide. Approvals, vouchers and what pages
 * ask for simply count as made.
 */
export async function unheard(userId: number, order: Order): Promise<Signed | undefined> {
  const ours = ownOf(userId)
  const payment = (await read(userId)).findLast(
    ({ hash, order: name, at, state, told }) =>
      name === order.name &&
      Date.now() - at < MEANT_MS &&
      (state === 'signed' || (state === 'sent' && !told && !ours.has(hash))),
  )
  if (!payment) return undefined
  if (!order.isOnce && !order.mayRepeat && (await isDone(payment))) {
    await noteOf(userId, payment.hash, { state: 'sent', told: true })
    throw new KeyPageError(
      'PAID_BEFORE',
      '同样的付款不久前已经成功,只是应用当时没来得及显示。继续的话,会再付一次。',
    )
  }
  ours.set(payment.hash, payment)
  return payment
}

/** What an earlier page was still sending when it ended, if no node is known to have it. */
export async function unsent(userId: number, hash: string): Promise<Payment | undefined> {
  if (ownOf(userId).has(hash)) return undefined
  const payment = (await read(userId)).find((one) => one.hash === hash)
  // What was only signed for a page has no order: sending it is up to that page.
  return payment?.order && payment.state === 'signed' ? payment : undefined
}

/** The service's word: the node that a payment goes to could have its reasons. */
async function isDone({ chain, hash }: Payment): Promise<boolean> {
  type Status = { status?: string; confirmations?: number }
  const path = `/tx/status?${new URLSearchParams({ chain, hash })}`
  const answer = await callService<Status>(path).catch(() => null) // then it may still count
  return answer?.status === 'confirmed' || Number(answer?.confirmations) > 0
}

/** What has arrived although a node had refused it, of the payments that are meant. */
async function arrivedOf(userId: number, isMeant: (payment: Payment) => boolean) {
  const refused = (await read(userId)).filter(
    (payment) => payment.state === 'refused' && !payment.told && isMeant(payment),
  )
  const areThere = await Promise.all(refused.map(isDone))
  const payment = refused.find((_, place) => areThere[place])
  if (payment) await noteOf(userId, payment.hash, { state: 'sent' })
  return payment?.hash
}

/** Whoever was told that it failed, and orders the same again, means the payment that has arrived. */
export const arrivedAfterAll = (userId: number, { name, isOnce }: Order) =>
  arrivedOf(userId, ({ order, at }) => order === name && (isOnce || Date.now() - at < MEANT_MS))

/** What is ordered, whichever wallet orders it: several can have one address. */
const meantBy = (order = '') => order.replace(/^\[\d+,/, '[')

const areDone = async (payments: Payment[]) =>
  (await Promise.all(payments.map(isDone))).includes(true)

/** Of those and this payment a single one can count. */
const rivalsOf = (payment: Payment, all: Payment[]) =>
  all.filter((one) => one !== payment && one.takes.some((name) => payment.takes.includes(name)))

/** Whether a payment has arrived, or cannot any more because another took what it takes. */
const isSettled = (payment: Payment, all: Payment[]) =>
  areDone([payment, ...rivalsOf(payment, all)])

export const paidBefore = () =>
  new KeyPageError(
    'PAID_BEFORE',
    '同样的付款之前已经签名,可能还会到账,即使记录里显示失败。继续的话,两笔都可能付出去。请先查看交易记录。',
  )

/**
 * Fails where somebody was paid although the app had said that it failed; and where they were paid the same
 * a short time ago and the service says that this has arrived, or never can. Where it runs the node, too, it
 * could hold that payment back until there are two. One that is still on its way is up to its chain.
 */
export async function ensureNotPaidLately(userId: number, { name, about }: Order): Promise<void> {
  if (!about) return
  const to = normalAddress(about.to)
  const arrived = await arrivedOf(
    userId,
    ({ order, about: other, at }) =>
      order !== name && normalAddress(other?.to) === to && Date.now() - at < SOON_MS,
  )
  if (arrived) {
    await toldOf(userId, arrived)
    throw new KeyPageError(
      'PAID_BEFORE',
      '之前显示失败的一笔付款其实已经付到了这个地址。继续的话,两笔都会付出去。',
    )
  }
  const all = await read(userId)
  const same = all.findLast(({ order, at, state, told }) => {
    const age = Date.now() - at
    // Until then, whoever has not heard of it means that very payment.
    return order === name && age < LATELY_MS && ((state === 'sent' && told) || age > MEANT_MS)
  })
  if (!same) return
  const ofPayer = all.filter(isOf(same.chain, same.from))
  if (!(await (same.state === 'refused' ? isDone(same) : isSettled(same, ofPayer)))) return
  throw new KeyPageError(
    'PAID_BEFORE',
    '不久前已经向这个地址付过同样的金额。如果对方说没收到,请先等等:钱可能稍后才到。继续的话,两笔都会付出去。',
  )
}

/** The hash of what paid for something already, or still may. */
export async function paidFor(userId: number, order: string): Promise<string | undefined> {
  const all = await read(userId)
  const payment = all.findLast((one) => one.order === order && one.state !== 'refused')
  if (!payment) return undefined
  const { chain, from, hash, until = Infinity } = payment
  if (await areDone(rivalsOf(payment, all.filter(isOf(chain, from))))) return undefined
  return Date.now() <= until || (await isDone(payment)) ? hash : undefined
}

const isOf = (chain: string, from: string) => (payment: Payment) =>
  payment.chain === chain && payment.from === from

/** The app knows: from now on the same order means another payment. What cannot count is forgotten. */
export async function toldOf(userId: number, hash: string): Promise<void> {
  await noteOf(userId, hash, { told: true })
  const all = await read(userId)
  const payment = all.find((one) => one.hash === hash)
  if (!payment) return
  const ofPayer = all.filter(isOf(payment.chain, payment.from))
  const over = new Set<string>()
  for (const old of ofPayer.slice(0, -MOST)) {
    if (await isSettled(old, ofPayer)) over.add(old.hash)
  }
  const isOver = ({ hash, until = Infinity }: Payment) =>
    over.has(hash) || until + DAY_MS < Date.now()
  if (all.some(isOver)) await write(userId, (kept) => kept.filter((one) => !isOver(one)))
}

/** What an address has signed on this device, and what that means for the job's payment. */
export async function paymentsOf<Slot>(job: Job, chain: string, from: string) {
  const { userId, again, order } = job
  const all = (await read(userId)).filter(isOf(chain, from)) as Payment<Slot>[]

  /**
   * The same payment, if it may still arrive. `isOver` may know better than the clock. Of one to somebody
   * nobody but the recipient knows for hours whether it did: the node and the service could both deny it.
   */
  async function earlier(isOver = (_: Slot) => true) {
    if (!order || order.mayRepeat || again) return undefined
    const same = all.findLast(
      ({ order: name, at, until, slot }) =>
        meantBy(name) === meantBy(order.name) &&
        (!until ||
          Date.now() <= until ||
          !isOver(slot) ||
          (order.about && Date.now() - at < SOON_MS)),
    )
    return same && !(await isSettled(same, all)) ? same : undefined
  }

  return {
    all,
    earlier,
    /**
     * Tells the coin that the same payment took before, and has to take again, from the others that a
     * node shows. `nameOf` changes when a coin is spent.
     */
    async coinsFor(coins: Slot[], nameOf: (coin: Slot) => string) {
      const taken = (await earlier())?.slot
      if (!taken) return { taken, others: coins }
      const others = coins.filter((coin) => nameOf(coin) !== nameOf(taken))
      if (others.length === coins.length) throw paidBefore()
      return { taken, others }
    },
    /** Writes the record. Only what this answers may leave the page. */
    async keep({
      takes,
      ...signed
    }: Signed & Pick<Payment<Slot>, 'slot' | 'takes' | 'until'>): Promise<Signed> {
      const payment: Payment = {
        ...signed,
        takes: takes.slice(0, MOST),
        chain,
        from,
        order: order?.name,
        about: order?.about,
        at: Date.now(),
        state: 'signed',
      }
      ownOf(userId).set(signed.hash, payment)
      await write(userId, (kept) => kept)
      return signed
    },
  }
}
