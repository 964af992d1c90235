import { bytesToHex } from '@noble/hashes/utils.js'
import type { Instruction } from '@solana/kit'
import { type Arrival, isRouterCall, matchesArrival, type Router } from './arrival'
import type { Job } from './job'
import { ensureOrderFee, orderSolana } from './solana'
import { netOf, withChecksFor } from './solanaChecks'
import { staysWithinTerms } from './solanaInstructions'
import { isKnown, isPlain } from './solanaPrograms'
import {
  changesKept,
  isLasting,
  readSolana,
  simulateSolana,
  WRAPPED_SOL,
  WRONG_ANSWER,
} from './solanaSimulation'
import type { Terms } from './terms'

/** In lamports: network fee, tips, new accounts of others, and what a bridge asks for itself. */
const MAX_BESIDE = 30_000_000n
/** The same on one chain, where no bridge asks for anything: three new accounts and the fee. */
const MAX_FEE = 8_000_000n
/** How much of a token the wallet may lose; below zero where it has to get some. */
const mostLost = (terms: Terms, mint: string) =>
  netOf(terms, mint) + (mint !== WRAPPED_SOL ? 0n : terms.gets?.length ? MAX_FEE : MAX_BESIDE)

/** Where coins arrive on another chain, and the programs that may take them there. */
export type Bridge = Arrival & { programs: Router[] }

/** Whether an instruction has such a program bring all that it takes to where it was agreed. */
function isBridged(
  { programAddress, data = new Uint8Array() }: Instruction,
  { programs, ...arrival }: Bridge,
): boolean {
  const bytes = bytesToHex(Uint8Array.from(data))
  /** `73.32` are the 32 bytes from byte 73 on. */
  function read(place: string): bigint {
    const [start = 0, length = 0] = place.split('.').map(Number)
    const found = bytes.slice(2 * start, 2 * (start + length))
    return found.length === 2 * length ? BigInt(`0x${found}`) : -1n
  }
  return programs.some(
    (program) =>
      isRouterCall(program, programAddress, bytes) && matchesArrival(program, 'SOL', arrival, read),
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
  /** Of another operator. */
  secondNode?: string
}

/** Signs a swap that takes what was typed and brings what was agreed to, on the chain as in a trial. */
export async function swapSolana(job: Job, { wire, wallet, terms, bridge, secondNode }: Order) {
  const { node } = job
  const { pays, gets = [] } = terms
  const built = await readSolana(node, wire)
  // A lasting one could still be sent when it is long forgotten.
  if (isLasting(built.message)) throw new Error(WRONG_ANSWER)
  const instructions: readonly Instruction[] = built.message.instructions
  // What others have signed cannot be added to: then its own words have to bring what is bought.
  const isAlone = Object.keys(built.signatures).length === 1
  const goesOn = (one: Instruction) => !!bridge && isBridged(one, bridge)
  const isKept = bridge ? instructions.some(goesOn) : gets.length > 0
  const isSafe = instructions.every(
    (one) => isPlain(one) || (bridge ? goesOn(one) : isAlone && isKnown(one)),
  )
  // Nobody but the bridge takes what is to arrive elsewhere.
  const said = bridge ? { pays: [] } : isAlone ? { pays } : terms
  const most = (mint: string) => mostLost(said, mint)
  const sums = isAlone ? pays : [...pays, ...gets]
  const mints = sums.map(({ token = WRAPPED_SOL }) => token)
  if (!isKept || !isSafe || !(await staysWithinTerms(instructions, wallet, mints, most)))
    throw new Error(WRONG_ANSWER)
  const outcome = await simulateSolana(node, wire, wallet, built, secondNode)
  const { lost, risks, touched, isDoubtful } = outcome
  // What was bought may not be among the changes at all.
  const keepsTo = [
    WRAPPED_SOL,
    ...gets.map(({ token = WRAPPED_SOL }) => token),
    ...lost.keys(),
  ].every((mint) => (lost.get(mint) ?? 0n) <= mostLost(terms, mint))
  // Nobody pays with what lies elsewhere, and no check behind the swap would see it leave.
  const others = touched.filter(
    ({ before }) => !bridge?.programs.some((program) => program.address === before?.owner),
  )
  if (isDoubtful || risks.size || !keepsTo || changesKept(wallet, others))
    throw new Error(WRONG_ANSWER)

  // Whatever else it costs counts as its fee, of which the owner hears: accounts of others, or tips.
  const cost = (lost.get(WRAPPED_SOL) ?? 0n) - netOf(terms, WRAPPED_SOL)
  ensureOrderFee(job, Number(cost) / 1e9)
  if (!isAlone) return orderSolana(job, wire, wallet)
  const held = await withChecksFor(terms, node, built, wallet, outcome)
  return orderSolana(job, held, wallet)
}
