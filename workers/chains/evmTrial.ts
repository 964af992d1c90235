import { handedTo, lastOf, movesIn, shiftsIn } from './evmMoves'
import { answersIn, ask, read, simulate, simulateInBlock } from './evmQuestions'
import { isNew, leftAfter, namedIn, silentRights, viewQuestions } from './evmRights'
import {
  ACTS_FOR_YOU,
  type Foreseen,
  failedTrial,
  GIVES_TOKENS,
  passedOn,
  TAKES_KEPT,
  takersOfKept,
  UNFORESEEN,
  worseOf,
} from './foreseen'
import { type Call, foreseenFrom, NOBODY, readCall } from './readCall'
import { type Right, rightKey, type Sum } from './things'

/** A site could have its trial report things without end. */
const MOST_LOGS = 2000

/** Asks questions, runs calls one after the other and tells of the last. */
async function tryOut(node: string, wallet: string, questions: Call[], tried: Call[]) {
  try {
    const [outcomes, inBlock] = await Promise.all([
      simulate(node, [...questions, ...tried]),
      simulateInBlock(node, wallet, tried).catch(() => []), // not every node pretends so much
    ])
    const outcome = outcomes.at(-1)
    if (!outcome) return 'unknown'
    const { status, logs = [] } = inBlock.at(-1) ?? outcome
    const isDone = status === '0x1' && outcome.status === '0x1'
    if (!isDone || logs.length > MOST_LOGS) return 'fails'
    return { logs, answers: answersIn(outcomes.slice(0, questions.length)) }
  } catch {
    // A contract can keep its trial from ending: only a node that tries out nothing at all cannot tell.
    return simulate(node, [{ from: NOBODY, to: NOBODY }]).then(
      () => 'fails',
      () => 'unknown',
    )
  }
}

export async function decimalsOf(node: string, token: string): Promise<number> {
  const decimals = await read(node, token, 'decimals()')
  if (decimals === undefined) throw new Error('该网络上没有这个代币')
  return Number(decimals)
}

const keepsPieces = async (node: string, contract = '') =>
  (await ask(node, contract, 'supportsInterface(bytes4)', `0x80ac58cd${'0'.repeat(56)}`)) === 1n

/**
 * What a call would do to the wallet it comes from, by what it says and by what a trial shows. Others of
 * the wallet can come `before` it.
 */
export async function foreseeEvm(
  node: string,
  call: Call,
  before: Omit<Call, 'from'>[] = [],
): Promise<Foreseen> {
  const { from, to } = call
  const earlier = before.map((one) => ({ ...one, from }))
  const [outcome, left] = await Promise.all([
    // A new contract has no rights yet: nothing but coins can go along.
    to === undefined
      ? { logs: [], answers: [] }
      : tryOut(node, from, viewQuestions(call), [...earlier, call]),
    leftAfter(node, earlier, call).catch(() => []),
  ])
  if (typeof outcome === 'string') {
    const hasPieces = Boolean(call.data) && (await keepsPieces(node, to))
    const { isAll, ...said } = readCall(call, () => hasPieces)
    if (outcome === 'fails') return worseOf(said, failedTrial)
    return isAll ? said : { ...said, risks: [...said.risks, UNFORESEEN] }
  }
  const wallet = from.toLowerCase()
  const moves = movesIn(outcome.logs)
  const pieces = new Set(moves.filter(({ piece }) => piece).map(({ token }) => token))
  const { isAll, ...said } = readCall(call, (contract) => pieces.has(contract))
  const tried = foreseenFrom(moves, wallet)
  const named = isAll ? [] : namedIn(call)
  const [silent, ...areNew] = await Promise.all([
    isAll
      ? []
      : named && silentRights(node, earlier, call, outcome.answers, named).catch(() => null),
    ...tried.rights.map((right) => isNew(node, wallet, right)),
  ])
  const rights = [...tried.rights.filter((_, place) => areNew[place]), ...(silent ?? [])]
  const isSaid = (right: Right) => said.rights.some((one) => rightKey(one) === rightKey(right))
  const shifts = shiftsIn(moves, wallet)
  const takers = takersOfKept(wallet, shifts)
  const risks = [
    ...(rights.every(isSaid) ? [] : [GIVES_TOKENS]),
    ...(takers.length > 0 ? [TAKES_KEPT] : []),
    ...(silent ? [] : [UNFORESEEN]),
  ]
  // Some contracts keep such a right where nobody can ask for it. Whoever takes part is seen, but what
  // others let him take may be what they keep for the wallet.
  const isSeen = (address: string) =>
    address === to?.toLowerCase() ||
    rights.some(({ spender }) => spender === address) ||
    moves.some(
      (move) =>
        [move.from, move.by].includes(address) ||
        (move.to === address && (move.does === 'pay' || move.from === wallet)),
    )
  const brings = tried.changes.some(({ units }) => !units.startsWith('-'))
  if (!brings && !named?.every(isSeen)) risks.push(ACTS_FOR_YOU)
  const hasNone = !brings && tried.recipients.length === 0
  const recipients = [...tried.recipients, ...takers, ...(hasNone ? lastOf(moves, wallet) : [])]
  const seen = worseOf(said, { ...tried, rights: [...rights, ...left], recipients, risks })
  const strangers = named?.filter((one) => one !== to?.toLowerCase())
  return {
    ...seen,
    passes: passedOn(wallet, shifts),
    handed: strangers?.flatMap((one) => handedTo(one, moves)),
  }
}

/** The same with the decimals of its tokens, for the owner's eyes. */
export async function countEvm(node: string, foreseen: Foreseen): Promise<Foreseen> {
  const counted = <Kind extends Sum>(sums: Kind[]) =>
    Promise.all(
      sums.map(async (sum) => {
        const { token, piece } = sum
        if (piece) return sum
        const decimals = token ? Number((await ask(node, token, 'decimals()')) % 256n) : 18
        return { ...sum, decimals }
      }),
    )
  const { changes, rights = [], passes = [] } = foreseen
  const all = await Promise.all([counted(changes), counted(rights), counted(passes)])
  return { ...foreseen, changes: all[0], rights: all[1], passes: all[2] }
}
