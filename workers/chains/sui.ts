/*
 * Builds, signs and broadcasts Sui payments and object transfers, and signs transactions and
 * messages that sites supply. A payment or transfer fills a Transaction and passes it to
 * payGasAndSend, which picks the gas coins, simulates to find the fee, signs, records the result
 * and then broadcasts it. A site's transaction goes through complete instead, which fills in the
 * gas and object versions it lacks. Both paths meet in sign, which needs the final bytes: hash,
 * signature and stored text all derive from them, so a later change to the transaction would
 * invalidate all three.
 */
import { bcs } from '@mysten/sui/bcs'
import type { SuiClientTypes } from '@mysten/sui/client'
import {
  type IntentScope,
  messageWithIntent,
  toSerializedSignature,
} from '@mysten/sui/cryptography'
import { Ed25519PublicKey } from '@mysten/sui/keypairs/ed25519'
import { type ObjectRef, Transaction, TransactionDataBuilder } from '@mysten/sui/transactions'
import { fromBase64, normalizeStructTag, SUI_TYPE_ARG, toBase64 } from '@mysten/sui/utils'
import { blake2b } from '@noble/hashes/blake2.js'
import { DAY, wait } from '../../src/platform/durations'
import { paymentHistory, signOnce } from '../payments'
import type { Signer } from '../signer'
import { broadcast } from './broadcast'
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
import { NodeRefusedError } from './node'
import { clientOf, isOfChain } from './suiObjects'
import { complete } from './suiSimulation'

/**
 * Start of the first epoch. Epochs last at least a day, which limits the number that a node can
 * claim.
 */
const FIRST_EPOCH_AT = Date.UTC(2023, 3, 12)
/** In MIST, for the case that the simulation fails. */
const USUAL_FEE = 5_000_000n
/** Limit of the protocol. */
const MAX_GAS_COINS = 256

const suiAddress = (text: string) => checkedAddress('SUI', text).toLowerCase()

/** The intent is part of the signed bytes, so a message can't be used as a transaction. */
async function signFor(intent: IntentScope, content: Uint8Array, signer: Signer) {
  // The signer receives only this 32-byte hash. The public key has to travel inside the serialized
  // signature, because a Sui address is a hash from which the key can't be recovered.
  const digest = blake2b(messageWithIntent(intent, content), { dkLen: 32 })
  const publicKey = new Ed25519PublicKey(await signer.publicKey('SUI'))
  const signature = Uint8Array.from(await signer.eddsa('SUI', digest))
  return toSerializedSignature({ signature, signatureScheme: 'ED25519', publicKey })
}

/** Records of earlier payments have the same format. */
type Coin = { coinObjectId: string; version: string; digest: string; balance: string }

/** Returns all coins of a type, the largest first. */
async function coinsOf(node: string, owner: string, coinType: string): Promise<Coin[]> {
  const client = await clientOf(node)
  const coins: Coin[] = []
  let cursor: string | null = null
  do {
    const page: SuiClientTypes.ListCoinsResponse = await client.listCoins({
      owner,
      coinType,
      cursor,
    })
    for (const { objectId: coinObjectId, version, digest, balance } of page.objects)
      coins.push({ coinObjectId, version, digest, balance })
    // A null cursor asks for the first page and also ends the loop after the last one.
    cursor = page.hasNextPage ? page.cursor : null
  } while (cursor)
  // Balances are decimal strings, so they are compared as numbers: as text, "9" would come before
  // "10".
  return coins.sort((a, b) => (BigInt(a.balance) < BigInt(b.balance) ? 1 : -1))
}

const sumOf = (coins: Coin[]) => coins.reduce((sum, { balance }) => sum + BigInt(balance), 0n)
const refOf = ({ coinObjectId, version, digest }: Coin): ObjectRef => ({
  objectId: coinObjectId,
  version,
  digest,
})

export async function decimalsOf(node: string, coinType: string): Promise<number> {
  const { coinMetadata } = await (await clientOf(node)).getCoinMetadata({ coinType })
  // Tests for a number and not for a truthy value, because 0 decimals are valid.
  if (typeof coinMetadata?.decimals !== 'number') throw new Error('该网络上没有这个代币')
  return coinMetadata.decimals
}

