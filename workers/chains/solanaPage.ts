import { address } from '@solana/kit'
import {
  type Foreseen,
  failedTrial,
  GIVES_TOKENS,
  TAKES_KEPT,
  TAKES_MORE,
  takersOfKept,
  UNFORESEEN,
} from './foreseen'
import { NoAnswerError, patiently, rpc } from './node'
import { netOf, withChecks } from './solanaChecks'
import { keptThings, namesOthers } from './solanaKept'
import { readPlain, type Said } from './solanaPlain'
import {
  coinOr,
  FailsError,
  isHiding,
  isLasting,
  isPlain,
  type Outcome,
  type ReadSolana,
  readDecimals,
  readSolana,
  shiftsIn,
  tokenAccount,
  trySolana,
  WRAPPED_SOL,
} from './solanaTrial'
import { type Terms, termsOf } from './terms'
import { type Right, rightKey, type Sum } from './things'

type Request = {
  wire: string
  wallet: string
  /** Whether anything may be added to it: the wallet passes it on, or the page takes what it gets. */
  mayAdd?: boolean
  /** What its owner has agreed to, as soon as that is known. */
  terms?: Terms
}

/** How long a chain takes a transaction, in milliseconds, with some reserve. */
const LIFE_MS = 90_000
/** By then the chain has what was sent right before. */
const PAUSES_MS = [0, 700, 1500]
/** What was signed with closing checks lately, for pages to send it or sent for them. */
let handedOut: { wallet: string; hash: string; until: number }[] = []

export function noteHandedOut(wallet: string, hash: string): void {
  handedOut.push({ wallet, hash, until: Date.now() + LIFE_MS })
}

/**
 * Whether a page may keep one of them back, or from getting into a block. Checks leave a wallet what it had
 * when it signed: whatever comes by another transaction before that one counts, its program could take.
 */
async function isHeldBack(node: string, wallet: string): Promise<boolean> {
  handedOut = handedOut.filter(({ until }) => Date.now() < until)
  const hashes = handedOut.flatMap((one) => (one.wallet === wallet ? one.hash : []))
  if (!hashes.length) return false
  for (const pause of PAUSES_MS) {
    await new Promise((resolve) => setTimeout(resolve, pause))
    const asked = [hashes, { searchTransactionHistory: true }]
    const { value } = await rpc<{ value: unknown[] }>(node, 'getSignatureStatuses', asked)
    if (value.every(Boolean)) return false
  }
  return true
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
  const { instructions } = built.message
  const said = await readPlain(instructions, wallet, {
    mints: outcome.touched.flatMap(({ before, after }) =>
      [before, after].flatMap((account) => tokenAccount(account)?.mint ?? []),
    ),
    holders: outcome.recipients,
  })
  if (built.message.feePayer.address === wallet)
    said.lost.set(WRAPPED_SOL, (said.lost.get(WRAPPED_SOL) ?? 0n) + built.fee)
  const foreseen = await shown(node, wallet, built, worst(said, outcome))
  const own = outcome.touched
    .filter(({ before, after }) =>
      [before, after].some((account) => tokenAccount(account)?.owner === wallet),
    )
    .map((one) => one.address)
  if (instructions.every((one) => isPlain(one, [wallet, ...own])))
    return { transaction: wire, foreseen }

  const [held, { isWithinReach }] = await Promise.all([
    hold(node, request, built, outcome, foreseen),
    keptThings(node, wallet, instructions),
  ])
  const risks = new Set([...foreseen.risks, ...(held && !isWithinReach ? [] : [TAKES_MORE])])
  return { transaction: held ?? wire, foreseen: { ...foreseen, risks: [...risks] } }
}

/** What was said as well as what was tried, whichever takes more: a node could tell anything of a trial. */
function worst(said: Said, tried: Outcome): Outcome {
  const lost = new Map(tried.lost)
  for (const [mint, units] of said.lost) {
    const known = lost.get(mint) ?? 0n
    lost.set(mint, units > known ? units : known)
  }
  const isNew = (right: Right) => !tried.rights.some((one) => rightKey(one) === rightKey(right))
  return {
    ...tried,
    lost,
    rights: [...tried.rights, ...said.rights.filter(isNew)],
    recipients: new Set([...tried.recipients, ...said.recipients]),
    risks: new Set([...tried.risks, ...said.risks]),
  }
}

/** The same transaction with closing checks, if it can have any. */
async function hold(
  node: string,
  { wallet, mayAdd, terms }: Request,
  built: ReadSolana,
  outcome: Outcome,
  foreseen: Foreseen,
): Promise<string | undefined> {
  // What others sign cannot be added to.
  if (!mayAdd || Object.keys(built.signatures).length > 1) return undefined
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
  if (namesOthers(message.instructions, touched, wallet)) risks.add(GIVES_TOKENS)
  if (isHiding(message)) risks.add(UNFORESEEN)
  if (await isHeldBack(node, wallet)) risks.add(TAKES_MORE)
  if (isLasting(message)) risks.add('签名后不会过期,对方可以等你有更多资产时再发出')
  const moved = [...lost].filter(([, units]) => units)
  const sums = moved.map(([mint, units]) => ({ token: coinOr(mint), units: String(-units) }))
  const named = [...sums, ...rights].flatMap(({ token }) => token ?? [])
  const decimals = await readDecimals(node, named)
  const counted = <Kind extends Sum>(sum: Kind) => ({
    ...sum,
    decimals: decimals.get(sum.token ?? WRAPPED_SOL) ?? 0,
  })
  return {
    changes: sums.map(counted),
    rights: rights.map(counted),
    recipients: [...recipients],
    risks: [...risks],
  }
}
