import { answersIn, ask, callData, simulate } from './evmQuestions'
import { argumentsIn, type Call, readCall } from './readCall'
import type { Right } from './things'

const ALLOWANCE = 'allowance(address,address)'

/** Tokens also report what is left of a right when some of it is used: only what was added counts. */
export async function isNew(node: string, owner: string, right: Right): Promise<boolean> {
  const { token = '', piece, spender, units } = right
  if (piece === undefined) {
    return (await ask(node, token, ALLOWANCE, owner, spender)) < BigInt(units)
  }
  if (piece === 'all') {
    return !(await ask(node, token, 'isApprovedForAll(address,address)', owner, spender))
  }
  return (await ask(node, token, 'getApproved(uint256)', BigInt(piece))) !== BigInt(spender)
}

/** So small a part of a right may be left once it was used. */
const REST = 50n

/** The rights that some calls give and the last one does not use up. */
export async function leftAfter(node: string, before: Call[], last: Call): Promise<Right[]> {
  const given = before.flatMap((call) => readCall(call).rights)
  if (given.length === 0) return []
  const { from } = last
  const questions = given.map(({ token: to, spender }) => {
    return { from, to, data: callData(ALLOWANCE, from, spender) }
  })
  const tried = [...before, last]
  const left = answersIn((await simulate(node, [...tried, ...questions])).slice(tried.length))
  return given.filter(({ units }, place) => (left[place] ?? 0n) * REST > BigInt(units))
}

/** How contracts tell what somebody lets another do: take so much, take all, or act in his name. */
const VIEWS: [method: string, piece?: string][] = [
  [ALLOWANCE],
  ['borrowAllowance(address,address)'],
  ['isApprovedForAll(address,address)', 'all'],
  ['can(address,address)', 'control'],
  ['hasApprovedRelayer(address,address)', 'control'],
  ['isAccountOperatorAuthorized(address,address)', 'control'],
  ['isAllowed(address,address)', 'control'],
  ['isAuthorized(address,address)', 'control'],
  ['isOperator(address,address)', 'control'],
]

/** Asks a contract whether it has such rights at all: what it does not know has no answer. */
export const viewQuestions = ({ from, to }: Call): Call[] =>
  VIEWS.map(([method]) => ({ from, to, data: callData(method, from, from) }))

/** A site could name others without end. */
const MOST_NAMED = 200
/** Smaller numbers are amounts. */
const LEAST_ADDRESS = 2n ** 100n

/** Every number in a call that could be somebody's address. Null when there are too many. */
export function namedIn({ from, data = '' }: Call): string[] | null {
  // What is cut short is filled up.
  const wordsOf = (args: string) => `${args}${'0'.repeat(63)}`.match(/.{64}/g) ?? []
  const words = argumentsIn(data)?.flatMap((args) => {
    // Calls inside of unknown ones begin four bytes off. There, two numbers side by side could seem to be one.
    const nested = wordsOf(args.slice(8)).filter((word) => !word.endsWith('00000000'))
    return [...wordsOf(args), ...nested]
  })
  const addresses = words
    ?.filter((word) => word.startsWith('0'.repeat(24)) && BigInt(`0x${word}`) >= LEAST_ADDRESS)
    .map((word) => `0x${word.slice(24)}`)
  const named = [...new Set(addresses)].filter((one) => one !== from.toLowerCase())
  return addresses && named.length <= MOST_NAMED ? named : null
}

/**
 * What the contract that is called lets others do afterwards, and did not before: not every one reports
 * it. `views` are its answers to the questions above. Null when nobody can tell.
 */
export async function silentRights(
  node: string,
  before: Call[],
  call: Call,
  views: (bigint | undefined)[],
  named: string[],
): Promise<Right[] | null> {
  const known = VIEWS.filter((_, place) => views[place] !== undefined)
  if (known.length === 0) return []
  const { from, to = '' } = call
  const asked = [...new Set([to.toLowerCase(), ...named])].flatMap((spender) =>
    known.map(([method, piece]) => ({ method, piece, spender })),
  )
  const questions = asked.map(({ method, spender }) => {
    return { from, to, data: callData(method, from, spender) }
  })
  const tried = [...before, call]
  const outcomes = await simulate(node, [...questions, ...tried, ...questions])
  const old = answersIn(outcomes.slice(0, questions.length))
  const now = answersIn(outcomes.slice(-questions.length))
  // The call can use up the gas that an answer would take.
  if (old.some((units, place) => units !== undefined && now[place] === undefined)) return null
  return asked.flatMap(({ piece, spender }, place) => {
    const units = now[place] ?? 0n
    if (units <= (old[place] ?? 0n)) return []
    return [{ token: to.toLowerCase(), piece, spender, units: piece ? '1' : String(units) }]
  })
}
