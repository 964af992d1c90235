import { useSession } from '../account/session'
import { cacheKey } from '../account/sessionCache'
import type { RedpacketPayInstruction } from '../api/redpacket'
import { rememberTurn } from '../api/sessionTurn'
import { isGenuine } from '../chains/isGenuine'
import { normalAddress } from '../chains/tokenKeys'
import { dropCache, readCache, writeCache } from '../platform/cache'
import { ensurePaysAgain } from '../wallet/fees/agreedFee'
import { ownPayments } from '../wallet/records/ownPayments'
import { RpSignError, type Signer, sendToVault } from './packets/signing'
import { refusal } from './refusal'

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
  /** Hears of the payment right before it leaves. */
  onSending?: (pot: Pot, txHash: string) => void
}

type Paid<Pot> = {
  pot: Pot
  /** Null when the service knows of the payment, but this phone does not. */
  txHash: string | null
  /** To be called when the user sees it: from then on the same order means another pot. */
  seen: () => Promise<void>
  /** To be called when the service will not have it: whoever orders the same again is asked first. */
  failed: () => Promise<void>
}

/** In place of a payment's hash: it left the wallet, and the service will not have it. */
const REFUSED = 'refused'

type Begun<Pot> = New<Pot> & {
  request: string
  /** Milliseconds. */
  at: number
  /** The hash of what left the wallet for it. */
  txHash?: string | typeof REFUSED
}

/** By then the service has settled it, and the same order means another pot. */
const SETTLED_MS = 30 * 60_000

const running = new Map<string, Promise<Paid<unknown>>>()

/**
 * Creates a pot and fills it from the wallet. Whoever leaves before the end, loses the answer or has
 * to start the app anew, and then orders the same again, goes on with the same pot and pays once.
 */
export function payIn<Pot>(signer: Signer, order: Order<Pot>): Promise<Paid<Pot>> {
  const request = JSON.stringify([signer.user.id, order.request])
  const under = running.get(request) as Promise<Paid<Pot>> | undefined
  if (under) return under
  const work = carryOut(signer, order, request).finally(() => running.delete(request))
  running.set(request, work)
  return work
}

async function carryOut<Pot>(
  signer: Signer,
  { kind, price, create, look, onSending }: Order<Pot>,
  request: string,
): Promise<Paid<Pot>> {
  const isSameSession = rememberTurn()
  const key = cacheKey.potBegun(signer.user.id) + kind
  const seen = () => dropCache(key)
  // A store that fails forgets only what the service and the chain know too.
  const note = (begun: Begun<Pot>) => writeCache(key, begun)
  async function recall() {
    const begun = await readCache<Begun<Pot>>(key)
    return begun?.request === request && Date.now() - begun.at < SETTLED_MS ? begun : null
  }

  const paid = (begun: Begun<Pot>, txHash: string | null): Paid<Pot> => ({
    pot: begun.pot,
    txHash,
    seen,
    failed: () => note({ ...begun, txHash: REFUSED }),
  })

  const { wallet } = signer
  if ((await useSession.getState().ensureShareChecked(wallet.id)) === false) {
    throw refusal('本设备未持有该钱包的密钥分片,无法转账,请先恢复钱包。')
  }

  const former = await recall()
  async function begin(order?: string): Promise<Begun<Pot>> {
    const made = { request, at: Date.now(), ...(await create()) }
    const latest = await recall() // another window may have begun the same meanwhile
    return latest && latest.at !== former?.at ? latest : { ...made, order: order ?? made.order }
  }

  let begun: Begun<Pot>
  if (former) {
    const txHash = former.txHash ?? (await sentFor(signer.user.id, former.order))
    if (txHash && txHash !== REFUSED) return paid(former, txHash)
    const state = await look(former.pot)
    if (state === 'paid') return paid(former, null)
    if (txHash) {
      await ensurePaysAgain(
        '同样的付款之前已经签名,可能还会到账,即使记录里显示失败。继续的话,两笔都可能付出去。请先查看交易记录。',
      )
      begun = await begin()
    } else {
      // What no node took for a pot that is gone may still arrive: it is the same payment, made once more.
      begun = state === 'gone' ? await begin(former.order) : former
    }
  } else {
    begun = await begin()
  }
  if (!isSameSession()) throw new RpSignError('signedOut')
  ensurePrice(price, begun.pay)
  await note(begun)
  // What was signed for this pot and may never have gone out is sent again, and nothing new.
  const pay = { ...price, to: begun.pay.to }
  const { txHash } = await sendToVault(signer, pay, begun.order, (txHash) =>
    onSending?.(begun.pot, txHash),
  )
  await note({ ...begun, txHash })
  return paid(begun, txHash)
}

/** Fails unless the service asks for what the user has agreed to. */
function ensurePrice(price: Price, pay: Price) {
  const isAgreed =
    pay.chain === price.chain &&
    normalAddress(pay.token) === normalAddress(price.token) &&
    pay.decimals === price.decimals &&
    pay.amount === price.amount
  if (!isAgreed || !isGenuine(price)) throw refusal('代币信息前后不一致,没有签名')
}

/** The hash of a payment that left the wallet although the app did not live to hear of it. */
async function sentFor(userId: number, order: string): Promise<string | undefined> {
  const payments = await ownPayments(userId)
  return payments.find((one) => one.order === order && one.state === 'sent')?.hash
}
