import { address } from '@solana/kit'
import {
  type Foreseen,
  failedTrial,
  TAKES_KEPT,
  TAKES_MORE,
  takersOfKept,
  UNFORESEEN,
} from './foreseen'
import { NoAnswerError, patiently } from './node'
import { netOf, withChecks } from './solanaChecks'
import { keptThings } from './solanaKept'
import {
  bytesOf,
  coinOr,
  DECIMALS_AT,
  FailsError,
  isHiding,
  isLasting,
  isPlain,
  type Outcome,
  type ReadSolana,
  readAccounts,
  readSolana,
  shiftsIn,
  trySolana,
} from './solanaTrial'
import { type Terms, termsOf } from './terms'
import type { Sum } from './things'

type Request = {
  wire: string
  wallet: string
  /** Whether the wallet passes it on by itself. Only then may anything be added to it. */
  isSent?: boolean
  /** What its owner has agreed to, as soon as that is known. */
  terms?: Terms
}

/** What a page's transaction does to a wallet, and the form of it that can do no more. */
export const foreseeSolana = (node: string, request: Request) =>
  patiently(() => foresee(node, request))

async function foresee(node: string, request: Request) {
  const { wire, wallet } = request
  const built = await readSolana(node, wire)
  const outcome = await trySolana(node, wire, wallet, built).catch((error) => {
    if (error instanceof FailsError) return null
    throw error
  })
  if (!outcome) return { transaction: wire, foreseen: failedTrial }
  const foreseen = await shown(node, wallet, built, outcome)
  const { instructions } = built.message
  if (instructions.every((one) => isPlain(one, wallet))) return { transaction: wire, foreseen }

  const held = await hold(node, request, built, outcome, foreseen)
  const { isWithinReach } = await keptThings(node, wallet, instructions)
  const risks = [...foreseen.risks, ...(held && !isWithinReach ? [] : [TAKES_MORE])]
  return { transaction: held ?? wire, foreseen: { ...foreseen, risks } }
}

/** The same transaction with closing checks, if it can have any. */
async function hold(
  node: string,
  { wallet, isSent, terms }: Request,
  built: ReadSolana,
  outcome: Outcome,
  foreseen: Foreseen,
): Promise<string | undefined> {
  // What others sign cannot be added to.
  if (!isSent || Object.keys(built.signatures).length > 1) return undefined
  const agreed = terms ?? termsOf(foreseen)
  const room = (mint: string) => netOf(agreed, mint) - (outcome.lost.get(mint) ?? 0n)
  try {
    const held = await withChecks(node, built, address(wallet), outcome, room)
    await trySolana(node, held, wallet)
    return held
  } catch (error) {
    if (error instanceof NoAnswerError) throw error
    return undefined // some do not fit, and some programs want to be the last
  }
}

async function shown(
  node: string,
  wallet: string,
  { message }: ReadSolana,
  { touched, lost, rights, recipients, ...outcome }: Outcome,
): Promise<Foreseen> {
  const risks = new Set(outcome.risks)
  if (takersOfKept(wallet, shiftsIn(touched)).length > 0) risks.add(TAKES_KEPT)
  if (isHiding(message)) risks.add(UNFORESEEN)
  if (isLasting(message)) risks.add('签名后不会过期,对方可以等你有更多资产时再发出')
  const moved = [...lost].filter(([, units]) => units)
  const sums = moved.map(([mint, units]) => ({ token: coinOr(mint), units: String(-units) }))
  const named = [...sums, ...rights].flatMap(({ token }) => token ?? [])
  const tokens = [...new Set(named)]
  const mints = await readAccounts(node, tokens)
  const counted = <Kind extends Sum>(sum: Kind) => {
    const mint = sum.token && mints[tokens.indexOf(sum.token)]
    return { ...sum, decimals: sum.token ? (bytesOf(mint || null)[DECIMALS_AT] ?? 0) : 9 }
  }
  return {
    changes: sums.map(counted),
    rights: rights.map(counted),
    recipients: [...recipients],
    risks: [...risks],
  }
}
