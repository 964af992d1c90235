import {
  encodeFunctionData,
  getAddress,
  type Hex,
  hexToBytes,
  keccak256,
  parseAbi,
  serializeTransaction,
  type TransactionSerializable,
} from 'viem'
import { KeyPageError } from '../failures'
import { duplicateError, paymentHistory } from '../payments'
import type { EcdsaSignature } from '../signer'
import { broadcast } from './broadcast'
import { callData, decimalsOf, read } from './evmReads'
import {
  baseUnits,
  checkedAddress,
  ensureAgreedFee,
  ensureReasonableFee,
  insufficientBalance,
  insufficientFeeBalance,
  type Job,
  ownAddress,
  type Payment,
  type SendSigned,
  tokenUnits,
} from './job'
import { evmChainId, feeCoin } from './nativeCoin'
import { rpc } from './node'

export { decimalsOf }

export type EvmCall = {
  /** Absent if the transaction creates a contract. */
  to?: string
  /** In wei. */
  value: bigint
  data?: Hex
  /** Gas limit. Estimated by default. */
  gas?: bigint
}

/** Nonce that a replacement has to reuse, and the fees that it has to exceed, in wei. */
type NonceSlot = { nonce: number; cap: number; tip: number }

const evmAddress = (text: string): Hex =>
  getAddress(checkedAddress('EVM', text).toLowerCase() as Hex)

/** Sends the native coin or a token, and returns the transaction hash. */
export async function pay(job: Job, payment: Payment, chain: string): Promise<string> {
  const to = evmAddress(payment.to)
  if (!payment.tokenAddress) {
    return callEvm(job, chain, { to, value: baseUnits(payment.amount, 18) })
  }
  const token = evmAddress(payment.tokenAddress)
  async function checkedUnits() {
    const [decimals, balance = 0n] = await Promise.all([
      decimalsOf(job.node, token),
      read(job.node, token, 'balanceOf(address)', ownAddress(job.signer, 'EVM')),
    ])
    const units = tokenUnits(payment, decimals)
    if (balance < units) throw insufficientBalance()
    return units
  }
  const checked = runInBackground(checkedUnits())
  const { amount, decimals: displayedDecimals } = payment
  const units =
    displayedDecimals === undefined ? await checked : baseUnits(amount, displayedDecimals)
  const data = callData('transfer(address,uint256)', to, units)
  return sendSigned(job, await signEvm(job, chain, { to: token, value: 0n, data }, checked))
}

/** Prevents an unhandled rejection while nobody awaits the result yet. */
function runInBackground<Result>(work: Promise<Result>): Promise<Result> {
  work.catch(() => {})
  return work
}

/** Builds the call that revokes an approval: it sets a spender's allowance to 0. */
export function revokeCall(token: string, spender: string): EvmCall {
  const data = callData('approve(address,uint256)', evmAddress(spender), 0n)
  return { to: token, value: 0n, data }
}

/** Signs and broadcasts any transaction of the wallet's EVM address. */
export async function callEvm(job: Job, chain: string, call: EvmCall): Promise<string> {
  return sendSigned(job, await signEvm(job, chain, call))
}

export const sendSigned: SendSigned = (job, signed) =>
  broadcast(
    job,
    signed,
    () => rpc(job.node, 'eth_sendRawTransaction', [signed.transaction]),
    async () => Boolean(await rpc(job.node, 'eth_getTransactionByHash', [signed.hash])),
  )

