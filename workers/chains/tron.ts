import { secp256k1 } from '@noble/curves/secp256k1.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, concatBytes, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { createBase58check } from '@scure/base'
import { addressWord } from '../../src/chains/addressWord'
import { USDT_TRON } from '../../src/chains/stablecoins'
import { AROUND_RAW_DATA, readTronTransaction } from '../../src/chains/tronTransaction'
import { wait } from '../../src/platform/durations'
import { signOnce } from '../payments'
import type { EcdsaSignature, Signer } from '../signer'
import { hasArrivedAt } from './arrived'
import { broadcast } from './broadcast'
import { callData } from './evmReads'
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
  type Signed,
  tokenUnits,
} from './job'
import { NoAnswerError, NodeRefusedError, postJson } from './node'
import { encodeMessage } from './protobuf'

const base58check = createBase58check(sha256)

/** Decodes an address to 21 bytes. */
export const tronAddress = (text: string): Uint8Array =>
  base58check.decode(checkedAddress('TRX', text))

export const TRANSFER = { type: 1, name: 'TransferContract' }
export const TRIGGER = { type: 31, name: 'TriggerSmartContract' }

type Block = { blockID: string; block_header: { raw_data: { number: number; timestamp: number } } }

const LIFE_MS = 60_000

/** Builds the part of a transaction that is signed. */
export function tronRawData(
  block: Block,
  contract: typeof TRANSFER,
  parameter: Uint8Array,
  feeLimit = 0n,
  now = Date.now(),
): Uint8Array {
  const { number, timestamp } = block.block_header.raw_data
  return encodeMessage({
    1: Uint8Array.of((number >> 8) & 0xff, number & 0xff),
    4: hexToBytes(block.blockID).slice(8, 16),
    8: timestamp + LIFE_MS,
    11: encodeMessage({
      1: contract.type,
      2: encodeMessage({ 1: `type.googleapis.com/protocol.${contract.name}`, 2: parameter }),
    }),
    14: now,
    18: feeLimit,
  })
}

const latestBlock = (node: string) => postJson<Block>(`${node}/wallet/getnowblock`, {})

const accountAt = (node: string, address: string) =>
  postJson<{ address?: string; balance?: number }>(`${node}/wallet/getaccount`, {
    address,
    visible: true,
  })

/** Encodes a signature as 65 bytes: r, s, and 27 or 28. */
const signatureBytes = ({ r, s, recovery }: EcdsaSignature) =>
  concatBytes(new secp256k1.Signature(r, s).toBytes('compact'), Uint8Array.of(27 + recovery))

async function signAndSend(
  job: Job,
  rawData: Uint8Array,
  { block_header }: Block,
): Promise<string> {
  const signed = await signOnce(job, 'TRX', ownAddress(job.signer, 'TRX'), async () => {
    const signature = signatureBytes(await job.signer.ecdsa('TRX', rawData, 'sha256'))
    // The phone's clock and the chain's may differ.
    const until = Math.max(Date.now(), block_header.raw_data.timestamp) + 2 * LIFE_MS
    return { ...signedWith(rawData, [signature]), until }
  })
  return sendSigned(job, signed)
}

function signedWith(rawData: Uint8Array, signatures: Uint8Array[]): Signed {
  const transaction = encodeMessage([
    [1, rawData],
    ...signatures.map((signature): [number, Uint8Array] => [2, signature]),
  ])
  const hash = bytesToHex(sha256(rawData))
  return { family: 'TRX', hash, transaction: bytesToHex(transaction) }
}

export const sendSigned: SendSigned = (job, signed) =>
  broadcast(
    job,
    signed,
    async () => {
      const answer = await postJson<{ result?: boolean; code?: string; message?: string }>(
        `${job.node}/wallet/broadcasthex`,
        { transaction: signed.transaction },
      )
      if (!answer.result) throw new NodeRefusedError(`${answer.code}: ${plain(answer.message)}`)
    },
    async () => {
      const found = await postJson<{ txID?: string }>(`${job.node}/wallet/gettransactionbyid`, {
        value: signed.hash,
      })
      return found.txID === signed.hash
    },
  )

/** Nodes return messages as text or in hexadecimal. */
const plain = (message = '') =>
  /^([0-9a-f]{2})+$/i.test(message) ? new TextDecoder().decode(hexToBytes(message)) : message

export async function pay(job: Job, payment: Payment): Promise<string> {
  const to = checkedAddress('TRX', payment.to)
  if (!payment.tokenAddress) return sendCoin(job, to, baseUnits(payment.amount, 6))
  const token = payment.tokenAddress
  const [decimals, balance] = await Promise.all([
    decimalsOf(job.node, token),
    read(job.node, token, 'balanceOf(address)', addressWord(ownAddress(job.signer, 'TRX'))),
  ])
  const units = tokenUnits(payment, decimals)
  if (balance < units) throw insufficientBalance()
  const data = callData('transfer(address,uint256)', addressWord(to), units)
  return callTron(job, { to: token, data })
}

