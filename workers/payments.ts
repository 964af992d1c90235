import { normalAddress } from '../src/chains/tokenKeys'
import { DAY, HOUR } from '../src/platform/durations'
import { serialQueue } from '../src/platform/serialQueue'
import { type HasArrived, hasArrivedAt } from './chains/arrived'
import type { Job, PaymentOrder, Signed } from './chains/job'
import { KeyPageError, type PaidBefore } from './failures'
import { keystore } from './host'
import { areConflicting, type PaymentRecord, paymentsItem } from './paymentRecord'
import { callService } from './service'

/** An equal order within this time is a retry, unless the app has shown that the payment succeeded. */
const RETRY_WINDOW_MS = 10 * 60_000
/** After a restart, the user may have missed that a payment of this age got confirmed. */
const RESTART_WINDOW_MS = 3 * HOUR
/**
 * Nodes may have dropped older transactions from their history, and no longer relay pending ones. Bitcoin is
 * an exception: its nodes keep the history, and a pending transaction stays valid forever.
 */
const NODE_HISTORY_MS = 14 * DAY
const STATUS_TIMEOUT_MS = 10_000
/** The newest records of each address are kept without checking whether they are settled. */
const MAX_UNCHECKED = 20

/** By account: payments that this page sent. The store may fail, or another window may overwrite it. */
const sentPayments = new Map<number, Map<string, PaymentRecord>>()
const sentPaymentsOf = (userId: number) => {
  const payments = sentPayments.get(userId) ?? new Map<string, PaymentRecord>()
  sentPayments.set(userId, payments)
  return payments
}

async function readRecords(userId: number): Promise<PaymentRecord[]> {
  const stored = async (): Promise<PaymentRecord[]> => [
    ...JSON.parse((await keystore.get(paymentsItem(userId))) ?? '[]'),
  ]
  const sentPayments = sentPaymentsOf(userId)
  // An unreadable store must not block payments.
  const others = (await stored().catch(() => [])).filter(({ hash }) => !sentPayments.has(hash))
  return [...others, ...sentPayments.values()].sort((payment, other) => payment.at - other.at)
}

const writeQueue = serialQueue()

/** `change` returns the new version of a record, or undefined to delete it. */
const writeRecords = (
  userId: number,
  change: (payment: PaymentRecord) => PaymentRecord | undefined = (payment) => payment,
) =>
  writeQueue(async () => {
    const sentPayments = sentPaymentsOf(userId)
    const records = (await readRecords(userId)).flatMap((payment) => {
      const updated = change(payment)
      if (!updated) sentPayments.delete(payment.hash)
      else if (sentPayments.has(payment.hash)) sentPayments.set(payment.hash, updated)
      return updated ?? []
    })
    await keystore.set(paymentsItem(userId), JSON.stringify(records)).catch(() => {})
  })

export const updateRecord = (
  userId: number,
  hash: string,
  changes: Partial<Pick<PaymentRecord, 'state' | 'told' | 'confirmationSeen'>>,
) =>
  writeRecords(userId, (payment) => {
    if (payment.hash !== hash) return payment
    const updated = { ...payment, ...changes }
    // It never has to be sent again, so the transaction isn't needed any more.
    return updated.told && updated.state === 'sent' ? { ...updated, transaction: '' } : updated
  })

/** Returns a payment that an earlier page was still sending when it closed. */
export async function findUnsent(userId: number, hash: string): Promise<PaymentRecord | undefined> {
  if (sentPaymentsOf(userId).has(hash)) return undefined
  const payment = (await readRecords(userId)).find((record) => record.hash === hash)
  // Transactions without an order were only signed for a site, which sends them itself.
  return payment?.order && payment.state === 'signed' ? payment : undefined
}

