import { address, type Instruction, isSignerRole } from '@solana/kit'
import type { Job } from './job'
import { orderSolana } from './solana'
import { netOf, unitsOf, withChecks } from './solanaChecks'
import { keptThings } from './solanaKept'
import { saysNoMore } from './solanaPlain'
import {
  isHiding,
  isLasting,
  PLAIN_PROGRAMS,
  readSolana,
  trySolana,
  WRAPPED_SOL,
  WRONG_ANSWER,
} from './solanaTrial'
import type { Terms } from './terms'

export const MEMO_PROGRAM = 'MemoSq4gqABAXKb96qnH8TysNcWxMyWCqXgDLGmfcHr'

/** In lamports: network fee, tips, new accounts of others, and what a bridge asks for itself. */
const MOST_BESIDE = 30_000_000n
/** The same on one chain, where no bridge asks for anything: three new accounts and the fee. */
const MOST_FEE = 8_000_000n
/** How much of a token the wallet may lose; below zero where it has to get some. */
const mostLost = (terms: Terms, mint: string) =>
  netOf(terms, mint) + (mint !== WRAPPED_SOL ? 0n : terms.gets?.length ? MOST_FEE : MOST_BESIDE)

/** What buys coins on another chain, and who may take them there. */
export type Bridge = {
  /** They sign only what pays themselves, and see to it that the coins arrive. */
  signers: string[]
  /** Chain and address. */
  to: string
}

/** Whether such a signer gives its word, in the transaction itself, on where the coins arrive. */
function isPromised(instructions: readonly Instruction[], { signers, to }: Bridge): boolean {
  const memos = instructions.filter(({ programAddress }) => programAddress === MEMO_PROGRAM)
  return (
    memos.length === 1 &&
    memos.every(
      ({ accounts = [], data = new Uint8Array() }) =>
        new TextDecoder().decode(Uint8Array.from(data)) === to &&
        accounts.some(({ address, role }) => isSignerRole(role) && signers.includes(address)),
    )
  )
}

type Order = {
  /** The transaction that a swap service built. */
  wire: string
  wallet: string
  /** One payment, and what it has to bring at once. */
  terms: Terms
  /** Where what it brings comes later, on another chain. */
  bridge?: Bridge
}

/** Signs a swap that takes what was typed and brings what was agreed to, on the chain as in a trial. */
export async function swapSolana(job: Job, { wire, wallet, terms, bridge }: Order) {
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
  const isKept = bridge ? isPromised(instructions, bridge) : gets.length > 0
  if (!isKept) throw new Error(WRONG_ANSWER)
  if (!(await saysNoMore(instructions, address(wallet), most))) throw new Error(WRONG_ANSWER)
  // Nobody pays with what lies elsewhere, and no check behind the swap would see it leave.
  const { deposits, positions } = await keptThings(node, wallet, instructions)
  const isSwapped = (token: string) => [...pays, ...gets].some((sum) => sum.token === token)
  if (deposits.size || ![...positions.values()].every(isSwapped)) throw new Error(WRONG_ANSWER)
  const outcome = await trySolana(node, wire, wallet, built)
  const { lost, risks } = outcome
  // What was bought may not be among the changes at all.
  const bought = gets.map(({ token = WRAPPED_SOL }) => token)
  const mints = new Set([WRAPPED_SOL, ...bought, ...lost.keys()])
  const keepsTo = [...mints].every((mint) => (lost.get(mint) ?? 0n) <= mostLost(terms, mint))
  if (risks.size || !keepsTo) throw new Error(WRONG_ANSWER)

  let signed = wire
  if (Object.keys(built.signatures).length === 1) {
    const room = (mint: string) => mostLost(terms, mint) - (lost.get(mint) ?? 0n)
    signed = await withChecks(node, built, address(wallet), outcome, room)
    await trySolana(node, signed, wallet) // a swap that cannot keep to it would only cost its fee
  } else if (
    // What others have signed cannot be added to.
    instructions.some(({ programAddress }) => !PLAIN_PROGRAMS.includes(programAddress))
  ) {
    throw new Error(WRONG_ANSWER)
  }
  return orderSolana(job, signed, wallet)
}
