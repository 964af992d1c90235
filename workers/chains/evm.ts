import {
  encodeFunctionData,
  erc20Abi,
  getAddress,
  type Hex,
  hexToBytes,
  keccak256,
  serializeTransaction,
  type TransactionSerializable,
} from 'viem'
import { KeyPageError } from '../failures'
import { PAID_BEFORE, TOO_LITTLE, WAITS_FOR_THIS } from '../keyCommands'
import { paymentsOf } from '../payments'
import type { EcdsaSignature, Signer } from '../signer'
import { baseUnits } from './baseUnits'
import { broadcast } from './broadcast'
import {
  ensureAgreedFee,
  ensureUsualFee,
  feeCoinMissing,
  type Job,
  type Payment,
  type SendSigned,
  tokenUnits,
} from './job'
import { evmChainId, feeCoin } from './nativeCoin'
import { rpc } from './node'
import { checkedAddress } from './recipient'

export type Call = {
  /** Absent when the transaction creates a contract. */
  to?: string
  /** In wei. */
  value: bigint
  data?: Hex
  /** Gas limit; estimated when absent. */
  gas?: bigint
}

/** What another transaction for the same order has to take too, and what it has to outbid, in wei. */
type Place = { nonce: number; cap: number; tip: number }

const evmAddress = (text: string): Hex =>
  getAddress(checkedAddress('EVM', text).toLowerCase() as Hex)

const ownAddress = (signer: Signer): Hex => {
  const address = signer.addresses.EVM
  if (!address) throw new Error('该钱包未派生 EVM 地址')
  return getAddress(address)
}

/** Sends the chain's coin or a token; answers the transaction hash. */
export async function sendEvm(job: Job, chain: string, payment: Payment): Promise<string> {
  const to = evmAddress(payment.to)
  if (!payment.tokenAddress) {
    return callEvm(job, chain, { to, value: baseUnits(payment.amount, 18) })
  }
  const token = evmAddress(payment.tokenAddress)
  const read = async (data: Hex) => {
    const result = await rpc<Hex>(job.node, 'eth_call', [{ to: token, data }, 'latest'])
    if (!result || result === '0x') throw new Error('该网络上没有这个代币')
    return BigInt(result)
  }
  const [decimals, balance] = await Promise.all([
    read(encodeFunctionData({ abi: erc20Abi, functionName: 'decimals' })),
    read(
      encodeFunctionData({
        abi: erc20Abi,
        functionName: 'balanceOf',
        args: [ownAddress(job.signer)],
      }),
    ),
  ])
  const units = tokenUnits(payment, Number(decimals))
  if (balance < units) throw new Error(TOO_LITTLE)
  const data = encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args: [to, units] })
  return callEvm(job, chain, { to: token, value: 0n, data })
}

/** Takes back a spender's allowance. */
export function revokeEvm(
  job: Job,
  chain: string,
  token: string,
  spender: string,
): Promise<string> {
  const data = encodeFunctionData({
    abi: erc20Abi,
    functionName: 'approve',
    args: [evmAddress(spender), 0n],
  })
  return callEvm(job, chain, { to: token, value: 0n, data })
}

/** Signs and broadcasts any transaction of the wallet's EVM address. */
export async function callEvm(job: Job, chain: string, call: Call): Promise<string> {
  return sendSigned(job, await signEvm(job, chain, call))
}

export const sendSigned: SendSigned = (job, signed) =>
  broadcast(
    job,
    signed,
    () => rpc(job.node, 'eth_sendRawTransaction', [signed.transaction]),
    async () => Boolean(await rpc(job.node, 'eth_getTransactionByHash', [signed.hash])),
  )