async function statusAtService({ chain, hash }: PaymentRecord): Promise<HasArrived> {
  type Status = { status?: string; confirmations?: number }
  const path = `/tx/status?${new URLSearchParams({ chain, hash })}`
  const answer = await callService<Status>(path).catch(() => null)
  if (answer?.status === 'failed') return false
  return answer?.status === 'confirmed' || Number(answer?.confirmations) > 0 || undefined
}

/**
 * Both the node and the service have to confirm it. A single one could hold the payment back until the user
 * pays again, and then release both.
 */
async function hasArrived(node: string, payment: PaymentRecord): Promise<HasArrived> {
  const isBeyondHistory = payment.family !== 'BTC' && Date.now() - payment.at > NODE_HISTORY_MS
  const both = Promise.all([
    statusAtService(payment),
    !isBeyondHistory && hasArrivedAt(node, payment),
  ])
  const timeout = new Promise<[]>((resolve) => setTimeout(resolve, STATUS_TIMEOUT_MS, []))
  const [fromService, fromNode] = await Promise.race([both, timeout])
  return isBeyondHistory || fromService === fromNode ? fromService : undefined
}

/** Whether a transaction with the same nonce or coin is already in a block. */
async function isReplaced(node: string, payment: PaymentRecord, all: PaymentRecord[]) {
  const conflicting = all.filter((other) => areConflicting(other, payment))
  const statuses = await Promise.all(conflicting.map((other) => hasArrived(node, other)))
  return statuses.some((status) => status !== undefined)
}

/** Whether a payment is in a block, or can never be. */
const isSettled = async (node: string, payment: PaymentRecord, all: PaymentRecord[]) =>
  (await hasArrived(node, payment)) !== undefined || isReplaced(node, payment, all)

const isShownAsFailed = ({ state, confirmationSeen }: PaymentRecord) =>
  state === 'refused' && !confirmationSeen

/** Makes the app ask whether the user wants to pay again. */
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
 * Detects a duplicate payment. Returns the earlier one that an order repeats: the caller sends it again and signs nothing new. Fails
 * if the user has to decide. Pending payments are checked later by the code of each chain, which can often
 * reuse their nonce or coin.
 */
export async function findDuplicate(node: string, userId: number, order: PaymentOrder) {
  const { name, about, isOnce, mayRepeat } = order
  const all = await readRecords(userId)
  await ensureNoRefusedOneArrived(userId, order, all)
  for (const payment of all.filter((record) => record.order === name).reverse()) {
    const { hash, state, told, confirmationSeen, at, until = Infinity } = payment
    const isRefused = isShownAsFailed(payment)
    const isConfirmed = isRefused || !mayRepeat ? await hasArrived(node, payment) : undefined
    const isLate = isOnce && Date.now() >= until
    // An earlier attempt with the same nonce may have been confirmed instead.
    const canArrive = async () => !isRefused && !isLate && !(await isReplaced(node, payment, all))
    if (isConfirmed === false || (!isConfirmed && !(await canArrive()))) continue
    if (isOnce) return payment

    const age = Date.now() - at
    const isFromThisPage = sentPaymentsOf(userId).has(hash)
    if (isRefused) {
      if (age < RETRY_WINDOW_MS) return payment
      if (mayRepeat || age > DAY) return undefined
      throw duplicateError(payment, 'refused')
    }
    if (!isConfirmed) {
      const isUnreported = state === 'signed' || (!told && !isFromThisPage)
      return isUnreported && age < RETRY_WINDOW_MS ? payment : undefined
    }
    // Swaps and calls have no recipient. The user sees their result in the balances.
    const isKnown = confirmationSeen || (told && (isFromThisPage || !about))
    if (isKnown || age > RESTART_WINDOW_MS) return undefined
    throw duplicateError(payment, 'arrived')
  }
  return undefined
}

