import {
  type Address,
  address,
  appendTransactionMessageInstructions,
  compileTransaction,
  compressTransactionMessageUsingAddressLookupTables,
  createNoopSigner,
  getBase64EncodedWireTransaction,
  getTransactionMessageComputeUnitLimit,
  type Instruction,
  isTransactionWithinSizeLimit,
  setTransactionMessageComputeUnitLimit,
} from '@solana/kit'
import { getTransferSolInstruction } from '@solana-program/system'
import { getRevokeInstruction, getTransferCheckedInstruction } from '@solana-program/token'
import type { Job } from './job'
import { orderSolana } from './solana'
import { saysNoMore } from './solanaPlain'
import {
  decimalsOf,
  isHiding,
  isLasting,
  type ReadSolana,
  readSolana,
  SYSTEM_PROGRAM,
  TOKEN_PROGRAMS,
  type Touched,
  tokenAccount,
  trySolana,
  WRAPPED_SOL,
  WRONG_ANSWER,
} from './solanaTrial'
import type { Terms } from './terms'
import type { Sum } from './things'

/**
 * They do on the chain what they did in a trial. Any other could tell a trial from the chain, and there
 * take whatever the wallet's signature lets it.
 */
const PLAIN_PROGRAMS = [
  SYSTEM_PROGRAM,
  ...TOKEN_PROGRAMS,
  'ATokenGPvbdGVxr1b2hvZbsiqW5xWH25efTNsLJA8knL',
  'ComputeBudget111111111111111111111111111111',
]

/** In lamports: network fee, tips, new accounts of others, and what a bridge asks for itself. */
const MOST_BESIDE = 30_000_000n
/** The same on one chain, where no bridge asks for anything: three new accounts and the fee. */
const MOST_FEE = 8_000_000n
/** More computing than a closing check ever needs. */
const CHECK_UNITS = 10_000

/** Without a mint it is the coin itself, and the wrapped coin counts like it. */
const unitsOf = (sums: Sum[], mint: string) =>
  sums
    .filter(({ token = WRAPPED_SOL }) => token === mint)
    .reduce((total, { units }) => total + BigInt(units), 0n)

/** How much of a token the wallet may lose; below zero where it has to get some. */
function mostLost({ pays, gets = [] }: Terms, mint: string): bigint {
  const beside = gets.length > 0 ? MOST_FEE : MOST_BESIDE
  return unitsOf(pays, mint) - unitsOf(gets, mint) + (mint === WRAPPED_SOL ? beside : 0n)
}

/**
 * Instructions that fail, and the transaction with them, unless the wallet still has what it must: it
 * pays all of that to itself. Nobody else keeps a right to spend.
 */
async function closingChecks(node: string, terms: Terms, wallet: Address, touched: Touched[]) {
  const authority = createNoopSigner(wallet)
  const checks: Instruction[] = []
  let coins = -mostLost(terms, WRAPPED_SOL)
  for (const { address: place, before, after } of touched) {
    const [old, now] = [tokenAccount(before), tokenAccount(after)]
    // An account that is closed gives its coins to the wallet.
    if (place === wallet || (old?.owner === wallet && !now)) coins += BigInt(before?.lamports ?? 0)
    if (!after || now?.owner !== wallet) continue
    const had = old?.amount ?? 0n
    const most = mostLost(terms, now.mint)
    const least = had - (most < 0n && now.amount <= had ? 0n : most)
    const source = address(place)
    const programAddress = address(after.owner)
    const transfer = {
      source,
      mint: now.mint,
      destination: source,
      authority,
      amount: least > 0n ? least : 0n,
      decimals: await decimalsOf(node, now.mint),
    }
    checks.push(
      getTransferCheckedInstruction(transfer, { programAddress }),
      getRevokeInstruction({ source, owner: authority }, { programAddress }),
    )
  }
  const amount = coins > 0n ? coins : 0n
  return [...checks, getTransferSolInstruction({ source: authority, destination: wallet, amount })]
}

function append(checks: Instruction[], { message, tables }: ReadSolana): string {
  const units = getTransactionMessageComputeUnitLimit(message)
  const limit = units && units + CHECK_UNITS * checks.length
  const whole = appendTransactionMessageInstructions(
    checks,
    setTransactionMessageComputeUnitLimit(limit, message),
  )
  const transaction = compileTransaction(
    whole.version === 0 ? compressTransactionMessageUsingAddressLookupTables(whole, tables) : whole,
  )
  if (!isTransactionWithinSizeLimit(transaction)) throw new Error(WRONG_ANSWER)
  return getBase64EncodedWireTransaction(transaction)
}

type Order = {
  /** The transaction that a swap service built. */
  wire: string
  wallet: string
  /** One payment, and what it has to bring at once; nothing where that comes later, from elsewhere. */
  terms: Terms
}

/** Signs a swap that takes what was typed and brings what was agreed to, on the chain as in a trial. */
export async function swapSolana(job: Job, { wire, wallet, terms }: Order) {
  const { node } = job
  const { pays, gets = [] } = terms
  const built = await readSolana(node, wire)
  // A lasting one could still be sent when it is long forgotten.
  if (isLasting(built.message) || isHiding(built.message)) throw new Error(WRONG_ANSWER)
  const mint = address(pays[0]?.token ?? WRAPPED_SOL)
  const most = {
    mint,
    units: unitsOf(pays, mint),
    lamports: unitsOf(pays, WRAPPED_SOL) + MOST_BESIDE,
  }
  const { instructions } = built.message
  if (!(await saysNoMore(instructions, address(wallet), most))) throw new Error(WRONG_ANSWER)
  const { lost, risks, touched } = await trySolana(node, wire, wallet, built)
  // What was bought may not be among the changes at all.
  const bought = gets.map(({ token = WRAPPED_SOL }) => token)
  const mints = new Set([WRAPPED_SOL, ...bought, ...lost.keys()])
  const keepsTo = [...mints].every((mint) => (lost.get(mint) ?? 0n) <= mostLost(terms, mint))
  if (risks.size || !keepsTo) throw new Error(WRONG_ANSWER)

  let signed = wire
  if (Object.keys(built.signatures).length === 1) {
    signed = append(await closingChecks(node, terms, address(wallet), touched), built)
    await trySolana(node, signed, wallet) // a swap that cannot keep to it would only cost its fee
  } else if (
    // What others have signed cannot be added to.
    instructions.some(({ programAddress }) => !PLAIN_PROGRAMS.includes(programAddress))
  ) {
    throw new Error(WRONG_ANSWER)
  }
  return orderSolana(job, signed, wallet)
}
