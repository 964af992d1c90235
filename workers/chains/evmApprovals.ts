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
  const approvals = moves.filter(
    // Other contracts, such as Permit2, keep approvals that the token doesn't know.
    ({ action, from, token, by, tokenId }) =>
      action === 'allow' && from === wallet && token === by && tokenId === undefined,
  )
  if (approvals.length === 0) return moves
  const allowanceCalls = approvals.map(({ token, to }) => {
    return { from: wallet, to: token, data: callData(ALLOWANCE, wallet, to) }
  })
  const results = await simulate(node, [...sequence, ...allowanceCalls]).catch(() => [])
  const remaining = results.slice(sequence.length).map(({ returnData }) => returnData)
  const used = approvals.filter((_, index) => /^0x0{64}$/.test(remaining[index] ?? ''))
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
