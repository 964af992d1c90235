import { bytesToHex } from '@noble/hashes/utils.js'
import type { Instruction } from '@solana/kit'
import { type Arrival, isRouterCall, matchesArrival, type Router } from './arrival'
import type { Job } from './job'
import { ensureOrderFee, orderSolana } from './solana'
import { netOf, withChecksFor } from './solanaChecks'
import { staysWithinTerms } from './solanaInstructions'
import { isKnown, isPlain } from './solanaPrograms'
import {
  changesDeposits,
  INVALID_RESPONSE,
  isLasting,
  readSolana,
  simulateSolana,
  WRAPPED_SOL,
} from './solanaSimulation'
import type { Terms } from './terms'

/** In lamports. Limit for network fee, tips, new accounts of others, and the bridge's own fee. */
const MAX_BRIDGE_COSTS = 30_000_000n
/** In lamports. Limit without a bridge: three new accounts and the network fee. */
const MAX_FEE = 8_000_000n
/**
 * Returns how much of a token the wallet may lose. A negative amount is the least that it has to
 * gain.
 */
const maxLoss = (terms: Terms, mint: string) =>
  netOf(terms, mint) + (mint !== WRAPPED_SOL ? 0n : terms.gets?.length ? MAX_FEE : MAX_BRIDGE_COSTS)

/** The recipient on another chain, and the programs that may bridge the coins. */
export type Bridge = Arrival & { programs: Router[] }

/** Whether an instruction bridges everything to the confirmed recipient. */
function isBridged(
  { programAddress, data = new Uint8Array() }: Instruction,
  { programs, ...arrival }: Bridge,
): boolean {
  const bytes = bytesToHex(Uint8Array.from(data))
  /** `73.32` means 32 bytes from offset 73. */
  function read(range: string): bigint {
    const [start = 0, length = 0] = range.split('.').map(Number)
    const found = bytes.slice(2 * start, 2 * (start + length))
    return found.length === 2 * length ? BigInt(`0x${found}`) : -1n
  }
  return programs.some(
    (program) =>
      isRouterCall(program, programAddress, bytes) && matchesArrival(program, 'SOL', arrival, read),
  )
}

type Order = {
  /** The transaction of the swap service. */
  wire: string
  wallet: string
  /** The payment, and what it has to bring in the same transaction. */
  terms: Terms
  /** Set if the bought coins arrive on another chain. */
  bridge?: Bridge
  /** Node of another operator. */
  secondNode?: string
}

/**
 * Signs a swap that takes the typed amount and brings the confirmed one, on chain as well as in the
 * simulation.
 */
export async function swapSolana(
  job: Job,
  { wire: transaction, wallet, terms, bridge, secondNode }: Order,
) {
  const { node } = job
  const { pays, gets = [] } = terms
  const decoded = await readSolana(node, transaction)
  // It could still be sent long after the user has forgotten it.
  if (isLasting(decoded.message)) throw new Error(INVALID_RESPONSE)
  const instructions: readonly Instruction[] = decoded.message.instructions
  // Checks can't be appended if others have signed. The instructions themselves then have to bring
  // the bought amount.
  const isAlone = Object.keys(decoded.signatures).length === 1
  const isBridgeCall = (instruction: Instruction) => !!bridge && isBridged(instruction, bridge)
  const hasGuaranteedResult = bridge ? instructions.some(isBridgeCall) : gets.length > 0
  const isSafe = instructions.every(
    (instruction) =>
      isPlain(instruction) ||
      (bridge ? isBridgeCall(instruction) : isAlone && isKnown(instruction)),
  )
  // In a bridge payment, nothing but the bridge may take the coins.
  const decodedTerms = bridge ? { pays: [] } : isAlone ? { pays } : terms
  const maxDecodedLoss = (mint: string) => maxLoss(decodedTerms, mint)
  const amounts = isAlone ? pays : [...pays, ...gets]
  const mints = amounts.map(({ token = WRAPPED_SOL }) => token)
  if (
    !hasGuaranteedResult ||
    !isSafe ||
    !(await staysWithinTerms(instructions, wallet, mints, maxDecodedLoss))
  )
    throw new Error(INVALID_RESPONSE)
  const outcome = await simulateSolana(node, transaction, wallet, decoded, secondNode)
  const { lost, risks, touched, isDoubtful } = outcome
  // The bought token may be missing from the changes.
  const isWithinLimits = [
    WRAPPED_SOL,
    ...gets.map(({ token = WRAPPED_SOL }) => token),
    ...lost.keys(),
  ].every((mint) => (lost.get(mint) ?? 0n) <= maxLoss(terms, mint))
  // A swap never pays with assets in other programs, and the appended checks wouldn't protect
  // those.
  const unbridged = touched.filter(
    ({ before }) => !bridge?.programs.some((program) => program.address === before?.owner),
  )
  if (isDoubtful || risks.size || !isWithinLimits || changesDeposits(wallet, unbridged))
    throw new Error(INVALID_RESPONSE)

  // Other costs, such as new accounts or tips, count as the fee, which the user has to confirm.
  const cost = (lost.get(WRAPPED_SOL) ?? 0n) - netOf(terms, WRAPPED_SOL)
  ensureOrderFee(job, Number(cost) / 1e9)
  if (!isAlone) return orderSolana(job, transaction, wallet)
  const checkedTransaction = await withChecksFor(terms, node, decoded, wallet, outcome)
  return orderSolana(job, checkedTransaction, wallet)
}