/** Fails if the recipient got an earlier payment that the app had shown as failed. */
async function ensureNoRefusedOneArrived(
  userId: number,
  { name, about, isOnce }: PaymentOrder,
  all: PaymentRecord[],
) {
  if (!about || isOnce) return
  const to = normalAddress(about.to)
  const refused = all.filter(
    (payment) =>
      isShownAsFailed(payment) &&
      payment.order !== name &&
      normalAddress(payment.about?.to) === to &&
      Date.now() - payment.at < DAY,
  )
  const statuses = await Promise.all(refused.map(statusAtService))
  const missed = refused.find((_, index) => statuses[index])
  if (!missed) return
  await updateRecord(userId, missed.hash, { state: 'sent', told: true })
  throw duplicateError(missed, 'refused', 'OTHER_ARRIVED')
}

const isFrom = (chain: string, from: string) => (payment: PaymentRecord) =>
  payment.chain === chain && payment.from === from

/**
 * Called when the app knows the hash. From now on, an equal order is a new payment. Also deletes records of
 * settled payments.
 */
export async function acknowledge(node: string, userId: number, hash: string): Promise<void> {
  await updateRecord(userId, hash, { told: true })
  const all = await readRecords(userId)
  const payment = all.find((record) => record.hash === hash)
  if (!payment) return
  sentPaymentsOf(userId).set(hash, payment) // an earlier page may have signed it
  const settled = new Set<string>()
  for (const older of all.filter(isFrom(payment.chain, payment.from)).slice(0, -MAX_UNCHECKED)) {
    if (await isSettled(node, older, all)) settled.add(older.hash)
  }
  const isObsolete = ({ hash, until = Infinity }: PaymentRecord) =>
    settled.has(hash) || until + DAY < Date.now()
  if (all.some(isObsolete))
    await writeRecords(userId, (record) => (isObsolete(record) ? undefined : record))
}

/** Removes the wallet's ID from an order's name, because several wallets can share an address. */
const withoutWalletId = (order = '') => order.replace(/^\[\d+,/, '[')

/** Signs on chains without nonces or coins to reuse, where an earlier transaction only expires. */
export async function signOnce(
  job: Job,
  chain: string,
  from: string,
  sign: () => Promise<Signed & { until: number }>,
): Promise<Signed> {
  const history = await paymentHistory(job, chain, from)
  const duplicate = await history.findPending()
  if (duplicate) throw duplicateError(duplicate)
  return history.record({ ...(await sign()), slot: undefined, takes: [] })
}

/** Returns the records of an address on this device, and compares them with the job's payment. */
export async function paymentHistory<Slot>(job: Job, chain: string, from: string) {
  const { userId, again, order, node } = job
  const all = (await readRecords(userId)).filter(isFrom(chain, from)) as PaymentRecord<Slot>[]

  /**
   * Returns an equal payment that may still be confirmed. An expired payment to a person counts for another
   * day, because the node or the service could hide that it was confirmed.
   */
  async function findPending() {
    if (!order || order.mayRepeat || again) return undefined
    const pending = all.findLast(
      ({ order: name, at, until }) =>
        withoutWalletId(name) === withoutWalletId(order.name) &&
        (!until || Date.now() <= until || (order.about && Date.now() - at < DAY)),
    )
    return pending && !(await isSettled(node, pending, all)) ? pending : undefined
  }

  return {
    all,
    findPending,
    /**
     * Separates the coin that an equal pending payment spends, and that this one has to spend as well, from
     * the node's other coins. `nameOf` returns another name after a coin was spent.
     */
    async coinsFor(coins: Slot[], nameOf: (coin: Slot) => string) {
      const pending = await findPending()
      if (!pending) return { taken: undefined, others: coins }
      const others = coins.filter((coin) => nameOf(coin) !== nameOf(pending.slot))
      if (others.length === coins.length) throw duplicateError(pending)
      return { taken: pending.slot, others }
    },
    /** Stores the record. Only the returned transaction may leave the page. */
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
      sentPaymentsOf(userId).set(signed.hash, payment)
      await writeRecords(userId)
      return signed
    },
  }
}