async function sendCoin(job: Job, to: string, amount: bigint): Promise<string> {
  const from = ownAddress(job.signer, 'TRX')
  const [block, own, recipient, resources] = await Promise.all([
    latestBlock(job.node),
    accountAt(job.node, from),
    accountAt(job.node, to),
    resourcesOf(job),
  ])
  const parameter = encodeMessage({ 1: tronAddress(from), 2: tronAddress(to), 3: amount })
  const rawData = tronRawData(block, TRANSFER, parameter)
  // The first payment to an address also activates its account.
  const opening = recipient.address ? 0n : 1_100_000n
  const fee = opening || resources.bandwidthFee(rawData)
  const trx = Number(fee) / 1e6
  if (BigInt(own.balance ?? 0) < amount + fee) throw insufficientBalance(trx)
  ensureAgreedFee(job, trx)
  return signAndSend(job, rawData, block)
}

export type TronCall = {
  /** Contract address. */
  to: string
  /** Selector and arguments in hexadecimal, with or without 0x. */
  data: string
  /** Sent TRX, in sun. */
  value?: string
}

/** Estimates, signs and sends a contract call. */
async function callTron(job: Job, { to, data, value = '0' }: TronCall): Promise<string> {
  const from = ownAddress(job.signer, 'TRX')
  const call = hexToBytes(data.replace(/^0x/, ''))
  const [block, trial, resources, own] = await Promise.all([
    latestBlock(job.node),
    executeCall(job.node, from, to, { data: bytesToHex(call), call_value: Number(value) }),
    resourcesOf(job),
    accountAt(job.node, from),
  ])
  const parameter = encodeMessage({
    1: tronAddress(from),
    2: tronAddress(to),
    3: BigInt(value),
    4: call,
  })
  // The call may need a little more energy when it is executed.
  const energy = (BigInt(trial.energy_used ?? 0) * 12n) / 10n
  const feeLimit = energy * resources.energyPrice
  ensureReasonableFee('TRX', Number(feeLimit) / 1e6)
  const rawData = tronRawData(block, TRIGGER, parameter, feeLimit)
  const missing = energy > resources.energy ? energy - resources.energy : 0n
  const fee = missing * resources.energyPrice + resources.bandwidthFee(rawData)
  const trx = Number(fee) / 1e6
  if (BigInt(own.balance ?? 0) < BigInt(value) + fee) throw insufficientFeeBalance('TRX', trx)
  ensureAgreedFee(job, trx)
  return signAndSend(job, rawData, block)
}

/** The wallet's own energy is free. The limit prevents a node from inventing more than a call needs. */
const MAX_FREE_ENERGY = 300_000

/** Returns the wallet's free resources and the prices of others. */
async function resourcesOf({ node, signer }: Job) {
  const [own, { chainParameter }] = await Promise.all([
    postJson<Record<string, number | undefined>>(`${node}/wallet/getaccountresource`, {
      address: ownAddress(signer, 'TRX'),
      visible: true,
    }),
    postJson<{ chainParameter?: { key: string; value?: number }[] }>(
      `${node}/wallet/getchainparameters`,
      {},
    ),
  ])
  const price = (key: string, usual: number) =>
    BigInt(chainParameter?.find((entry) => entry.key === key)?.value ?? usual)
  const unused = (limit: string, used: string) => (own[limit] ?? 0) - (own[used] ?? 0)
  const bandwidth = Math.max(unused('freeNetLimit', 'freeNetUsed'), unused('NetLimit', 'NetUsed'))
  return {
    energy: BigInt(Math.min(Math.max(unused('EnergyLimit', 'EnergyUsed'), 0), MAX_FREE_ENERGY)),
    energyPrice: price('getEnergyFee', 100),
    bandwidthFee(rawData: Uint8Array) {
      const size = rawData.length + AROUND_RAW_DATA
      return size > bandwidth ? BigInt(size) * price('getTransactionFee', 1000) : 0n
    },
  }
}

type CallResult = {
  result?: { result?: boolean; message?: string }
  energy_used?: number
  constant_result?: string[]
}

/** Executes a call without a transaction. */
async function executeCall(
  node: string,
  owner: string,
  contract: string,
  call: { data: string; call_value?: number },
): Promise<CallResult> {
  const result = await postJson<CallResult>(`${node}/wallet/triggerconstantcontract`, {
    owner_address: owner,
    contract_address: contract,
    visible: true,
    ...call,
  })
  if (!result.result?.result || result.result.message) {
    throw new NodeRefusedError(plain(result.result?.message) || '合约调用未通过,请检查后重试')
  }
  return result
}

async function read(
  node: string,
  token: string,
  method: string,
  ...args: bigint[]
): Promise<bigint> {
  const call = { data: callData(method, ...args).slice(2) }
  const { constant_result } = await executeCall(node, token, token, call) // the caller doesn't matter
  if (!constant_result?.[0]) throw new Error('该网络上没有这个代币')
  return BigInt(`0x${constant_result[0].slice(0, 64)}`)
}

