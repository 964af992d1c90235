import { NoAnswerError } from './node'
import {
  failedSimulation,
  type SimulationResult,
  TAKES_MORE,
  withDecimals,
  worstOf,
} from './simulationResult'
import { withChecksFor } from './solanaChecks'
import { type DecodedEffects, readInstructions } from './solanaInstructions'
import { isKnown, isPlain } from './solanaPrograms'
import {
  changesDeposits,
  FailsError,
  isLasting,
  readDecimals,
  readSolana,
  simulateSolana,
  tokenAccount,
  tokenOrNative,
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
  const decoded = await readSolana(node, wire)
  const outcome = await simulateSolana(node, wire, wallet, decoded, secondNode).catch((error) => {
    if (error instanceof FailsError) return null
    throw error
  })
  if (!outcome) return { transaction: wire, simulation: failedSimulation }
  const { instructions, feePayer } = decoded.message
  const mints = outcome.touched.flatMap(({ before, after }) =>
    [before, after].flatMap((account) => tokenAccount(account)?.mint ?? []),
  )
  const effects = await readInstructions(instructions, wallet, {
    mints,
    holders: outcome.recipients,
  })
  const lose = (mint: string, units: bigint) =>
    effects.lost.set(mint, (effects.lost.get(mint) ?? 0n) + units)
  if (feePayer.address === wallet) lose(WRAPPED_SOL, decoded.fee)
  const isDecoded = instructions.every(isPlain)
  // A simulation doesn't show whether a stake continues, ends, or goes to somebody else.
  if (isDecoded) outcome.risks.delete(USES_STAKE)
  // Plain instructions say all that they do, so ignore other changes that the node reports.
  if (isDecoded) for (const mint of [WRAPPED_SOL, ...mints]) lose(mint, 0n)
  for (const mint of effects.lost.keys()) outcome.lost.set(mint, outcome.lost.get(mint) ?? 0n)

  const simulated = toSimulationResult(outcome)
  if (isLasting(decoded.message)) simulated.risks.push(NEVER_EXPIRES)
  if (outcome.isDoubtful) simulated.risks.push(TAKES_MORE)
  const resultOf = (decodedEffects: DecodedEffects) =>
    addDecimals(node, worstOf(toSimulationResult(decodedEffects), simulated))
  if (isDecoded) return { transaction: wire, simulation: await resultOf(effects) }

  // The appended checks guarantee the gains of the simulation, so count the decoded losses beside
  // those.
  const lost = new Map(
    [...effects.lost].map(([mint, units]) => [mint, units + onlyGains(outcome.lost.get(mint))]),
  )
  const simulation = await resultOf({ ...effects, lost })
  // Appending instructions would invalidate the signatures of others.
  const canAdd = request.mayAdd && Object.keys(decoded.signatures).length === 1
  const terms = request.terms ?? termsOf(simulation)
  const withChecksAppended =
    canAdd &&
    (await withChecksFor(terms, node, decoded, wallet, outcome).catch(ignoreUnlessOffline))
  const isFullyChecked =
    withChecksAppended &&
    instructions.every((instruction) => isPlain(instruction) || isKnown(instruction)) &&
    !changesDeposits(wallet, outcome.touched)
  if (isFullyChecked) return { transaction: withChecksAppended, simulation }
  const { risks, ...result } = await resultOf(effects)
  return {
    transaction: withChecksAppended || wire,
    simulation: { ...result, risks: [...new Set([...risks, TAKES_MORE])] },
  }
}

const onlyGains = (units = 0n) => (units < 0n ? units : 0n)

const NEVER_EXPIRES = '签名后不会过期,对方可以等你有更多资产时再发出'

const toSimulationResult = ({
  lost,
  approvals,
  recipients,
  risks,
}: DecodedEffects): SimulationResult => ({
  changes: [...lost].map(([mint, units]) => ({
    token: tokenOrNative(mint),
    units: String(-units),
  })),
  approvals,
  recipients: [...recipients],
  risks: [...risks],
})

/** Lets the caller continue without the checks if they don't fit, or if a program has to come last. */
function ignoreUnlessOffline(error: unknown): undefined {
  if (error instanceof NoAnswerError) throw error
}

/** Removes amounts of 0 and adds the decimals. */
async function addDecimals(
  node: string,
  { changes, approvals = [], ...simulation }: SimulationResult,
) {
  const nonZero = changes.filter(({ units }) => units !== '0')
  const mints = [...nonZero, ...approvals].flatMap(({ token }) => token ?? [])
  const decimals = await readDecimals(node, mints)
  const result = { ...simulation, changes: nonZero, approvals }
  return withDecimals(result, ({ token = WRAPPED_SOL }) => decimals.get(token) ?? 0)
}
