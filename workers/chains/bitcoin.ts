import { secp256k1 } from '@noble/curves/secp256k1.js'
import { numberToBytesLE } from '@noble/curves/utils.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { concatBytes, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { base64 } from '@scure/base'
import {
  Address,
  CompactSize,
  OutScript,
  p2pkh,
  p2sh,
  p2wpkh,
  RawTx,
  RawWitness,
  SigHash,
  Transaction,
} from '@scure/btc-signer'
import { paymentHistory } from '../payments'
import type { EcdsaSignature, Signer } from '../signer'
import { broadcast } from './broadcast'
import {
  baseUnits,
  checkedAddress,
  ensureAgreedFee,
  ensureReasonableFee,
  insufficientBalance,
  type Job,
  ownAddress,
  type Payment,
  type SendSigned,
} from './job'
import { getJson, getText, postText } from './node'

/** Size that one input of each address type adds to a transaction, in virtual bytes, rounded up. */
const INPUT_SIZE = { pkh: 148, sh: 91, wpkh: 68, tr: 58 }
/** In satoshis. Nodes don't relay smaller outputs. */
const DUST = 546n
/** In satoshis. Outputs this small may carry collectibles, which move with them. */
const MAY_CARRY = 10_000

type Unspent = { txid: string; vout: number; value: number; status: { confirmed: boolean } }
type Fees = Record<'halfHourFee' | 'hourFee' | 'economyFee' | 'minimumFee', number | undefined>

const outputScript = (address: string): Uint8Array =>
  OutScript.encode(Address().decode(checkedAddress('BTC', address)))

/** Returns the wallet's address with what is needed to spend from it. */
async function spender(signer: Signer, chain: string, chosen?: string) {
  const address = ownAddress(signer, chain, chosen)
  const { type } = Address().decode(address)
  if (type !== 'pkh' && type !== 'sh' && type !== 'wpkh' && type !== 'tr') {
    throw new Error('该地址类型暂不支持转账')
  }
  const publicKey = await signer.publicKey(type === 'tr' ? 'BTC_TR' : 'BTC', address)
  return { address, type, publicKey, script: outputScript(address) }
}
type Spender = Awaited<ReturnType<typeof spender>>

export async function decimalsOf(): Promise<never> {
  throw new Error('该网络上没有这个代币')
}

export async function pay(job: Job, payment: Payment, chain: string): Promise<string> {
  const { node, signer } = job
  const script = outputScript(payment.to)
  const amount = baseUnits(payment.amount, 8)
  if (amount < DUST) throw new Error('金额太小,低于网络允许的最小值')
  const from = await spender(signer, chain, payment.from)
  const [unspent, fees, sent] = await Promise.all([
    getJson<Unspent[]>(`${node}/address/${from.address}/utxo`),
    getJson<Fees>(`${node}/v1/fees/recommended`),
    paymentHistory<Unspent>(job, chain, from.address),
  ])

  ensureReasonableFee(chain, rateOf(fees))
  const nameOf = ({ txid, vout }: Unspent) => `${txid} ${vout}`
  const { taken, others } = await sent.coinsFor(unspent, nameOf)
  const size = {
    input: INPUT_SIZE[from.type],
    output: 9 + script.length,
    change: 9 + from.script.length,
  }
  const { inputs, change } = chooseInputs(others, amount, fees, size, taken)
  const [slot] = inputs
  if (!slot) throw insufficientBalance()
  const spent = inputs.reduce((sum, { value }) => sum + BigInt(value), 0n)
  ensureAgreedFee(job, Number(spent - amount - change) / 1e8)
  const transaction = new Transaction()
  for (const { txid, vout, value } of inputs) {
    transaction.addInput({
      txid,
      index: vout,
      witnessUtxo: { amount: BigInt(value), script: from.script },
      // Only taproot signatures commit to all amounts. For other types, the source transaction
      // proves the amount: a node could state a smaller one, and the rest would be paid as a fee.
      ...(from.type !== 'tr' && {
        nonWitnessUtxo: hexToBytes(await getText(`${node}/tx/${txid}/hex`)),
      }),
      ...(from.type === 'sh' && { redeemScript: p2sh(p2wpkh(from.publicKey)).redeemScript }),
    })
  }
  transaction.addOutput({ script, amount })
  if (change > 0n) transaction.addOutput({ script: from.script, amount: change })
  await signInputs(signer, transaction, from)

  const { id: hash, hex } = transaction
  const signed = { family: 'BTC', hash, transaction: hex } as const
  return sendSigned(job, await sent.record({ ...signed, slot, takes: inputs.map(nameOf) }))
}

export const sendSigned: SendSigned = (job, signed) =>
  broadcast(
    job,
    signed,
    () => postText(`${job.node}/tx`, signed.transaction),
    // The status endpoint also answers "not confirmed" for unknown transactions.
    async () => Boolean(await getText(`${job.node}/tx/${signed.hash}/hex`)),
  )

/** In satoshis per virtual byte. */
const rateOf = ({ halfHourFee, hourFee }: Fees) => halfHourFee || hourFee || 1

/**
 * Picks `taken` first, then confirmed coins by size, then coins that may carry collectibles, until
 * they cover the amount and the fee.
 */
