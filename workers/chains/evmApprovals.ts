import type { Approval } from './assets'
import { ask } from './evmReads'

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
