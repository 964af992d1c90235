import type { Approval } from './assets'
import { ask, callData, simulate } from './evmReads'
import type { Call, Move } from './readCall'

const ALLOWANCE = 'allowance(address,address)'

/** Removes the approvals that calls use up themselves, such as a permit for a deposit. */
export async function withoutUsedApprovals(
  node: string,
  sequence: Call[],
  moves: Move[],
  wallet: string,
): Promise<Move[]> {
  const given = moves.filter(
    // Other contracts, such as Permit2, keep approvals that the token doesn't know.
    ({ does, from, token, by, tokenId }) =>
      does === 'allow' && from === wallet && token === by && tokenId === undefined,
  )
  if (given.length === 0) return moves
  const questions = given.map(({ token, to }) => {
    return { from: wallet, to: token, data: callData(ALLOWANCE, wallet, to) }
  })
  const results = await simulate(node, [...sequence, ...questions]).catch(() => [])
  const left = results.slice(sequence.length).map(({ returnData }) => returnData)
  const used = given.filter((_, place) => /^0x0{64}$/.test(left[place] ?? ''))
  return moves.filter((move) => !used.includes(move))
}

/**
 * Tokens also report the rest of an approval after a part of it is used. Returns true only if the
 * approval has grown.
 */
export async function isNewApproval(
  node: string,
  owner: string,
  approval: Approval,
): Promise<boolean> {
  const { token = '', tokenId, spender, units } = approval
  if (tokenId === undefined) {
    return (await ask(node, token, ALLOWANCE, owner, spender)) < BigInt(units)
  }
  if (tokenId === 'all') {
    return !(await ask(node, token, 'isApprovedForAll(address,address)', owner, spender))
  }
  return (await ask(node, token, 'getApproved(uint256)', BigInt(tokenId))) !== BigInt(spender)
}
