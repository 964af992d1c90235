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
import { KeyPageError } from '../failures'
import { PAID_BEFORE, TOO_LITTLE } from '../keyCommands'
import { paymentsOf } from '../payments'
import type { Signer } from '../signer'
import { baseUnits } from './baseUnits'
import { broadcast } from './broadcast'
import {
  ensureAgreedFee,
  ensureUsualFee,
  feeCoinMissing,
  type Job,
  type Payment,
  type SendSigned,
  type Signed,
  tokenUnits,
} from './job'
import { NodeRefusedError, rpc } from './node'
import { checkedAddress } from './recipient'
import { TOKEN_PROGRAMS, WRONG_ANSWER } from './solanaTrial'

/** In lamports: the price of one signature, and what an account must hold to stay alive. */
const SIGNATURE_FEE = 5_000n
const WALLET_RENT = 890_880n
const TOKEN_ACCOUNT_RENT = 2_039_280n
/** A transaction that names the newest block can enter so many further ones, which takes about a minute. */
const LIFE_BLOCKS = 150
const LIFE_MS = 150_000
/** In SOL: what orders usually bid. It is a cent or two, and nobody is asked about less. */
const USUAL_ORDER_FEE = 0.0001
/** A rest up to this is not worth keeping back; the validators get it. */
const SMALL_REST = 100_000n

const solanaAddress = (text: string): Address => address(checkedAddress('SOL', text))

function ownAddress(signer: Signer, from = signer.addresses.SOL): Address {
  if (!from) throw new Error('该钱包未派生 SOL 地址')
  return address(from)
}

type AccountInfo = { owner: string } | null
const accountInfo = async (node: string, of: Address) =>
  (
    await rpc<{ value: AccountInfo }>(node, 'getAccountInfo', [
      of,
      { encoding: 'base64', dataSlice: { offset: 0, length: 0 }, commitment: 'confirmed' },
    ])
  ).value

const lamportsOf = async (node: string, of: Address) =>
  BigInt(
    (await rpc<{ value: number }>(node, 'getBalance', [of, { commitment: 'confirmed' }])).value,
  )

export async function sendSolana(job: Job, payment: Payment): Promise<string> {
  const from = ownAddress(job.signer, payment.from)
  const to = solanaAddress(payment.to)
  const [balance, recipient] = await Promise.all([
    lamportsOf(job.node, from),
    accountInfo(job.node, to),
  ])
  // Money sent to somebody's token account instead of the wallet behind it would be stuck.
  if (recipient && TOKEN_PROGRAMS.includes(recipient.owner)) {
    throw new Error('这是代币账户,请填写收款人的钱包地址')
  }
  if (!payment.tokenAddress) {
    return sendCoin(job, from, to, balance, baseUnits(payment.amount, 9))
  }
  const mint = solanaAddress(payment.tokenAddress)
  return sendToken(job, from, to, balance, mint, payment)
}

