import { nextNodes } from '../nodes'
import { type Approval, approvalKey } from './assets'
import { isNewApproval, withoutUsedApprovals } from './evmApprovals'
import { type Log, MAX_LOGS, readLogs } from './evmLogs'
import { ask, simulate } from './evmReads'
import { NodeRefusedError } from './node'
import { type Call, effectsOn, type Move, NOBODY, readCall } from './readCall'
import { isSafeCall } from './safeMethods'
import {
  failedSimulation,
  GIVES_TOKENS,
  MAY_DO_MORE,
  type SimulationResult,
  UNKNOWN_RESULT,
  withDecimals,
  worstOf,
} from './simulationResult'
import { isLimitedSwap, isPurchase } from './swapLimits'

/** JSON-RPC's code for an internal error. */
const CRASHED = -32603

/** Runs calls one after the other and returns the logs of the last one. */
async function runSimulation(node: string, calls: Call[]): Promise<Log[] | 'fails' | 'unknown'> {
  try {
    const result = (await simulate(node, calls)).at(-1)
    if (!result) return 'unknown'
    const { status, logs = [] } = result
    return status === '0x1' && logs.length <= MAX_LOGS ? logs : 'fails'
  } catch (error) {
    // Some nodes know the method but crash in it, which says nothing about the call.
    if (error instanceof NodeRefusedError && error.code === CRASHED) return 'unknown'
    // A contract can keep its simulation from ending, so try whether the node simulates anything at all.
    return simulate(node, [{ from: NOBODY, to: NOBODY }]).then(
      () => 'fails',
      () => 'unknown',
    )
  }
}

/**
 * Whether a plain payment triggers only payments out of its own money. A contract could otherwise
 * pay somebody from the user's deposit.
 */
function isOnlyForwarded(moves: Move[], wallet: string): boolean {
  const coins = (party: 'from' | 'to', address: string) =>
    moves
      .filter((move) => !move.token && move[party] === address)
      .reduce((total, { units }) => total + BigInt(units), 0n)
  return moves
    .filter(({ from, to }) => from !== wallet && to !== wallet)
    .every(({ token, from }) => !token && coins('from', from) <= coins('to', from))
}

const isNftContract = async (node: string, contract = '') =>
  (await ask(node, contract, 'supportsInterface(bytes4)', `0x80ac58cd${'0'.repeat(56)}`)) === 1n

/**
 * Transaction simulation: returns what a call would do to its sender, according to its data and to a node. `before` are calls
 * that the sender makes first. Not all nodes can simulate, so the next one is asked if the first can't.
 */
export async function simulateEvm(
  node: string,
  call: Call,
  before: Omit<Call, 'from'>[] = [],
): Promise<SimulationResult> {
  let result = await simulateOnNode(node, call, before)
  for (const next of nextNodes(node)) {
    if (!result.risks.includes(UNKNOWN_RESULT)) break
    result = await simulateOnNode(next, call, before).catch(() => result)
  }
  return result
}

async function simulateOnNode(
  node: string,
  call: Call,
  before: Omit<Call, 'from'>[],
): Promise<SimulationResult> {
  const { from, to, data } = call
  const earlierCalls = before.map((earlierCall) => ({ ...earlierCall, from }))
  // Not every node simulates how a contract is created.
  const logs = to === undefined ? [] : await runSimulation(node, [...earlierCalls, call])
  if (typeof logs === 'string') {
    const isNft = Boolean(data) && (await isNftContract(node, to))
    const { isAll, ...decoded } = readCall(call, () => isNft)
    if (logs === 'fails') return worstOf(decoded, failedSimulation)
    return isAll ? decoded : { ...decoded, risks: [...decoded.risks, UNKNOWN_RESULT] }
  }
  const wallet = from.toLowerCase()
  const moves = readLogs(logs)
  const nftContracts = new Set(moves.filter(({ tokenId }) => tokenId).map(({ token }) => token))
  const { isAll, ...decoded } = readCall(call, (contract) => nftContracts.has(contract))
  const remainingMoves = isAll
    ? moves
    : await withoutUsedApprovals(node, [...earlierCalls, call], moves, wallet)
  const simulated = effectsOn(remainingMoves, wallet)
  const areNew = await Promise.all(
    simulated.approvals.map((approval) => isNewApproval(node, wallet, approval)),
  )
  // Tokens also report 0 once an allowance is used up.
  const approvals = simulated.approvals.filter(({ units }, index) => units !== '0' && areNew[index])
  const isDecoded = (approval: Approval) =>
    decoded.approvals.some((known) => approvalKey(known) === approvalKey(approval))
  const worst = worstOf(decoded, { ...simulated, approvals })
  const isSwap = isPurchase(call, worst.changes) || (await isLimitedSwap(node, call, worst.changes))
  const isPayment = isAll && (data || '0x') === '0x'
  const isExplained = isPayment
    ? isOnlyForwarded(moves, wallet)
    : isAll || isSwap || isSafeCall(call, worst.changes)
  return {
    ...worst,
    isSwap,
    risks: [
      ...worst.risks,
      ...(approvals.every(isDecoded) ? [] : [GIVES_TOKENS]),
      // Contracts don't have to report what happens to assets that the user keeps there.
      ...(isExplained ? [] : [MAY_DO_MORE]),
    ],
  }
}

/** Adds the decimals of all tokens, to display the amounts. */
export const withEvmDecimals = (
  node: string,
  simulation: SimulationResult,
): Promise<SimulationResult> =>
  withDecimals(simulation, async ({ token, tokenId }) => {
    if (tokenId) return undefined
    return token ? Number((await ask(node, token, 'decimals()')) % 256n) : 18
  })
