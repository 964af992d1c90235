import { bytesToHex } from '@noble/hashes/utils.js'
import { base58 } from '@scure/base'
import {
  type Address,
  address,
  appendTransactionMessageInstructions,
  type Blockhash,
  compileTransaction,
  createNoopSigner,
  createTransactionMessage,
  getBase58Decoder,
  getBase64Decoder,
  getBase64EncodedWireTransaction,
  getBase64Encoder,
  getCompiledTransactionMessageDecoder,
  getTransactionDecoder,
  type Instruction,
  pipe,
  type SignatureBytes,
  setTransactionMessageComputeUnitLimit,
  setTransactionMessageComputeUnitPrice,
  setTransactionMessageFeePayer,
  setTransactionMessageLifetimeUsingBlockhash,
  type Transaction,
} from '@solana/kit'
import { getTransferSolInstruction } from '@solana-program/system'
import {
  findAssociatedTokenPda,
  getCreateAssociatedTokenIdempotentInstruction,
  getTransferCheckedInstruction,
} from '@solana-program/token'
import { solanaFee } from '../../src/chains/solanaFee'
import { signOnce } from '../payments'
import type { Signer } from '../signer'
import { solanaStatus } from './arrived'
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
import { askSolana, NodeRefusedError, rpc } from './node'
import { TOKEN_PROGRAMS } from './solanaPrograms'
import { INVALID_RESPONSE, trackConfirmation } from './solanaSimulation'

export { decimalsOf } from './solanaSimulation'

/** In lamports: the fee for one signature, and the minimum balances of accounts. */
const SIGNATURE_FEE = 5_000n
const WALLET_RENT = 890_880n
const TOKEN_ACCOUNT_RENT = 2_039_280n
/** A blockhash is valid for 150 blocks, which takes about a minute. */
const LIFE_MS = 150_000
/** In SOL. Usual priority fees of swaps are a cent or two, so lower ones need no confirmation. */
const USUAL_ORDER_FEE = 0.0001
/** In lamports. A smaller rest is added to the fee instead of staying behind. */
const SMALL_REST = 100_000n
/** In lamports. Higher priority fees have no effect. */
const MAX_BID = 10_000_000n
/** Compute units of a payment, and the limit for a token instruction. */
const COIN_UNITS = 1000n
const TOKEN_UNITS = 200_000n

const solanaAddress = (text: string): Address => address(checkedAddress('SOL', text))

const accountInfo = (node: string, of: Address) =>
  askSolana<{ owner: string } | null>(node, 'getAccountInfo', of, {
    encoding: 'base64',
    dataSlice: { offset: 0, length: 0 },
    commitment: 'confirmed',
  })

const lamportsOf = async (node: string, of: Address) =>
  BigInt(await askSolana<number>(node, 'getBalance', of, { commitment: 'confirmed' }))

export async function pay(job: Job, payment: Payment): Promise<string> {
  const from = address(ownAddress(job.signer, 'SOL', payment.from))
  const to = solanaAddress(payment.to)
  const [balance, recipient] = await Promise.all([
    lamportsOf(job.node, from),
    accountInfo(job.node, to),
  ])
  // A payment to a token account instead of its owner's address would be lost.
  if (recipient && TOKEN_PROGRAMS.includes(recipient.owner)) {
    throw new Error('这是代币账户,请填写收款人的钱包地址')
  }
  if (!payment.tokenAddress) {
    return sendCoin(job, from, to, balance, baseUnits(payment.amount, 9), !recipient)
  }
  const mint = solanaAddress(payment.tokenAddress)
  return sendToken(job, from, to, balance, mint, payment)
}

/** Returns the priority fee: the displayed fee without its fixed part. */
function priorityFee({ shownFee = 0 }: Job, fixedFee: bigint): bigint {
  const fee = BigInt(Math.round(Math.min(shownFee, 1) * 1e9)) - fixedFee
  return atMost(fee, MAX_BID)
}

const atMost = (amount: bigint, max: bigint) => {
  const smaller = amount < max ? amount : max
  return smaller > 0n ? smaller : 0n
}

