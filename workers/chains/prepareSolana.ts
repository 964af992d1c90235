import { NoAnswerError } from './node'
import {
  failedSimulation,
  type SimulationResult,
  TAKES_MORE,
  withDecimals,
  worstOf,
} from './simulationResult'
import { withChecksFor } from './solanaChecks'
import { readInstructions, type Said } from './solanaInstructions'
import { isKnown, isPlain } from './solanaPrograms'
import {
  changesKept,
  coinOr,
  FailsError,
  isLasting,
  readDecimals,
  readSolana,
  simulateSolana,
  tokenAccount,
  USES_STAKE,
  WRAPPED_SOL,
} from './solanaSimulation'
import { type Terms, termsOf } from './terms'

type Request = {
  wire: string
  wallet: string
  /**
   * Whether checks may be appended. True if the wallet sends the transaction itself or the site
   * accepts a changed one.
   */
  mayAdd?: boolean
  /** Absent while the sheet is being prepared. */
  terms?: Terms
  /** Node of another operator. */
  secondNode?: string
}

/**
 * Returns what a site's transaction does to a wallet, and a version of the transaction that can do no more.
 *
 * Plain instructions are decoded. Any other program could detect the simulation, and use the wallet's signature
 * for something else on chain. Appended checks therefore protect the wallet's coins and tokens. Only with known
 * programs do they cover everything; transactions with others get a warning.
 */
export async function prepareSolana(node: string, request: Request) {
  const { wire, wallet, secondNode } = request
  const built = await readSolana(node, wire)
  const outcome = await simulateSolana(node, wire, wallet, built, secondNode).catch((error) => {
    if (error instanceof FailsError) return null
    throw error
  })
  if (!outcome) return { transaction: wire, simulation: failedSimulation }
  const { instructions, feePayer } = built.message
  const mints = outcome.touched.flatMap(({ before, after }) =>
    [before, after].flatMap((account) => tokenAccount(account)?.mint ?? []),
  )
  const said = await readInstructions(instructions, wallet, { mints, holders: outcome.recipients })
  const lose = (mint: string, units: bigint) =>
    said.lost.set(mint, (said.lost.get(mint) ?? 0n) + units)
  if (feePayer.address === wallet) lose(WRAPPED_SOL, built.fee)
  const isRead = instructions.every(isPlain)
  // A simulation doesn't show whether a stake continues, ends, or goes to somebody else.
  if (isRead) outcome.risks.delete(USES_STAKE)
  // Plain instructions say all that they do, so ignore other changes that the node reports.
  if (isRead) for (const mint of [WRAPPED_SOL, ...mints]) lose(mint, 0n)
  for (const mint of said.lost.keys()) outcome.lost.set(mint, outcome.lost.get(mint) ?? 0n)

  const tried = asForeseen(outcome)
  if (isLasting(built.message)) tried.risks.push(LASTS)
  if (outcome.isDoubtful) tried.risks.push(TAKES_MORE)
  const shown = (words: Said) => inFigures(node, worstOf(asForeseen(words), tried))
  if (isRead) return { transaction: wire, simulation: await shown(said) }

  // The appended checks guarantee the gains of the simulation, so count the decoded losses beside
  // those.
  const lost = new Map(
    [...said.lost].map(([mint, units]) => [mint, units + atMostNone(outcome.lost.get(mint))]),
  )
  const simulation = await shown({ ...said, lost })
  // Appending instructions would invalidate the signatures of others.
  const canAdd = request.mayAdd && Object.keys(built.signatures).length === 1
  const terms = request.terms ?? termsOf(simulation)
  const held =
    canAdd && (await withChecksFor(terms, node, built, wallet, outcome).catch(unlessSilent))
  const isHeld =
    held &&
    instructions.every((one) => isPlain(one) || isKnown(one)) &&
    !changesKept(wallet, outcome.touched)
  if (isHeld) return { transaction: held, simulation }
  const { risks, ...open } = await shown(said)
  return {
    transaction: held || wire,
    simulation: { ...open, risks: [...new Set([...risks, TAKES_MORE])] },
  }
}

const atMostNone = (units = 0n) => (units < 0n ? units : 0n)

const LASTS = '签名后不会过期,对方可以等你有更多资产时再发出'

const asForeseen = ({ lost, approvals, recipients, risks }: Said): SimulationResult => ({
  changes: [...lost].map(([mint, units]) => ({ token: coinOr(mint), units: String(-units) })),
  approvals,
  recipients: [...recipients],
  risks: [...risks],
})

/** Continues without the checks if they don't fit, or if a program has to come last. */
function unlessSilent(error: unknown): undefined {
  if (error instanceof NoAnswerError) throw error
}

/** Removes amounts of 0 and adds the decimals. */
async function inFigures(
  node: string,
  { changes, approvals = [], ...simulation }: SimulationResult,
) {
  const moved = changes.filter(({ units }) => units !== '0')
  const named = [...moved, ...approvals].flatMap(({ token }) => token ?? [])
  const decimals = await readDecimals(node, named)
  const whole = { ...simulation, changes: moved, approvals }
  return withDecimals(whole, ({ token = WRAPPED_SOL }) => decimals.get(token) ?? 0)
}