/** Signs a transaction without sending it. Rejects if `check` does. */
export async function signEvm(job: Job, chain: string, call: EvmCall, check?: Promise<unknown>) {
  const { signer, node } = job
  const from = getAddress(ownAddress(signer, 'EVM'))
  const to = call.to === undefined ? undefined : evmAddress(call.to)
  // Send all requests at once, because each round trip counts on a slow connection. Browsers allow
  // six at a time.
  const gasRequest = runInBackground(
    call.gas ? Promise.resolve(call.gas) : gasLimit(node, { ...call, to }, from),
  )
  const slotRequest = runInBackground(findNonceSlot(job, chain, from))
  const priceRequest = runInBackground(gasPrice(node))
  const [nodeChainId, chainId, balance] = await Promise.all([
    rpc<Hex>(node, 'eth_chainId', []).then(Number),
    evmChainId(chain),
    rpc<Hex>(node, 'eth_getBalance', [from, 'latest']).then(BigInt),
    check,
  ])
  if (nodeChainId !== chainId) throw new Error('节点属于另一个网络,没有签名')
  const currentPrice = await priceRequest
  ensureReasonableFee(chain, Number(currentPrice.least) / 1e9)
  if (balance < call.value) throw insufficientBalance()

  const gas = await gasRequest
  const { history, nonce, stuckSlot } = await slotRequest
  const price = stuckSlot ? replacementFee(stuckSlot, currentPrice) : currentPrice
  const draft = (cap: bigint): TransactionSerializable => {
    const common = { chainId, nonce, to, value: call.value, data: call.data, gas }
    return price.tip === undefined
      ? { ...common, type: 'legacy', gasPrice: cap }
      : { ...common, type: 'eip1559', maxFeePerGas: cap, maxPriorityFeePerGas: price.tip }
  }

  // Sending the whole balance leaves only the app's fee estimate, so the fee cap has to fit into
  // it.
  let rest = balance - call.value
  let extra = 0n
  if (rest < price.cap * gas) {
    extra = await dataFee(node, serializeTransaction(draft(price.cap)))
    rest -= extra
  }
  const minFee = price.least * gas
  if (rest < minFee) {
    const needed = Number(((minFee + extra) * 5n) / 4n) / 1e18 // still enough when the user has confirmed
    throw call.value > 0n
      ? insufficientBalance(needed)
      : insufficientFeeBalance(feeCoin(chain), needed)
  }
  const agreed = ensureAgreedFee(job, Number(minFee) / 1e18)
  const maxPrice = BigInt(Math.floor(agreed * 1e18)) / gas
  const preferredPrice = maxPrice < price.cap ? maxPrice : price.cap
  const affordable = rest / gas
  // Leave half of the spare amount for the data fee, which may rise, too.
  const affordableCap =
    affordable < preferredPrice ? (affordable + price.least) / 2n : preferredPrice
  const cap = affordableCap > price.least ? affordableCap : price.least // rounding may have gone below

  const transaction = draft(cap)
  const unsigned = hexToBytes(serializeTransaction(transaction))
  const signature = await signer.ecdsa('EVM', unsigned, 'keccak256')
  const signed = serializeTransaction(transaction, viemSignature(signature))
  const result = { family: 'EVM', hash: keccak256(signed), transaction: signed } as const
  const slot = { nonce, cap: Number(cap), tip: Number(price.tip ?? 0) }
  await history.record({ ...result, slot, takes: [nonce] })
  return result
}

type PaymentHistory = Awaited<ReturnType<typeof paymentHistory<NonceSlot>>>

async function findNonceSlot(job: Job, chain: string, from: Hex) {
  const history = await paymentHistory<NonceSlot>(job, chain, from)
  if (job.again !== 'instead') return { history, nonce: await nextNonce(job, from, history) }
  const stuckSlot = await stuckPayment(job, from, history.all)
  return { history, nonce: stuckSlot.nonce, stuckSlot }
}

const transactionCount = (node: string, from: Hex, block: 'pending' | 'latest') =>
  rpc<Hex>(node, 'eth_getTransactionCount', [from, block]).then(Number)

/**
 * Returns the nonce for the next transaction. If a payment reuses a nonce, only one of the two can
 * be confirmed.
 */
async function nextNonce(job: Job, from: Hex, history: PaymentHistory): Promise<number> {
  let nonce = await transactionCount(job.node, from, 'pending')
  // Nodes update their count late, and some count only confirmed transactions. Skip the nonces of
  // payments that they have.
  const byNonce = history.all.toSorted((first, second) => first.slot.nonce - second.slot.nonce)
  for (const { slot, hash } of byNonce) {
    const isTaken =
      slot.nonce === nonce && (await rpc(job.node, 'eth_getTransactionByHash', [hash]))
    if (isTaken) nonce += 1
  }
  // Check this first: a user who has confirmed a repeated payment is not asked about it again.
  const pending = await history.findPending()
  if (pending && pending.slot.nonce < nonce) throw duplicateError(pending)
  const laterPayment = !job.again && history.all.find(({ slot }) => slot.nonce > nonce)
  if (laterPayment) {
    const { about, at } = laterPayment
    throw new KeyPageError(
      'WAITS_FOR_THIS',
      '之前有一笔转账还没上链,这一笔成功后它也会到账。两笔都要付,请再确认一次。',
      { paid: about && { ...about, at, became: 'waiting' } },
    )
  }
  return nonce
}