export async function pay(job: Job, payment: Payment): Promise<string> {
  const to = suiAddress(payment.to)
  const transaction = new Transaction()
  if (!payment.tokenAddress) {
    // SUI has 9 decimals. The amount is split off the gas coin, so the same coins pay both amount
    // and fee, and payGasAndSend has to know the amount to subtract it.
    const amount = baseUnits(payment.amount, 9)
    transaction.transferObjects([transaction.splitCoins(transaction.gas, [amount])], to)
    return payGasAndSend(job, transaction, amount)
  }
  const [coins, decimals] = await Promise.all([
    coinsOf(job.node, ownAddress(job.signer, 'SUI'), payment.tokenAddress),
    decimalsOf(job.node, payment.tokenAddress),
  ])
  const amount = tokenUnits(payment, decimals)
  if (sumOf(coins) < amount) throw insufficientBalance()
  // Takes the shortest run of largest coins that covers the amount. With balances 50, 30, 20 and
  // an amount of 70, the sums are 50 and 80, so the index is 1 and two coins are used. The check
  // above rules out an index of -1 unless the wallet has no coins and the amount is 0, which the
  // next check catches.
  const enough = coins.findIndex((_, i) => sumOf(coins.slice(0, i + 1)) >= amount) + 1
  const [first, ...more] = coins.slice(0, enough).map((coin) => transaction.objectRef(refOf(coin)))
  if (!first) throw insufficientBalance()
  // The merge has to come before the split, which takes the whole amount from the first coin. What
  // remains in that coin stays with the wallet.
  if (more.length) transaction.mergeCoins(first, more)
  // Name the type in the call, so that the chain rejects other coins: the node could have returned
  // wrong ones.
  const paid = transaction.moveCall({
    target: '0x2::coin::split',
    typeArguments: [payment.tokenAddress],
    arguments: [first, transaction.pure.u64(amount)],
  })
  transaction.transferObjects([paid], to)
  return payGasAndSend(job, transaction)
}

/** Sends an object, such as an NFT. */
export async function sendSuiObject(job: Job, toText: string, objectId: string): Promise<string> {
  const to = suiAddress(toText)
  const client = await clientOf(job.node)
  const { objects } = await client.getObjects({ objectIds: [objectId] })
  const [tokenId] = objects
  // An object that can't be read comes back as an Error inside the list, not as a rejected call.
  if (!tokenId || tokenId instanceof Error) throw new Error('找不到这个藏品,请刷新后重试')
  const type = normalizeStructTag(tokenId.type)
  // The NFT list comes from the service, which could include a coin with the whole balance.
  if (isOfChain(type)) throw new Error('代币信息前后不一致,没有签名')
  const transaction = new Transaction()
  // The node could do the same. Name the type in the call, so that the chain rejects other objects.
  transaction.moveCall({
    target: '0x2::transfer::public_transfer',
    typeArguments: [type],
    arguments: [transaction.objectRef({ ...tokenId, objectId }), transaction.pure.address(to)],
  })
  return payGasAndSend(job, transaction)
}

/** `spent` is the amount that the transaction itself takes from the gas coins. */
async function payGasAndSend(job: Job, transaction: Transaction, spent = 0n): Promise<string> {
  const { node, signer } = job
  const owner = ownAddress(signer, 'SUI')
  const client = await clientOf(node)
  const [coins, { systemState }, sent] = await Promise.all([
    coinsOf(node, owner, SUI_TYPE_ARG),
    client.getCurrentSystemState(),
    paymentHistory<Coin>(job, 'SUI', owner),
  ])
  const price = BigInt(systemState.referenceGasPrice)
  // A coin's version changes whenever a transaction uses it, so id and version together name one
  // state of the coin.
  const version = ({ coinObjectId, version }: Coin) => `${coinObjectId} ${version}`
  const { taken, others } = await sent.coinsFor(coins, version)
  // The list can contain the taken coin in another version. It is removed by id, because a gas
  // payment must not name the same object twice.
  const free = others.filter(({ coinObjectId }) => coinObjectId !== taken?.coinObjectId)
  const gasCoins = [...(taken ? [taken] : []), ...free].slice(0, MAX_GAS_COINS)
  const [slot] = gasCoins
  // Can be negative if the coins don't even cover the amount itself.
  const available = sumOf(gasCoins) - spent
  // If the payment itself is in SUI, the balance is too small for amount and fee together.
  // Otherwise only the fee is missing. USUAL_FEE is reported as 0.005 SUI.
  const short = (fee: bigint) =>
    spent
      ? insufficientBalance(Number(fee) / 1e9)
      : insufficientFeeBalance('SUI', Number(fee) / 1e9)
  if (!slot || available <= 0n) throw short(USUAL_FEE)
  transaction.setSender(owner)
  transaction.setGasPrice(price)
  transaction.setGasPayment(gasCoins.map(refOf))
  // Provisional budget for the simulation, at most 1 SUI. It leaves out the spent amount, so that
  // the split can still succeed.
  transaction.setGasBudget(available < 1_000_000_000n ? available : 1_000_000_000n)

  const { Transaction: success, FailedTransaction: failed } = await client.simulateTransaction({
    transaction: await transaction.build(),
    include: { effects: true },
  })
  if (!success) {
    const reason = failed.status.error?.message ?? ''
    throw /insufficient ?gas/i.test(reason) ? short(USUAL_FEE) : new NodeRefusedError(reason)
  }
  const { gasUsed } = success.effects
  const needed = BigInt(gasUsed.computationCost) + BigInt(gasUsed.storageCost)
  // Adds 1000 gas units as a margin. With 2,000,000 MIST needed and a price of 500, the result is
  // 2,500,000 MIST, or 0.0025 SUI. The storage rebate is not deducted from the need.
  const generous = needed + 1000n * price
  if (available < needed) throw short(generous)
  ensureReasonableFee('SUI', Number(generous) / 1e9)
  ensureAgreedFee(job, Number(generous) / 1e9)
  // A balance between the needed and the generous fee is still enough, and then becomes the
  // budget. The checks above used the higher number, so the budget can't exceed what they
  // accepted.
  transaction.setGasBudget(available < generous ? available : generous)
  // Expires with the next epoch, so that a lost payment can be repeated.
  const latest = Math.ceil((Date.now() - FIRST_EPOCH_AT) / DAY)
  const epoch = Number(systemState.epoch)
  // At 10.5 days after the first epoch, latest is 11, so epoch 12 is refused. The negated
  // comparison also refuses NaN.
  if (!(epoch <= latest)) throw new Error('手机的日期不对,这笔付款没有签名。请改正日期后再试。')
  transaction.setExpiration({ Epoch: epoch + 1 })
  // Built a second time, because budget and expiration have changed since the simulation.
  const { signed } = await sign(job, await transaction.build())
  const until = Date.now() + 4 * DAY
  // The record is awaited before the broadcast, so a payment that may have reached a node is
  // already recorded.
  return sendSigned(
    job,
    await sent.record({ ...signed, slot, takes: gasCoins.map(version), until }),
  )
}

