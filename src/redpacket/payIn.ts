import { useSession } from '../account/session'
import type { RedpacketPayInstruction } from '../api/redpacket'
import { rememberTurn } from '../api/sessionTurn'
import { normalAddress } from '../chains/tokenKeys'
import { dropCache, readCache, writeCache } from '../platform/cache'
import { localizeMsg } from '../ui/humanError'
import { fetchTxPage } from '../wallet/records/txRecords'
import { isGenuine } from './isGenuine'
import { formatUnitsStr } from './packets/amounts'
import { RpSignError, type Signer, sendToVault } from './packets/signing'

/** What the user has agreed to pay, in base units. */
export type Price = Omit<RedpacketPayInstruction, 'to'>

type New<Pot> = {
  pot: Pot
  /** Of what the service asks for, only the recipient is news: the rest has to be the price. */
  pay: RedpacketPayInstruction
  /** By the service's clock, in milliseconds: no earlier payment is for this pot. */
  since: number
}

type Order<Pot> = {
  /** Of each kind the last one that was begun is remembered. */
  kind: 'packet' | 'campaign'
  request: object
  price: Price
  create: () => Promise<New<Pot>>
  /** What the service says of a pot that was begun earlier. */
  look: (pot: Pot) => Promise<'unpaid' | 'paid' | 'gone'>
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
  walletId: number
  /** Milliseconds. */
  at: number
  txHash?: string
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
  { kind, price, create, look }: Order<Pot>,
  request: string,
): Promise<Paid<Pot>> {
  const isSameSession = rememberTurn()
  const key = `begun_payment_${kind}`
  const seen = () => dropCache(key)
  // A store that fails forgets only what the service and the chain know too.
  const note = (begun: Begun<Pot>) => writeCache(key, begun)

  const { wallet } = signer
  if ((await useSession.getState().ensureShareChecked(wallet.id)) === false) {
    throw refusal('本设备未持有该钱包的密钥分片,无法转账,请先恢复钱包。')
  }

  let begun = await readCache<Begun<Pot>>(key)
  if (begun?.request !== request || Date.now() - begun.at > SETTLED_MS) begun = null
  if (begun) {
    const txHash = begun.txHash ?? (await findPayment(begun))
    if (txHash) return { pot: begun.pot, txHash, seen }
    const state = await look(begun.pot)
    if (state === 'paid') return { pot: begun.pot, txHash: null, seen }
    if (state === 'gone') begun = null
  }

  begun ??= { request, walletId: wallet.id, at: Date.now(), ...(await create()) }
  if (!isSameSession()) throw new RpSignError('signedOut')
  ensurePrice(price, begun.pay)
  await note({ ...begun, walletId: wallet.id })
  const { txHash } = await sendToVault(signer, { ...price, to: begun.pay.to })
  await note({ ...begun, txHash })
  return { pot: begun.pot, txHash, seen }
}

const refusal = (text: string) =>
  Object.assign(new Error(localizeMsg(text)), { code: 'SIGNING_REFUSED' })

/** Fails unless the service asks for what the user has agreed to. */
function ensurePrice(price: Price, pay: Price) {
  const isAgreed =
    pay.chain === price.chain &&
    normalAddress(pay.token) === normalAddress(price.token) &&
    pay.decimals === price.decimals &&
    pay.amount === price.amount
  if (!isAgreed || !isGenuine(price)) throw refusal('代币信息前后不一致,没有签名')
}

/**
 * The hash of a payment that got lost on the way from the wallet, found on the chain. Fails when the
 * chain cannot be asked: then nobody should pay again.
 */
async function findPayment({ walletId, pay, since }: Begun<unknown>): Promise<string | undefined> {
  const amount = Number(formatUnitsStr(pay.amount, pay.decimals))
  const { items } = await fetchTxPage(walletId, 1)
  return items.find(
    (tx) =>
      tx.chain === pay.chain &&
      tx.direction === 'out' &&
      tx.status !== 'failed' &&
      normalAddress(tx.to) === normalAddress(pay.to) &&
      tx.amount === amount &&
      tx.ts >= since,
  )?.hash
}