export const decimalsOf = async (node: string, token: string): Promise<number> =>
  Number(await read(node, token, 'decimals()'))

/** Whether an address has ever been used. Tokens can arrive before the account is activated. */
export async function isTronUsed(node: string, address: string): Promise<boolean> {
  try {
    const [account, dollars] = await Promise.all([
      accountAt(node, address),
      read(node, USDT_TRON, 'balanceOf(address)', addressWord(address)),
    ])
    return Boolean(account.address) || dollars > 0n
  } catch {
    return true // unknown, so don't exclude it
  }
}

/** Whether a contract manages NFTs, whose calls look like those of tokens. */
export async function keepsPieces(node: string, contract: string): Promise<boolean> {
  try {
    const pieces = BigInt('0x80ac58cd'.padEnd(66, '0'))
    return (await read(node, contract, 'supportsInterface(bytes4)', pieces)) === 1n
  } catch (error) {
    if (error instanceof NoAnswerError) throw error
    return false // tokens lack this method
  }
}

/** Executes the call of a swap service. Approves exactly the paid amount before. */
export async function swapTron(
  job: Job,
  call: TronCall & { routerAddress?: string },
  token: string | undefined,
  amount: bigint,
): Promise<string> {
  const spender = addressWord(checkedAddress('TRX', call.routerAddress ?? call.to))
  const owner = addressWord(ownAddress(job.signer, 'TRX'))
  // A call to the token itself already pays. With an approval, the service could take the amount
  // twice.
  const isPaid = token?.trim() === call.to.trim()
  if (token && !isPaid) {
    const allowed = await read(job.node, token, 'allowance(address,address)', owner, spender)
    if (allowed < amount) {
      // Some tokens accept a new allowance only if the old one is 0.
      for (const units of allowed > 0n ? [0n, amount] : [amount]) {
        const data = callData('approve(address,uint256)', spender, units)
        await settled(
          job,
          await callTron({ ...job, onSending: undefined, order: undefined }, { to: token, data }),
        )
      }
    }
  }
  return callTron(job, call)
}

async function settled({ node, ensureInTime }: Job, hash: string): Promise<void> {
  for (;;) {
    const hasArrived = await hasArrivedAt(node, { family: 'TRX', hash })
    if (hasArrived === false) throw new Error('代币授权没完成,请重试')
    if (hasArrived) return
    ensureInTime()
    await wait(1500)
  }
}

/** A transaction in the JSON format of sites and nodes. Only `raw_data_hex` is signed. */
export type TronTransaction = {
  raw_data_hex?: string
  signature?: string[]
  [field: string]: unknown
}

/** Signs a transaction that the app can decode. The sheet reads the same bytes. */
export async function signTronTransaction(
  signer: Signer,
  unsigned: TronTransaction,
): Promise<TronTransaction> {
  const { owner, highestFee } = readTronTransaction(unsigned.raw_data_hex)
  if (owner !== ownAddress(signer, 'TRX')) throw new Error('这笔交易不属于当前钱包')
  ensureReasonableFee('TRX', Number(highestFee) / 1e6)
  const rawData = hexToBytes(unsigned.raw_data_hex ?? '')
  const signature = signatureBytes(await signer.ecdsa('TRX', rawData, 'sha256'))
  return { ...unsigned, txID: bytesToHex(sha256(rawData)), signature: [bytesToHex(signature)] }
}

export function broadcastTron(
  job: Omit<Job, 'signer' | 'userId'>,
  { raw_data_hex = '', signature = [] }: TronTransaction,
): Promise<string> {
  const signatures = signature.map((hex) => hexToBytes(hex))
  return sendSigned(job, signedWith(hexToBytes(raw_data_hex), signatures))
}

/**
 * The old format always names a length of 32. Digits at the start of a text could complete it: a
 * signature of "5site.example wants…" would also be valid for "site.example wants…".
 */
const readsAsText = (bytes: Uint8Array) =>
  [1, 2, 3, 4].some(
    (digits) =>
      String(bytes.length - digits) === `32${String.fromCharCode(...bytes.slice(0, digits))}`,
  )

/**
 * Signs a text in the usual format, or hexadecimal bytes in the old one, which always names a
 * length of 32. Neither can be a transaction, which is hashed differently.
 */
export async function signTronMessage(
  signer: Signer,
  message: string,
  isHex = false,
): Promise<`0x${string}`> {
  const bytes = isHex ? hexToBytes(message.replace(/^0x/, '')) : utf8ToBytes(message)
  if (isHex && readsAsText(bytes)) throw new Error('不支持该请求')
  const prefix = utf8ToBytes(`\u0019TRON Signed Message:\n${isHex ? 32 : bytes.length}`)
  const signature = await signer.ecdsa('TRX', concatBytes(prefix, bytes), 'keccak256')
  return `0x${bytesToHex(signatureBytes(signature))}`
}
