/*
 * Builds Solana transactions and messages in the page and hands them to a connected wallet,
 * reducing the outcome to a plain value a test can compare. Calls that reach the chain go from an
 * instruction builder through prepare, which compiles an unsigned transaction, to send, where the
 * wallet signs and broadcasts. signSwap shares prepare but stops after signing. The two balance
 * functions read from the RPC node instead, so they show what really arrived. No session is kept
 * here: the functions that need the wallet connect again on each call.
 */
import { ed25519 } from '@noble/curves/ed25519.js'
import {
  AccountRole,
  type Address,
  address,
  appendTransactionMessageInstructions,
  compileTransaction,
  createNoopSigner,
  createSolanaRpc,
  createTransactionMessage,
  getBase58Decoder,
  getTransactionEncoder,
  type Instruction,
  pipe,
  setTransactionMessageFeePayer,
  setTransactionMessageLifetimeUsingBlockhash,
} from '@solana/kit'
import { getTransferSolInstruction } from '@solana-program/system'
import {
  AuthorityType,
  findAssociatedTokenPda,
  getApproveInstruction,
  getCreateAssociatedTokenIdempotentInstruction,
  getSetAuthorityInstruction,
  getSyncNativeInstruction,
  TOKEN_PROGRAM_ADDRESS,
} from '@solana-program/token'
import { connectWallet } from './wallets'

const rpc = createSolanaRpc(`${location.origin}/chain/sol`)
const USDC = address('EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v')
const WRAPPED_SOL = address('So11111111111111111111111111111111111111112')

/**
 * The lookup asks for one feature, but signMessage and send use others of the same wallet, so that
 * wallet must offer these too.
 */
const connect = () => connectWallet('solana:signTransaction')

async function tokenAccountOf(owner: Address, mint: Address) {
  const tokenProgram = TOKEN_PROGRAM_ADDRESS
  // The address is derived from owner, program and mint alone. The chain isn't asked, so the
  // account may not exist yet.
  const [ata] = await findAssociatedTokenPda({ owner, mint, tokenProgram })
  return ata
}

/** Returns whether the wallet's signature is valid. */
export async function signMessage(text: string) {
  const { features, account } = await connect()
  const message = new TextEncoder().encode(text)
  // The wallet takes a list of inputs and returns a list of outputs, so one input means one result
  // to unpack.
  const [{ signature }] = await features['solana:signMessage'].signMessage({ message, account })
  // Checks against the bytes the site sent, so a signature over an altered message doesn't pass.
  return ed25519.verify(signature, message, account.publicKey)
}

/**
 * The owner is known only after connecting, so callers pass a function instead of finished
 * instructions.
 */
type CreateInstructions = (owner: Address) => Promise<Instruction[]>

async function prepare(createInstructions: CreateInstructions) {
  const { features, account } = await connect()
  const owner = address(account.address)
  // Neither request needs the other's result, so they run together. If one fails, nothing is sent
  // to the wallet.
  const [{ value }, instructions] = await Promise.all([
    rpc.getLatestBlockhash().send(),
    createInstructions(owner),
  ])
  // Compiling needs the fee payer and the blockhash, which limits how long the transaction stays
  // valid.
  const message = pipe(
    createTransactionMessage({ version: 0 }),
    (draft) => setTransactionMessageFeePayer(owner, draft),
    (draft) => setTransactionMessageLifetimeUsingBlockhash(value, draft),
    (draft) => appendTransactionMessageInstructions(instructions, draft),
  )
  // The wallet expects serialized bytes. Nobody has signed at this point, so the signature slots
  // are still empty.
  const transaction = new Uint8Array(getTransactionEncoder().encode(compileTransaction(message)))
  return { features, input: { transaction, account, chain: 'solana:mainnet' } }
}

async function send(createInstructions: CreateInstructions) {
  const { features, input } = await prepare(createInstructions)
  const [sent] = await features['solana:signAndSendTransaction'].signAndSendTransaction(input)
  return getBase58Decoder().decode(sent.signature)
}

/**
 * The no-op signer only marks the owner as a required signer; the real signature comes from the
 * wallet. With 1_000_000 lamports this pays 0.001 SOL.
 */
export const pay = (to: string, lamports: number) =>
  send(async (owner) => [
    getTransferSolInstruction({
      source: createNoopSigner(owner),
      destination: address(to),
      amount: lamports,
    }),
  ])

/**
 * Each number becomes one byte of instruction data, so values must stay within 0 to 255. The swap
 * below sends the two bytes 9 and 1.
 */
const callProgram =
  (program: string, ...data: number[]): CreateInstructions =>
  async (owner) => [
    {
      programAddress: address(program),
      accounts: [{ address: owner, role: AccountRole.READONLY_SIGNER }],
      data: Uint8Array.from(data),
    },
  ]
/** Calls the program of a well-known exchange. */
const swapInstructions = callProgram('675kPX9MHTjS2zt1qfr1NYHuzeLXfQM9H24wFSUt1Mp8', 9, 1)

export const swap = () => send(swapInstructions)
/** Calls a program that could behave differently on the chain than in the simulation. */
export const call = () => send(callProgram('Memo1UhkJRfHyvLMcVucJwxXeuD728EqVDDwQDxFMNo', 1))

/** Only signs: the site would broadcast the transaction itself. */
export async function signSwap(times = 1) {
  const { features, input } = await prepare(swapInstructions)
  // With times = 3 the wallet gets three identical transactions in a single request.
  const inputs = Array.from({ length: times }, () => input)
  const [{ signedTransaction }] = await features['solana:signTransaction'].signTransaction(
    ...inputs,
  )
  return signedTransaction.length
}

/** Converts SOL to wrapped SOL, which is a token. */
export const wrap = (lamports: number) =>
  send(async (owner) => {
    const payer = createNoopSigner(owner)
    const ata = await tokenAccountOf(owner, WRAPPED_SOL)
    // The order matters: the account must exist before it is funded, and the sync must follow the
    // transfer, because it sets the token amount from the lamports then held. Creation is
    // idempotent, so wrapping twice works.
    return [
      getCreateAssociatedTokenIdempotentInstruction({ payer, ata, owner, mint: WRAPPED_SOL }),
      getTransferSolInstruction({ source: payer, destination: ata, amount: lamports }),
      getSyncNativeInstruction({ account: ata }),
    ]
  })

/**
 * The result is a decimal string in SOL, not lamports: 1_500_000_000 lamports read as "1.5". The
 * request fails if the token account doesn't exist.
 */
export async function wrappedBalance() {
  const { account } = await connect()
  const ata = await tokenAccountOf(address(account.address), WRAPPED_SOL)
  return (await rpc.getTokenAccountBalance(ata).send()).value.uiAmountString
}

/** Approves unlimited spending by a thief, and transfers the right to close the account. */
export const steal = (thief: string) =>
  send(async (owner) => {
    const authority = createNoopSigner(owner)
    const account = await tokenAccountOf(owner, USDC)
    // Both instructions share one transaction, so they take effect together or not at all. The
    // amount is the largest 64-bit value, 18446744073709551615.
    return [
      getApproveInstruction({
        source: account,
        delegate: address(thief),
        owner: authority,
        amount: 2n ** 64n - 1n,
      }),
      getSetAuthorityInstruction({
        owned: account,
        owner: authority,
        authorityType: AuthorityType.CloseAccount,
        newAuthority: address(thief),
      }),
    ]
  })

/**
 * The node returns a bigint of lamports. Number keeps it exact up to 2^53 - 1.
 */
export const balance = async (owner: string) =>
  Number((await rpc.getBalance(address(owner)).send()).value)