export function chooseInputs(
  unspent: Unspent[],
  amount: bigint,
  fees: Fees,
  size: { input: number; output: number; change: number },
  taken?: Unspent,
): { inputs: Unspent[]; change: bigint } {
  const rate = rateOf(fees)
  const leastRate = fees.economyFee || fees.minimumFee || 1
  const fee = (rate: number, extra = 0) =>
    BigInt(Math.ceil((11 + size.input * inputs.length + size.output + extra) * rate))

  const inputs: Unspent[] = []
  let rest = -amount
  const ranked = unspent.toSorted(
    (a, b) =>
      Number(b.value > MAY_CARRY) - Number(a.value > MAY_CARRY) ||
      Number(b.status.confirmed) - Number(a.status.confirmed) ||
      b.value - a.value,
  )
  for (const coin of taken ? [taken, ...ranked] : ranked) {
    inputs.push(coin)
    rest += BigInt(coin.value)
    if (rest >= fee(rate)) break
  }
  // Sending the whole balance leaves only the estimated fee, which is too low for many small coins.
  if (rest < fee(leastRate)) throw insufficientBalance(Number(fee(rate)) / 1e8)
  const change = rest - fee(rate, size.change)
  return { inputs, change: change >= DUST ? change : 0n }
}

async function signInputs(signer: Signer, transaction: Transaction, from: Spender): Promise<void> {
  const { type, publicKey, script, address } = from
  const count = transaction.inputsLength
  const amounts = Array.from(
    { length: count },
    (_, i) => transaction.getInput(i).witnessUtxo?.amount ?? 0n,
  )
  for (let i = 0; i < count; i++) {
    if (type === 'tr') {
      const scripts = amounts.map(() => script)
      const digest = transaction.preimageWitnessV1(i, scripts, SigHash.DEFAULT, amounts)
      transaction.updateInput(i, { tapKeySig: await signer.schnorr(digest, address) }, true)
      continue
    }
    const preimage =
      type === 'pkh'
        ? legacyPreimage(transaction, i, script)
        : witnessPreimage(transaction, i, p2pkh(publicKey).script, amounts[i] ?? 0n)
    const signature = await signer.ecdsa('BTC', preimage, 'doubleSha256', address)
    const signed = concatBytes(der(signature), Uint8Array.of(SigHash.ALL))
    transaction.updateInput(i, { partialSig: [[publicKey, signed]] }, true)
  }
  transaction.finalize()
}

/**
 * Builds what a legacy input signs: the unsigned transaction with the spent script in place of the
 * signature.
 */
function legacyPreimage(transaction: Transaction, index: number, script: Uint8Array): Uint8Array {
  const raw = RawTx.decode(transaction.unsignedTx)
  const inputs = raw.inputs.map((input, i) =>
    i === index ? { ...input, finalScriptSig: script } : input,
  )
  return concatBytes(RawTx.encode({ ...raw, inputs }), Uint8Array.of(SigHash.ALL, 0, 0, 0))
}

/**
 * Builds what a segwit input signs (BIP-143). The library only returns its hash, which the other
 * threshold signer couldn't check.
 */
export function witnessPreimage(
  transaction: Transaction,
  index: number,
  keyScript: Uint8Array,
  amount: bigint,
): Uint8Array {
  const { version, inputs, outputs, lockTime } = RawTx.decode(transaction.unsignedTx)
  const spent = inputs.map((input) =>
    concatBytes(input.txid.toReversed(), numberToBytesLE(input.index, 4)),
  )
  const sequences = inputs.map(({ sequence }) => numberToBytesLE(sequence, 4))
  const paid = outputs.map((output) =>
    concatBytes(numberToBytesLE(output.amount, 8), withLength(output.script)),
  )
  const hashOf = (parts: Uint8Array[]) => sha256(sha256(concatBytes(...parts)))
  return concatBytes(
    numberToBytesLE(version, 4),
    hashOf(spent),
    hashOf(sequences),
    spent[index] ?? new Uint8Array(),
    withLength(keyScript),
    numberToBytesLE(amount, 8),
    sequences[index] ?? new Uint8Array(),
    hashOf(paid),
    numberToBytesLE(lockTime, 4),
    numberToBytesLE(SigHash.ALL, 4),
  )
}

const withLength = (script: Uint8Array) =>
  concatBytes(CompactSize.encode(BigInt(script.length)), script)

const der = ({ r, s }: EcdsaSignature) => new secp256k1.Signature(r, s).toBytes('der')

/**
 * Builds the virtual transaction that represents a message (BIP-322). It spends a coin that can't
 * exist.
 */
export function messageTransaction(message: string, script: Uint8Array): Transaction {
  const tag = sha256(utf8ToBytes('BIP0322-signed-message'))
  const messageHash = sha256(concatBytes(tag, tag, utf8ToBytes(message)))
  const coin = RawTx.encode({
    version: 0,
    segwitFlag: false,
    inputs: [
      {
        txid: new Uint8Array(32),
        index: 0xffffffff,
        finalScriptSig: concatBytes(Uint8Array.of(0, 32), messageHash),
        sequence: 0,
      },
    ],
    outputs: [{ amount: 0n, script }],
    witnesses: [],
    lockTime: 0,
  })
  const transaction = new Transaction({ version: 0, allowUnknownOutputs: true })
  transaction.addInput({
    txid: sha256(sha256(coin)).reverse(),
    index: 0,
    sequence: 0,
    witnessUtxo: { amount: 0n, script },
  })
  transaction.addOutput({ script: Uint8Array.of(0x6a), amount: 0n })
  return transaction
}

/** Returns the witness as base64 (BIP-322, "simple"). Uses the taproot address by default. */
export async function signBitcoinMessage(
  signer: Signer,
  message: string,
  address?: string,
): Promise<string> {
  const from = await spender(signer, 'BTC_TR', address)
  if (from.type !== 'tr' && from.type !== 'wpkh') throw new Error('该地址类型暂不支持消息签名')
  const transaction = messageTransaction(message, from.script)
  await signInputs(signer, transaction, from)
  return base64.encode(RawWitness.encode(transaction.getInput(0).finalScriptWitness ?? []))
}
