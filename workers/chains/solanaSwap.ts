import { address, type Instruction, isSignerRole } from '@solana/kit'
import { normalAddress } from '../../src/chains/tokenKeys'
import type { Job } from './job'
import { ensureOrderFee, orderSolana } from './solana'
import { netOf, withChecks } from './solanaChecks'
import { saysNoMore } from './solanaPlain'
import { isKnown, isPlain, MEMO_PROGRAM } from './solanaPrograms'
import {
  changesKept,
  isLasting,
  readSolana,
  trySolana,
  WRAPPED_SOL,
  WRONG_ANSWER,
} from './solanaTrial'
import type { Terms } from './terms'
import type { Sum } from './things'

/** In lamports: network fee, tips, new accounts of others, and what a bridge asks for itself. */
const MOST_BESIDE = 30_000_000n
/** The same on one chain, where no bridge asks for anything: three new accounts and the fee. */
const MOST_FEE = 8_000_000n
/** How much of a token the wallet may lose; below zero where it has to get some. */
const mostLost = (terms: Terms, mint: string) =>
  netOf(terms, mint) + (mint !== WRAPPED_SOL ? 0n : terms.gets?.length ? MOST_FEE : MOST_BESIDE)

/** What a swap has to bring, and to which address. */
export type Arrival = { chain: string; to: string; least: Sum }

/** Who may take coins to another chain: they sign only what pays themselves, and see to the arrival. */
export type Bridge = Arrival & { signers: string[] }

/** Whether such a signer gives its word, in the transaction itself, on where the coins arrive. */
function isPromised(
  instructions: readonly Instruction[],
  { signers, chain, to, least }: Bridge,
): boolean {
  const memos = instructions.filter(({ programAddress }) => programAddress === MEMO_PROGRAM)
  const [{ accounts = [], data = new Uint8Array() } = {}] = memos
  const words = new TextDecoder().decode(Uint8Array.from(data)).split(' ')
  const units = words.pop() ?? ''
  return (
    memos.length === 1 &&
    [chain, to, least.token ?? ''].every((word, place) => isSame(word, words[place])) &&
    /^\d+$/.test(units) &&
    BigInt(units) >= BigInt(least.units) &&
    accounts.some(({ address, role }) => isSignerRole(role) && signers.includes(address))
  )
}

const isSame = (one: string, other?: string) => normalAddress(one) === normalAddress(other)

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
  if (isLasting(built.message)) throw new Error(WRONG_ANSWER)
  const instructions: readonly Instruction[] = built.message.instructions
  const isKept = bridge ? isPromised(instructions, bridge) : gets.length > 0
  if (!isKept) throw new Error(WRONG_ANSWER)
  // What others have signed cannot be added to: then its own words have to bring what is bought.
  const isAlone = Object.keys(built.signatures).length === 1
  const isSafe = instructions.every((one) => isPlain(one) || (isAlone && isKnown(one)))
  const most = (mint: string) => mostLost(isAlone ? { pays } : terms, mint)
  const sums = isAlone ? pays : [...pays, ...gets]
  const mints = sums.map(({ token = WRAPPED_SOL }) => token)
  if (!isSafe || !(await saysNoMore(instructions, wallet, mints, most)))
    throw new Error(WRONG_ANSWER)
  const outcome = await trySolana(node, wire, wallet, built)
  const { lost, risks, touched } = outcome
  // What was bought may not be among the changes at all.
  const keepsTo = [
    WRAPPED_SOL,
    ...gets.map(({ token = WRAPPED_SOL }) => token),
    ...lost.keys(),
  ].every((mint) => (lost.get(mint) ?? 0n) <= mostLost(terms, mint))
  // Nobody pays with what lies elsewhere, and no check behind the swap would see it leave.
  if (risks.size || !keepsTo || changesKept(wallet, touched)) throw new Error(WRONG_ANSWER)

  // Whatever else it costs counts as its fee, of which the owner hears: accounts of others, or tips.
  const cost = (lost.get(WRAPPED_SOL) ?? 0n) - netOf(terms, WRAPPED_SOL)
  ensureOrderFee(job, Number(cost) / 1e9)
  if (!isAlone) return orderSolana(job, wire, wallet)
  // Only prices move between the trial and the chain.
  const room = (mint: string) => netOf(terms, mint) - (lost.get(mint) ?? 0n)
  const held = await withChecks(node, built, address(wallet), outcome, room)
  await trySolana(node, held, wallet) // a swap that cannot keep to it would only cost its fee
  return orderSolana(job, held, wallet)
}