function sendCoin(
  job: Job,
  from: Address,
  to: Address,
  balance: bigint,
  amount: bigint,
  isNew: boolean,
) {
  // Accounts with a lower balance are deleted.
  if (isNew && amount < WALLET_RENT) {
    throw new Error('对方是新地址,第一次至少要转 0.00089 SOL')
  }
  const rest = balance - amount - SIGNATURE_FEE
  if (rest < 0n) throw insufficientBalance(Number(SIGNATURE_FEE) / 1e9)
  const fee = priorityFee(job, SIGNATURE_FEE)
  const isEverything = rest <= fee + SMALL_REST
  if (!isEverything && rest < WALLET_RENT) {
    throw new Error('请全部转出,或在地址里留下至少 0.00089 SOL')
  }
  const offered = isEverything ? rest : atMost(fee, rest - WALLET_RENT)
  const source = createNoopSigner(from)
  const transfer = getTransferSolInstruction({ source, destination: to, amount })
  return payFrom(job, from, [transfer], { units: COIN_UNITS, lamports: offered })
}

type HeldAccount = {
  pubkey: string
  account: {
    owner: string
    data: { parsed: { info: { tokenAmount: { amount: string; decimals: number } } } }
  }
}

async function sendToken(
  job: Job,
  from: Address,
  to: Address,
  lamports: bigint,
  mint: Address,
  payment: Payment,
): Promise<string> {
  const { node } = job
  const balanceOf = ({ account }: HeldAccount) =>
    BigInt(account.data.parsed.info.tokenAmount.amount)
  const params = [{ mint }, { encoding: 'jsonParsed', commitment: 'confirmed' }]
  const all = await askSolana<HeldAccount[]>(node, 'getTokenAccountsByOwner', from, ...params)
  const sources = all.sort((a, b) => (balanceOf(a) < balanceOf(b) ? 1 : -1))
  const [largest] = sources
  if (!largest) throw insufficientBalance()
  const { decimals } = largest.account.data.parsed.info.tokenAmount

  const tokenProgram = address(largest.account.owner)
  // With the wallet's signature, another program could take everything.
  if (!TOKEN_PROGRAMS.includes(tokenProgram)) throw new Error(INVALID_RESPONSE)
  const [ata] = await findAssociatedTokenPda({ owner: to, mint, tokenProgram })
  const rent = (await accountInfo(node, ata)) ? 0n : TOKEN_ACCOUNT_RENT
  const fixed = SIGNATURE_FEE + rent
  if (lamports < fixed) throw insufficientFeeBalance('SOL', Number(fixed) / 1e9)
  ensureAgreedFee(job, Number(fixed) / 1e9)

  const authority = createNoopSigner(from)
  // The wallet may hold a token in several accounts.
  let missing = tokenUnits(payment, decimals)
  const transfers: Instruction[] = []
  for (const source of sources) {
    let amount = balanceOf(source)
    if (amount > missing) amount = missing
    if (amount === 0n) break
    missing -= amount
    transfers.push(
      getTransferCheckedInstruction(
        { source: address(source.pubkey), mint, destination: ata, authority, amount, decimals },
        { programAddress: tokenProgram },
      ),
    )
  }
  if (missing > 0n) throw insufficientBalance()
  const opening = getCreateAssociatedTokenIdempotentInstruction({
    payer: authority,
    ata,
    owner: to,
    mint,
    tokenProgram,
  })
  const instructions = [opening, ...transfers]
  return payFrom(job, from, instructions, {
    units: TOKEN_UNITS * BigInt(instructions.length),
    lamports: atMost(priorityFee(job, fixed), lamports - fixed - WALLET_RENT),
  })
}

export type Newest = { blockhash: Blockhash; lastValidBlockHeight: number }

/** Builds an unsigned transaction. */
export function unsigned(
  payer: Address,
  instructions: Instruction[],
  newest: Newest,
  bid = { units: 0n, lamports: 0n },
): Transaction {
  const lifetime = { ...newest, lastValidBlockHeight: BigInt(newest.lastValidBlockHeight) }
  return compileTransaction(
    pipe(
      createTransactionMessage({ version: 0 }),
      (draft) => setTransactionMessageFeePayer(payer, draft),
      (draft) => setTransactionMessageLifetimeUsingBlockhash(lifetime, draft),
      (draft) => appendTransactionMessageInstructions(instructions, draft),
      // The price of a compute unit is given in millionths of a lamport.
      (draft) =>
        bid.lamports
          ? setTransactionMessageComputeUnitPrice(
              (bid.lamports * 1_000_000n) / bid.units,
              setTransactionMessageComputeUnitLimit(Number(bid.units), draft),
            )
          : draft,
    ),
  )
}

