import type { Approval } from './assets'
import { answersIn, ask, callData, simulate } from './evmReads'
import { type Call, readCall } from './readCall'

const ALLOWANCE = 'allowance(address,address)'

/** Tokens also report what is left of a right when some of it is used: only what was added counts. */
export async function isNewApproval(
  node: string,
  owner: string,
  right: Approval,
): Promise<boolean> {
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
export async function remainingApprovals(
  node: string,
  before: Call[],
  last: Call,
): Promise<Approval[]> {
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