/** The signed transaction, not broadcast. */
export async function signEvm(job: Job, chain: string, call: Call) {
  const { signer, node } = job
  const from = ownAddress(signer)
  const to = call.to === undefined ? undefined : evmAddress(call.to)
  const [count, nodeChainId, chainId, balance, price] = await Promise.all([
    rpc<Hex>(node, 'eth_getTransactionCount', [from, 'pending']).then(Number),
    rpc<Hex>(node, 'eth_chainId', []).then(Number),
    evmChainId(chain),
    rpc<Hex>(node, 'eth_getBalance', [from, 'latest']).then(BigInt),
    gasPrice(node),
  ])
  if (nodeChainId !== chainId) throw new Error('节点属于另一个网络,没有签名')
  ensureUsualFee(chain, Number(price.least) / 1e9)
  // Paying out a whole balance leaves just the app's fee estimate, so the cap gives way to it.
  const short = call.value > 0n ? new Error(TOO_LITTLE) : feeCoinMissing(feeCoin(chain))
  if (balance < call.value) throw short
  const gas = call.gas || (await gasLimit(node, { ...call, to }, from))
  const affordable = (balance - call.value) / gas
  if (affordable < price.least) throw short
  const agreed = ensureAgreedFee(job, Number(price.least * gas) / 1e18)
  const most = BigInt(Math.floor(agreed * 1e18)) / gas
  const wanted = most < price.cap ? most : price.cap
  // Half of what is to spare stays: rollups also charge for the data they put on Ethereum.
  const spared = affordable < wanted ? (affordable + price.least) / 2n : wanted
  const cap = spared > price.least ? spared : price.least // rounding took a little

  const sent = await paymentsOf<Place>(job, chain, from)
  // Nodes count late, and some only what is in a block: the number of what they have is taken.
  let nonce = count
  const inOrder = sent.all.toSorted((one, other) => one.slot.nonce - other.slot.nonce)
  for (const { slot, hash } of inOrder) {
    if (slot.nonce === nonce && (await rpc(node, 'eth_getTransactionByHash', [hash]))) nonce += 1
  }
  if (!job.again && sent.all.some(({ slot }) => slot.nonce > nonce)) {
    throw new KeyPageError('WAITS_FOR_THIS', WAITS_FOR_THIS)
  }
  // With the same number, a single one can count.
  const earlier = await sent.earlier()
  if (earlier && earlier.slot.nonce < nonce) throw new KeyPageError('PAID_BEFORE', PAID_BEFORE)

  const common = {
    chainId,
    nonce,
    to,
    value: call.value,
    data: call.data,
    gas,
  }
  const transaction: TransactionSerializable =
    price.tip === undefined
      ? { ...common, type: 'legacy', gasPrice: cap }
      : { ...common, type: 'eip1559', maxFeePerGas: cap, maxPriorityFeePerGas: price.tip }
  const unsigned = hexToBytes(serializeTransaction(transaction))
  const signature = await signer.ecdsa('EVM', unsigned, 'keccak256')
  const signed = serializeTransaction(transaction, viemSignature(signature))
  const made = { family: 'EVM', hash: keccak256(signed), transaction: signed } as const
  const slot = { nonce, cap: Number(cap), tip: Number(price.tip ?? 0) }
  await sent.keep({ ...made, slot, takes: [nonce] })
  return made
}

/** What a unit of gas may cost: `least` to be taken at all, `cap` to outlast a few rising blocks. */
async function gasPrice(node: string): Promise<{ least: bigint; cap: bigint; tip?: bigint }> {
  const [block, price] = await Promise.all([
    rpc<{ baseFeePerGas?: Hex } | null>(node, 'eth_getBlockByNumber', ['latest', false]),
    rpc<Hex>(node, 'eth_gasPrice', []).then(BigInt),
  ])
  if (block?.baseFeePerGas === undefined) return { least: price, cap: price }
  const base = BigInt(block.baseFeePerGas)
  // Not every node has the call; its gas price then tells the tip.
  const tip = await rpc<Hex>(node, 'eth_maxPriorityFeePerGas', []).then(BigInt, () =>
    price > base ? price - base : 0n,
  )
  return { least: (base * 9n) / 8n + tip, cap: base * 2n + tip, tip }
}

async function gasLimit(node: string, call: Call, from: Hex): Promise<bigint> {
  const { to, value, data } = call
  const estimate = BigInt(
    await rpc<Hex>(node, 'eth_estimateGas', [{ from, to, data, value: `0x${value.toString(16)}` }]),
  )
  // A plain transfer costs exactly this; anything else may need more by the time it runs.
  return estimate === 21_000n ? estimate : (estimate * 115n) / 100n
}

export const viemSignature = ({ r, s, recovery }: EcdsaSignature) => ({
  r: `0x${r.toString(16).padStart(64, '0')}` as Hex,
  s: `0x${s.toString(16).padStart(64, '0')}` as Hex,
  yParity: recovery,
  v: BigInt(27 + recovery),
})
