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

/** What the user has agreed to pay, in base units. */
export type Price = Omit<RedpacketPayInstruction, 'to'>

type New<Pot> = {
  pot: Pot
  /** Of what the service asks for, only the recipient is news: the rest has to be the price. */
  pay: RedpacketPayInstruction
  /** Names the payment: an equal one for another pot is another payment. */
  order: string
}

type Order<Pot> = {
  /** Of each kind the last one that was begun is remembered. */
  kind: 'packet' | 'campaign'
  request: object
  price: Price
  create: () => Promise<New<Pot>>
  /** What the service says of a pot that was begun earlier. */
  look: (pot: Pot) => Promise<'unpaid' | 'paid' | 'gone'>
  /** Nobody sees the pot before its sender passes it on: until then the same order means this one. */
  isPassedOn: boolean
  /** Hears of the payment right before it leaves. */
  onSending?: (pot: Pot, txHash: string) => void
}

type Paid<Pot> = {
  pot: Pot
  /** Null when the service knows of the payment, but this phone does not. */
  txHash: string | null
  /** To be called when the user sees it: from then on the same order means another pot. */
  seen: () => Promise<void>
}

type Begun<Pot> = New<Pot> & {
  request: string
  /** Milliseconds. */
  at: number
}

const SENT_BEFORE = '你在 {time} 已经在这里发过同样的 {amount} 红包。继续的话,会再发一个。'
const NOT_OPENED = '你在 {time} 为同样的红包付过 {amount},但红包没有生效。继续的话,会再付一次。'

/** By then the service has settled it, and the same order means another pot. */
const SETTLED_MS = 30 * 60_000

const running = new Map<string, Promise<Paid<unknown>>>()

/**
 * Creates a pot and fills it from the wallet. Whoever leaves before the end, loses the answer or has
 * to start the app anew, and then orders the same again, goes on with the same pot and pays once.
 */
export function fundPot<Pot>(signer: Signer, order: Order<Pot>): Promise<Paid<Pot>> {
  const request = JSON.stringify([signer.user.id, order.request])
  const under = running.get(request) as Promise<Paid<Pot>> | undefined
  if (under) return under
  const work = carryOut(signer, order, request).finally(() => running.delete(request))
  running.set(request, work)
  return work
}

async function carryOut<Pot>(
  signer: Signer,
  { kind, price, create, look, isPassedOn, onSending }: Order<Pot>,
  request: string,
): Promise<Paid<Pot>> {
  const isSameSession = sessionGuard()
  const key = cacheKey.potBegun(signer.user.id) + kind
  const seen = () => dropCache(key)
  async function recall() {
    const begun = await readCache<Begun<Pot>>(key)
    return begun?.request === request && Date.now() - begun.at < SETTLED_MS ? begun : null
  }

  const { wallet } = signer
  if ((await useSession.getState().ensureShareChecked(wallet.id)) === false) {
    throw new Error('本设备未持有该钱包的密钥分片,无法转账,请先恢复钱包。')
  }

  const former = await recall()
  async function begin(order?: string): Promise<Begun<Pot>> {
    const made = { request, at: Date.now(), ...(await create()) }
    const latest = await recall() // another window may have begun the same meanwhile
    return latest && latest.at !== former?.at ? latest : { ...made, order: order ?? made.order }
  }

  async function goOn(former: Begun<Pot>): Promise<Begun<Pot> | Paid<Pot>> {
    const { pot, order, at } = former
    const payments = (await localPayments(signer.user.id)).filter((one) => one.order === order)
    const payment = payments.findLast(({ state }) => state !== 'refused')
    const state = await look(pot)
    if (state === 'unpaid') {
      // What no node has yet is sent again by the key page.
      return payment?.state === 'sent' ? { pot, txHash: payment.hash, seen } : former
    }
    if (state === 'paid' && isPassedOn) return { pot, txHash: payment?.hash ?? null, seen }
    // What was refused for a pot that is gone may still arrive: it is the same payment, made once more.
    if (state === 'gone' && !payment) return begin(order)
    const { symbol, amount, decimals } = price
    const paid = { at: payment?.at ?? at, symbol, amount: formatUnitsStr(amount, decimals) }
    await confirmDuplicate(paidText(state === 'paid' ? SENT_BEFORE : NOT_OPENED, paid))
    return begin()
  }

  const begun = former ? await goOn(former) : await begin()
  if ('seen' in begun) return begun
  if (!isSameSession()) throw new RpSignError('signedOut')
  ensurePrice(price, begun.pay)
  await writeCache(key, begun) // a store that fails forgets only what the service and the chain know
  // What was signed for this pot and may never have gone out is sent again, and nothing new.
  const pay = { ...price, to: begun.pay.to }
  const { txHash } = await sendToVault(signer, pay, begun.order, (txHash) =>
    onSending?.(begun.pot, txHash),
  )
  return { pot: begun.pot, txHash, seen }
}

/** Fails unless the service asks for what the user has agreed to. */
function ensurePrice(price: Price, pay: Price) {
  const isAgreed =
    pay.chain === price.chain &&
    normalAddress(pay.token) === normalAddress(price.token) &&
    pay.decimals === price.decimals &&
    pay.amount === price.amount
  if (!isAgreed || !isGenuine(price)) throw new Error('代币信息前后不一致,没有签名')
}
