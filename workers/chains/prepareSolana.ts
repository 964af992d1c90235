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
  /** Whether anything may be added to it: the wallet passes it on, or the page takes what it gets. */
  mayAdd?: boolean
  /** What its owner has agreed to, as soon as that is known. */
  terms?: Terms
  /** Of another operator. */
  secondNode?: string
}

/**
 * What a page's transaction does to a wallet, and the form of it that can do no more.
 *
 * Whatever says by itself all that it does is shown by its words. Any other program could tell a trial from
 * the chain, and there use the wallet's signature for what it likes: closing checks leave the wallet its
 * coins and tokens. Only of programs that are known do they hold everything; of others nobody can tell.
 */
export async function prepareSolana(node: string, request: Request) {
  const { wire, wallet, secondNode } = request
  const built = await readSolana(node, wire)
  const outcome = await simulateSolana(node, wire, wallet, built, secondNode).catch((error) => {
    if (error instanceof FailsError) return null
    throw error
  })
  if (!outcome) return { transaction: wire, foreseen: failedSimulation }
  const { instructions, feePayer } = built.message
  const mints = outcome.touched.flatMap(({ before, after }) =>
    [before, after].flatMap((account) => tokenAccount(account)?.mint ?? []),
  )
  const said = await readInstructions(instructions, wallet, { mints, holders: outcome.recipients })
  const lose = (mint: string, units: bigint) =>
    said.lost.set(mint, (said.lost.get(mint) ?? 0n) + units)
  if (feePayer.address === wallet) lose(WRAPPED_SOL, built.fee)
  const isRead = instructions.every(isPlain)
  // By a trial nobody can tell whether a stake goes on, ends, or goes to somebody else.
  if (isRead) outcome.risks.delete(USES_STAKE)
  // Nothing comes of which such words don't tell, whatever a node shows.
  if (isRead) for (const mint of [WRAPPED_SOL, ...mints]) lose(mint, 0n)
  for (const mint of said.lost.keys()) outcome.lost.set(mint, outcome.lost.get(mint) ?? 0n)

  const tried = asForeseen(outcome)
  if (isLasting(built.message)) tried.risks.push(LASTS)
  if (outcome.isDoubtful) tried.risks.push(TAKES_MORE)
  const shown = (words: Said) => inFigures(node, worstOf(asForeseen(words), tried))
  if (isRead) return { transaction: wire, foreseen: await shown(said) }

  // Checks see to it that as much comes as in the trial: what words take away counts beside that.
  const lost = new Map(
    [...said.lost].map(([mint, units]) => [mint, units + atMostNone(outcome.lost.get(mint))]),
  )
  const foreseen = await shown({ ...said, lost })
  // What others sign cannot be added to.
  const canAdd = request.mayAdd && Object.keys(built.signatures).length === 1
  const terms = request.terms ?? termsOf(foreseen)
  const held =
    canAdd && (await withChecksFor(terms, node, built, wallet, outcome).catch(unlessSilent))
  const isHeld =
    held &&
    instructions.every((one) => isPlain(one) || isKnown(one)) &&
    !changesKept(wallet, outcome.touched)
  if (isHeld) return { transaction: held, foreseen }
  const { risks, ...open } = await shown(said)
  return {
    transaction: held || wire,
    foreseen: { ...open, risks: [...new Set([...risks, TAKES_MORE])] },
  }
}

const atMostNone = (units = 0n) => (units < 0n ? units : 0n)

const LASTS = '签名后不会过期,对方可以等你有更多资产时再发出'

const asForeseen = ({ lost, rights, recipients, risks }: Said): SimulationResult => ({
  changes: [...lost].map(([mint, units]) => ({ token: coinOr(mint), units: String(-units) })),
  rights,
  recipients: [...recipients],
  risks: [...risks],
})

/** Some checks do not fit, and some programs want to be the last. */
function unlessSilent(error: unknown): undefined {
  if (error instanceof NoAnswerError) throw error
}

/** What moves at all, with its decimals. */
async function inFigures(node: string, { changes, rights = [], ...foreseen }: SimulationResult) {
  const moved = changes.filter(({ units }) => units !== '0')
  const named = [...moved, ...rights].flatMap(({ token }) => token ?? [])
  const decimals = await readDecimals(node, named)
  const whole = { ...foreseen, changes: moved, rights }
  return withDecimals(whole, ({ token = WRAPPED_SOL }) => decimals.get(token) ?? 0)
}