async function payFrom(
  job: Job,
  from: Address,
  instructions: Instruction[],
  bid: { units: bigint; lamports: bigint },
): Promise<string> {
  const confirmed = { commitment: 'confirmed' }
  const newest = await askSolana<Newest>(job.node, 'getLatestBlockhash', confirmed)
  const transaction = unsigned(from, instructions, newest, bid)
  const wire = getBase64EncodedWireTransaction(transaction)
  // Simulate before signing: after a signature, the same payment can't be repeated until it has
  // expired.
  const { err } = await askSolana<{ err: unknown }>(job.node, 'simulateTransaction', wire, {
    ...confirmed,
    encoding: 'base64',
  })
  if (err) throw new NodeRefusedError(`Transaction simulation failed: ${JSON.stringify(err)}`)
  return signAndSend(job, transaction, from)
}

/** Returns the fee in SOL. */
const feeOf = ({ messageBytes }: Transaction) =>
  Number(solanaFee(getCompiledTransactionMessageDecoder().decode(messageBytes))) / 1e9

async function signAndSend(job: Job, transaction: Transaction, from: string): Promise<string> {
  const signed = await signOnce(job, 'SOL', from, async () => {
    const signed = await sign(job.signer, transaction, from)
    return { ...signedOf(signed), until: Date.now() + LIFE_MS }
  })
  return sendSigned(job, signed)
}

async function sign(signer: Signer, transaction: Transaction, from: string): Promise<Transaction> {
  if (!(from in transaction.signatures)) throw new Error('这笔交易不需要该钱包签名')
  ensureReasonableFee('SOL', feeOf(transaction))
  const message = Uint8Array.from(transaction.messageBytes)
  const signature = (await signer.eddsa('SOL', message, from)) as SignatureBytes
  return { ...transaction, signatures: { ...transaction.signatures, [from]: signature } }
}

function signedOf(transaction: Transaction): Signed {
  // The fee payer's signature comes first and serves as the transaction hash.
  const [first] = Object.values(transaction.signatures)
  if (!first) throw new Error('这笔交易还缺少其他人的签名')
  const hash = getBase58Decoder().decode(first)
  return { family: 'SOL', hash, transaction: getBase64EncodedWireTransaction(transaction) }
}

export const sendSigned: SendSigned = async (job, signed) => {
  const hash = await broadcast(
    job,
    signed,
    () =>
      rpc(job.node, 'sendTransaction', [
        signed.transaction,
        { encoding: 'base64', preflightCommitment: 'confirmed' },
      ]),
    async () => Boolean(await solanaStatus(job.node, signed.hash)),
  )
  trackConfirmation(job.node, hash) // also if the response was lost
  return hash
}

const decode = (transaction: string) =>
  getTransactionDecoder().decode(getBase64Encoder().encode(transaction))

/**
 * Adds the wallet's signature to a serialised transaction. Keeps the other signatures. Base64 in
 * and out.
 */
export async function signSolana(
  signer: Signer,
  transaction: string,
  from?: string,
): Promise<string> {
  const signed = await sign(signer, decode(transaction), ownAddress(signer, 'SOL', from))
  return getBase64EncodedWireTransaction(signed)
}

/** `fee` is in SOL. */
export const ensureOrderFee = ({ shownFee = 0 }: Job, fee: number) =>
  ensureAgreedFee({ shownFee: Math.max(shownFee, USUAL_ORDER_FEE) }, fee)

/** Signs and sends a transaction that a swap service built. */
export async function orderSolana(job: Job, transaction: string, from: string) {
  const decoded = decode(transaction)
  ensureOrderFee(job, feeOf(decoded))
  return signAndSend(job, decoded, ownAddress(job.signer, 'SOL', from))
}

export async function signAndSendSolana(
  job: Job,
  transaction: string,
  from?: string,
): Promise<string> {
  return signAndSend(job, decode(transaction), ownAddress(job.signer, 'SOL', from))
}

/** Signs a message, but never a transaction. Base64 in and out. */
export async function signSolanaMessage(signer: Signer, message: string): Promise<string> {
  const bytes = Uint8Array.from(getBase64Encoder().encode(message))
  if (mayBeTransaction(bytes, ownAddress(signer, 'SOL')))
    throw new Error('这不是一条消息,而是一笔交易,已拒绝签名')
  // This signature proves that the address belongs to an account. See addressProof.ts.
  if (bytes[0] === 0) throw new Error('不支持签名这种内容')
  return getBase64Decoder().decode(await signer.eddsa('SOL', bytes))
}

/**
 * Every transaction contains its signer's key, also in future formats. No transaction begins with
 * 0xff, so messages may.
 */
const mayBeTransaction = (bytes: Uint8Array, signer: string) =>
  bytes[0] !== 0xff && bytesToHex(bytes).includes(bytesToHex(base58.decode(signer)))
