import { address } from '@solana/kit'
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

/** In lamports: network fee, tips, new accounts of others, and what a bridge asks for itself. */
const MOST_BESIDE = 30_000_000n
/** The same on one chain, where no bridge asks for anything: three new accounts and the fee. */
const MOST_FEE = 8_000_000n
/** How much of a token the wallet may lose; below zero where it has to get some. */
const mostLost = (terms: Terms, mint: string) =>
  netOf(terms, mint) + (mint !== WRAPPED_SOL ? 0n : terms.gets?.length ? MOST_FEE : MOST_BESIDE)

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