/** Returns the first unconfirmed payment for the same order. */
async function stuckPayment(
  { node, order }: Job,
  from: Hex,
  all: PaymentHistory['all'],
): Promise<NonceSlot> {
  const count = await transactionCount(node, from, 'latest')
  const [first] = all
    .filter(({ order: name, slot }) => name === order?.name && slot.nonce >= count)
    .map(({ slot }) => slot)
    .sort((slot, other) => slot.nonce - other.nonce || other.cap - slot.cap)
  if (!first) throw new KeyPageError('HAS_ARRIVED', '原来那一笔已经上链,没有再付')
  return first
}

type GasPrice = { least: bigint; cap: bigint; tip?: bigint }

/**
 * The fee for a nonce replacement, to speed up a stuck payment. Nodes replace a pending transaction only if the
 * new one pays at least 10% more, also for the tip.
 */
function replacementFee({ cap, tip }: NonceSlot, currentPrice: GasPrice): GasPrice {
  const raised = (price: number) => (BigInt(price) * 9n) / 8n + 1n
  const highest = (first: bigint, second: bigint) => (first > second ? first : second)
  const least = highest(currentPrice.least, raised(cap))
  return {
    least,
    cap: highest(currentPrice.cap, least),
    tip: currentPrice.tip === undefined ? undefined : highest(currentPrice.tip, raised(tip)),
  }
}

/**
 * Price of a unit of gas: `least` is accepted now, `cap` also after several blocks with rising
 * fees.
 */
async function gasPrice(node: string): Promise<GasPrice> {
  const readGasPrice = () => rpc<Hex>(node, 'eth_gasPrice', []).then(BigInt)
  const [block, usualTip] = await Promise.all([
    rpc<{ baseFeePerGas?: Hex } | null>(node, 'eth_getBlockByNumber', ['latest', false]),
    rpc<Hex>(node, 'eth_maxPriorityFeePerGas', []).then<bigint, undefined>(BigInt, () => undefined),
  ])
  if (block?.baseFeePerGas === undefined) {
    const price = await readGasPrice()
    return { least: price, cap: price }
  }
  const base = BigInt(block.baseFeePerGas)
  // Not every node supports this method. The tip is then part of its gas price.
  const tip: bigint =
    usualTip ?? (await readGasPrice().then((price) => (price > base ? price - base : 0n)))
  return { least: (base * 9n) / 8n + tip, cap: base * 2n + tip, tip }
}

/**
 * Contracts of rollups that return the price for posting data to Ethereum. Other chains have
 * neither.
 */
const DATA_PRICES = [
  '0x420000000000000000000000000000000000000F',
  '0x5300000000000000000000000000000000000002',
]

async function dataFee(node: string, transaction: Hex): Promise<bigint> {
  const abi = parseAbi(['function getL1Fee(bytes) view returns (uint256)'])
  const data = encodeFunctionData({ abi, args: [transaction] })
  const fees = DATA_PRICES.map((to) =>
    rpc<Hex>(node, 'eth_call', [{ to, data }, 'latest']).then(
      (answer) => BigInt(answer === '0x' ? 0 : answer),
      () => 0n,
    ),
  )
  return (await Promise.all(fees)).reduce((sum, fee) => sum + fee, 0n)
}

async function gasLimit(node: string, call: EvmCall, from: Hex): Promise<bigint> {
  const { to, value, data } = call
  const estimate = BigInt(
    await rpc<Hex>(node, 'eth_estimateGas', [{ from, to, data, value: `0x${value.toString(16)}` }]),
  )
  // A plain transfer costs exactly 21,000. Other calls may need more when they are executed.
  return estimate === 21_000n ? estimate : (estimate * 115n) / 100n
}

export const viemSignature = ({ r, s, recovery }: EcdsaSignature) => ({
  r: `0x${r.toString(16).padStart(64, '0')}` as Hex,
  s: `0x${s.toString(16).padStart(64, '0')}` as Hex,
  yParity: recovery,
  v: BigInt(27 + recovery),
})