/** Base64. */
type SignedBytes = { bytes: string; signature: string }

async function sign({ signer }: Job, transaction: Uint8Array) {
  const signature = await signFor('TransactionData', transaction, signer)
  const bytes = toBase64(transaction)
  // The hash is calculated locally, so the payment can be looked up even if no node ever answers.
  const hash = TransactionDataBuilder.getDigestFromBytes(transaction)
  const signed: Signed = { family: 'SUI', hash, transaction: `${bytes} ${signature}` }
  return { bytes, signature, signed }
}

export const sendSigned: SendSigned = (job, signed) => {
  // Base64 contains no spaces, so the split restores exactly the two parts that sign joined.
  const [bytes, signature] = signed.transaction.split(' ')
  return broadcast(
    job,
    signed,
    async () => {
      const { FailedTransaction: failed } = await (await clientOf(job.node)).executeTransaction({
        transaction: fromBase64(bytes ?? ''),
        signatures: [signature ?? ''],
      })
      if (failed) throw new NodeRefusedError(failed.status.error?.message)
    },
    async () => {
      const found = await (await clientOf(job.node)).getTransaction({ digest: signed.hash })
      // A transaction that is on the chain but failed counts as not found.
      return Boolean(found.Transaction)
    },
  )
}

export async function signSui(job: Job, transaction: string) {
  const completed = await complete(job.node, ownAddress(job.signer, 'SUI'), transaction)
  // The signature fits the completed bytes, which can differ from what the site sent, so both are
  // returned together.
  const { bytes, signature } = await sign(job, completed)
  return { transactionBlockBytes: bytes, signature }
}

export async function signAndSendSui(
  job: Job,
  transaction: string,
  onSigned: (signed: SignedBytes) => void,
): Promise<string> {
  const owner = ownAddress(job.signer, 'SUI')
  const completed = await complete(job.node, owner, transaction)
  const signed = await signOnce(job, 'SUI', owner, async () => {
    const { signed, ...bytes } = await sign(job, completed)
    // Called before the broadcast, so the caller has the signed bytes even if sending fails.
    onSigned(bytes)
    return { ...signed, until: Date.now() + DAY }
  })
  return sendSigned(job, signed)
}

/**
 * Twelve tries have eleven pauses between them, so the waiting adds up to 16.5 seconds at most,
 * plus the requests.
 */
const EFFECTS_TRIES = 12
const EFFECTS_PAUSE_MS = 1500

/**
 * Returns the effects of a transaction as base64. Without them, sites treat the payment as failed.
 * This node may know the transaction later than the one that received it.
 */
export async function suiEffects(node: string, digest: string): Promise<string> {
  const client = await clientOf(node)
  for (let tries = 1; ; tries += 1) {
    const request = client.getTransaction({ digest, include: { effects: true } })
    // Failed transactions have effects, too. A rejected request counts as not known yet and leads
    // to another try.
    const bytes = await request.then(
      ({ Transaction: done, FailedTransaction: failed }) => (done ?? failed)?.effects.bcs,
      () => null,
    )
    // The only exit of the loop. After the last try without effects, the result is an empty
    // string.
    if (bytes || tries === EFFECTS_TRIES) return toBase64(bytes ?? new Uint8Array())
    await wait(EFFECTS_PAUSE_MS)
  }
}

/** Base64 in and out. */
export async function signSuiMessage(signer: Signer, bytes: string) {
  // The signature covers the message as a BCS byte vector, which puts its length in front, while
  // the site gets its own bytes back unchanged.
  const content = bcs.byteVector().serialize(fromBase64(bytes)).toBytes()
  return { bytes, signature: await signFor('PersonalMessage', content, signer) }
}
