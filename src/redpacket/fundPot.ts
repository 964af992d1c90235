import { useSession } from '../account/session'
import { cacheKey } from '../account/sessionCache'
import type { RedpacketPayInstruction } from '../api/redpacket'
import { sessionGuard } from '../api/sessionGuard'
import { isGenuine } from '../chains/isGenuine'
import { normalAddress } from '../chains/tokenKeys'
import { dropCache, readCache, writeCache } from '../platform/cache'
import { confirmDuplicate } from '../wallet/fees/agreedFee'
import { paidText } from '../wallet/records/duplicateWarning'
import { localPayments } from '../wallet/records/localPayments'
import { formatUnitsStr } from './packets/amounts'
import { RpSignError, type Signer, sendToVault } from './packets/signing'

/** The amount that the user has confirmed, in base units. */
export type Price = Omit<RedpacketPayInstruction, 'to'>

type New<Pot> = {
  pot: Pot
  /**
   * The payment that the service requests. Everything except the recipient has to match the confirmed price.
   */
  pay: RedpacketPayInstruction
  /** Identifies the payment, so that an equal payment for another red packet isn't a duplicate. */
  order: string
}

type Order<Pot> = {
  /** Only the last unfinished red packet of each kind is remembered. */
  kind: 'packet' | 'campaign'
  request: object
  price: Price
  create: () => Promise<New<Pot>>
  /** Asks the service for the state of an earlier red packet. */
  fetchState: (pot: Pot) => Promise<'unpaid' | 'paid' | 'gone'>
  /**
   * Set if others can see the red packet only after the sender shares its link. Until then, the same order
   * means the same red packet.
   */
  needsSharing: boolean
  /** Called right before the payment is sent. */
  onSending?: (pot: Pot, txHash: string) => void
}

type Paid<Pot> = {
  pot: Pot
  /** Null if the service knows the payment, but this phone doesn't. */
  txHash: string | null
  /** Call it when the user has seen the result. Afterwards the same order creates a new red packet. */
  markSeen: () => Promise<void>
}

type StartedPot<Pot> = New<Pot> & {
  request: string
  /** In milliseconds. */
  at: number
}

const SENT_BEFORE = '你在 {time} 已经在这里发过同样的 {amount} 红包。继续的话,会再发一个。'
const NOT_OPENED = '你在 {time} 为同样的红包付过 {amount},但红包没有生效。继续的话,会再付一次。'

/** After this time the same order creates a new red packet. */
const REUSE_MS = 30 * 60_000

const running = new Map<string, Promise<Paid<unknown>>>()

/**
 * Creates a red packet and pays for it from the wallet. If the user leaves, restarts the app or loses a
 * response, the same order continues with the same red packet and pays only once.
 */
export function fundPot<Pot>(signer: Signer, order: Order<Pot>): Promise<Paid<Pot>> {
  const request = JSON.stringify([signer.user.id, order.request])
  const pending = running.get(request) as Promise<Paid<Pot>> | undefined
  if (pending) return pending
  const payment = createAndPay(signer, order, request).finally(() => running.delete(request))
  running.set(request, payment)
  return payment
}

async function createAndPay<Pot>(
  signer: Signer,
  { kind, price, create, fetchState, needsSharing, onSending }: Order<Pot>,
  request: string,
): Promise<Paid<Pot>> {
  const isSameSession = sessionGuard()
  const key = cacheKey.potBegun(signer.user.id) + kind
  const markSeen = () => dropCache(key)
  async function findStarted() {
    const started = await readCache<StartedPot<Pot>>(key)
    return started?.request === request && Date.now() - started.at < REUSE_MS ? started : null
  }

  const { wallet } = signer
  if ((await useSession.getState().ensureShareChecked(wallet.id)) === false) {
    throw new Error('本设备未持有该钱包的密钥分片,无法转账,请先恢复钱包。')
  }

  const previous = await findStarted()
  async function createPot(order?: string): Promise<StartedPot<Pot>> {
    const created = { request, at: Date.now(), ...(await create()) }
    const latest = await findStarted() // another window may have started the same order
    return latest && latest.at !== previous?.at
      ? latest
      : { ...created, order: order ?? created.order }
  }

  async function resume(previous: StartedPot<Pot>): Promise<StartedPot<Pot> | Paid<Pot>> {
    const { pot, order, at } = previous
    const payments = (await localPayments(signer.user.id)).filter(
      (payment) => payment.order === order,
    )
    const payment = payments.findLast(({ state }) => state !== 'refused')
    const state = await fetchState(pot)
    if (state === 'unpaid') {
      // The key page sends a transaction again if no node knows it.
      return payment?.state === 'sent' ? { pot, txHash: payment.hash, markSeen } : previous
    }
    if (state === 'paid' && needsSharing) return { pot, txHash: payment?.hash ?? null, markSeen }
    // A payment for a rejected red packet may still arrive, so the next attempt counts as a repetition that
    // the user has to confirm.
    if (state === 'gone' && !payment) return createPot(order)
    const { symbol, amount, decimals } = price
    const paid = { at: payment?.at ?? at, symbol, amount: formatUnitsStr(amount, decimals) }
    await confirmDuplicate(paidText(state === 'paid' ? SENT_BEFORE : NOT_OPENED, paid))
    return createPot()
  }

  const started = previous ? await resume(previous) : await createPot()
  if ('markSeen' in started) return started
  if (!isSameSession()) throw new RpSignError('signedOut')
  ensurePrice(price, started.pay)
  await writeCache(key, started) // The service and the chain still know the payment if this fails.
  // Sends the signed transaction again instead of creating a new one.
  const pay = { ...price, to: started.pay.to }
  const { txHash } = await sendToVault(signer, pay, started.order, (txHash) =>
    onSending?.(started.pot, txHash),
  )
  return { pot: started.pot, txHash, markSeen }
}

/** Throws if the service requests anything that the user hasn't confirmed. */
function ensurePrice(price: Price, pay: Price) {
  const isAgreed =
    pay.chain === price.chain &&
    normalAddress(pay.token) === normalAddress(price.token) &&
    pay.decimals === price.decimals &&
    pay.amount === price.amount
  if (!isAgreed || !isGenuine(price)) throw new Error('代币信息前后不一致,没有签名')
}