function sendCoin(job: Job, from: Address, to: Address, balance: bigint, amount: bigint) {
  const rest = balance - amount - SIGNATURE_FEE
  if (rest < 0n) throw new Error(TOO_LITTLE)
  // The chain takes no transaction that leaves too little behind for the account to live on.
  const isLeftOver = rest > 0n && rest < WALLET_RENT
  if (isLeftOver && rest > SMALL_REST) throw new Error('请全部转出,或在地址里留下至少 0.00089 SOL')
  const source = createNoopSigner(from)
  const transfer = getTransferSolInstruction({ source, destination: to, amount })
  return payFrom(job, from, [transfer], isLeftOver ? rest : 0n)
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
  const { value } = await rpc<{ value: HeldAccount[] }>(node, 'getTokenAccountsByOwner', [
    from,
    { mint },
    { encoding: 'jsonParsed', commitment: 'confirmed' },
  ])
  const held = ({ account }: HeldAccount) => BigInt(account.data.parsed.info.tokenAmount.amount)
  const sources = value.sort((a, b) => (held(a) < held(b) ? 1 : -1))
  const [largest] = sources
  if (!largest) throw new Error(TOO_LITTLE)
  const { decimals } = largest.account.data.parsed.info.tokenAmount

  const tokenProgram = address(largest.account.owner)
  // With the wallet's signature, any other program could take all that it has.
  if (!TOKEN_PROGRAMS.includes(tokenProgram)) throw new Error(WRONG_ANSWER)
  const [ata] = await findAssociatedTokenPda({ owner: to, mint, tokenProgram })
  const rent = (await accountInfo(node, ata)) ? 0n : TOKEN_ACCOUNT_RENT
  if (lamports < SIGNATURE_FEE + rent) throw feeCoinMissing('SOL')
  ensureAgreedFee(job, Number(SIGNATURE_FEE + rent) / 1e9)

  const authority = createNoopSigner(from)
  // A wallet may hold one token in several accounts.
  let missing = tokenUnits(payment, decimals)
  const transfers: Instruction[] = []
  for (const source of sources) {
    let amount = held(source)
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
  if (missing > 0n) throw new Error(TOO_LITTLE)
  const opening = getCreateAssociatedTokenIdempotentInstruction({
    payer: authority,
    ata,
    owner: to,
    mint,
    tokenProgram,
  })
  return payFrom(job, from, [opening, ...transfers])
}

type NewestBlock = { blockhash: string; lastValidBlockHeight: number }
const newestBlock = async (node: string) =>
  (await rpc<{ value: NewestBlock }>(node, 'getLatestBlockhash', [{ commitment: 'confirmed' }]))
    .value

async function payFrom(
  job: Job,
  from: Address,
  instructions: Instruction[],
  priorityFee = 0n,
): Promise<string> {
  const { blockhash, lastValidBlockHeight } = await newestBlock(job.node)
  const lifetime = {
    blockhash: blockhash as Blockhash,
    lastValidBlockHeight: BigInt(lastValidBlockHeight),
  }
  const message = pipe(
    createTransactionMessage({ version: 0 }),
    (draft) => setTransactionMessageFeePayer(from, draft),
    (draft) => setTransactionMessageLifetimeUsingBlockhash(lifetime, draft),
    (draft) => appendTransactionMessageInstructions(instructions, draft),
    // A thousand units, priced in millionths of a lamport.
    (draft) =>
      priorityFee
        ? setTransactionMessageComputeUnitPrice(
            priorityFee * 1000n,
            setTransactionMessageComputeUnitLimit(1000, draft),
          )
        : draft,
  )
  const transaction = compileTransaction(message)
  // Once it is signed, the same payment has to wait, also after a refusal.
  const trial = await rpc<{ value: { err: unknown } }>(job.node, 'simulateTransaction', [
    getBase64EncodedWireTransaction(transaction),
    { encoding: 'base64', commitment: 'confirmed' },
  ])
  if (trial.value.err) {
    throw new NodeRefusedError(`Transaction simulation failed: ${JSON.stringify(trial.value.err)}`)
  }
  return signOnce(job, transaction, from, lastValidBlockHeight)
}

/** What a transaction bids, in SOL. */
const feeOf = ({ messageBytes }: Transaction) =>
  Number(solanaFee(getCompiledTransactionMessageDecoder().decode(messageBytes))) / 1e9

/** Nothing but its age keeps a transaction from counting beside another for the same order. */
async function signOnce(
  job: Job,
  transaction: Transaction,
  from: Address,
  lastBlock: number,
): Promise<string> {
  const sent = await paymentsOf<number>(job, 'SOL', from)
  // The clock runs on while the chain stands still.
  const isOver = (before: number) => lastBlock > before + LIFE_BLOCKS
  if (await sent.earlier(isOver)) throw new KeyPageError('PAID_BEFORE', PAID_BEFORE)
  const signed = await sign(job.signer, transaction, from)
  const until = Date.now() + LIFE_MS
  return sendSigned(
    job,
    await sent.keep({ ...signedOf(signed), slot: lastBlock, takes: [], until }),
  )
}

async function sign(signer: Signer, transaction: Transaction, from: Address): Promise<Transaction> {
  if (!(from in transaction.signatures)) throw new Error('这笔交易不需要该钱包签名')
  ensureUsualFee('SOL', feeOf(transaction))
  const message = Uint8Array.from(transaction.messageBytes)
  const signature = (await signer.eddsa('SOL', message, from)) as SignatureBytes
  return { ...transaction, signatures: { ...transaction.signatures, [from]: signature } }
}

function signedOf(transaction: Transaction): Signed {
  // The fee payer's signature stands first and names the transaction.
  const [first] = Object.values(transaction.signatures)
  if (!first) throw new Error('这笔交易还缺少其他人的签名')
  const hash = getBase58Decoder().decode(first)
  return { family: 'SOL', hash, transaction: getBase64EncodedWireTransaction(transaction) }
}

export const sendSigned: SendSigned = (job, signed) =>
  broadcast(
    job,
    signed,
    () =>
      rpc(job.node, 'sendTransaction', [
        signed.transaction,
        { encoding: 'base64', preflightCommitment: 'confirmed' },
      ]),
    async () => {
      // Without the history a node forgets after two minutes, as soon as it refuses the transaction.
      const { value } = await rpc<{ value: unknown[] }>(job.node, 'getSignatureStatuses', [
        [signed.hash],
        { searchTransactionHistory: true },
      ])
      return Boolean(value[0])
    },
  )

const decode = (transaction: string) =>
  getTransactionDecoder().decode(getBase64Encoder().encode(transaction))

/** Signs a serialised transaction; other signatures in it stay. Both texts are base64. */
export async function signSolana(
  signer: Signer,
  transaction: string,
  from?: string,
): Promise<string> {
  const signed = await sign(signer, decode(transaction), ownAddress(signer, from))
  return getBase64EncodedWireTransaction(signed)
}

/** Signs and sends what somebody else built for this order of the user. */
export async function orderSolana(job: Job, transaction: string, from: string) {
  const { lastValidBlockHeight } = await newestBlock(job.node)
  const built = decode(transaction)
  ensureAgreedFee({ shownFee: Math.max(job.shownFee ?? 0, USUAL_ORDER_FEE) }, feeOf(built))
  return signOnce(job, built, ownAddress(job.signer, from), lastValidBlockHeight)
}

export async function signAndSendSolana(
  job: Job,
  transaction: string,
  from?: string,
): Promise<string> {
  const { lastValidBlockHeight } = await newestBlock(job.node)
  return signOnce(job, decode(transaction), ownAddress(job.signer, from), lastValidBlockHeight)
}

/** Signs any bytes but those of a transaction; both texts are base64. */
export async function signSolanaMessage(signer: Signer, message: string): Promise<string> {
  const bytes = Uint8Array.from(getBase64Encoder().encode(message))
  if (isTransaction(bytes, ownAddress(signer)))
    throw new Error('这不是一条消息,而是一笔交易,已拒绝签名')
  // With such a signature somebody else could call the address their own; see addressProof.ts.
  if (bytes[0] === 0) throw new Error('不支持签名这种内容')
  return getBase64Decoder().decode(await signer.eddsa('SOL', bytes))
}

function isTransaction(bytes: Uint8Array, signer: Address): boolean {
  try {
    return getCompiledTransactionMessageDecoder().decode(bytes).staticAccounts.includes(signer)
  } catch {
    return false
  }
}
