import { bytesToHex } from '@noble/hashes/utils.js'
import { nextNodes } from '../nodes'
import { type Approval, type AssetAmount, approvalKey } from './assets'
import { isNewApproval, remainingApprovals } from './evmApprovals'
import { MAX_LOGS, readLogs } from './evmLogs'
import { ask, callData, simulate, simulateInBlock } from './evmReads'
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

const CRASHED = -32603

/** Runs calls one after the other and tells what the last one reports. */
async function runSimulation(node: string, wallet: string, tried: Call[]) {
  try {
    const [outcomes, inBlock] = await Promise.all([
      simulate(node, tried),
      simulateInBlock(node, wallet, tried).catch(() => []), // not every node pretends so much
    ])
    const outcome = outcomes.at(-1)
    if (!outcome) return 'unknown'
    const { status, logs = [] } = inBlock.at(-1) ?? outcome
    const isDone = status === '0x1' && outcome.status === '0x1'
    return isDone && logs.length <= MAX_LOGS ? logs : 'fails'
  } catch (error) {
    // Some know the method and crash in it, which says nothing about the calls.
    if (error instanceof NodeRefusedError && error.code === CRASHED) return 'unknown'
    // A contract can keep its trial from ending: only a node that tries out nothing at all cannot tell.
    return simulate(node, [{ from: NOBODY, to: NOBODY }]).then(
      () => 'fails',
      () => 'unknown',
    )
  }
}

/**
 * A contract can show true coins in a trial and keep them once it is paid. Its own token and one that is made
 * or ended just now for the wallet are mere receipts.
 */
function isExchange({ to }: Call, changes: SimulationResult['changes']): boolean {
  const isTrue = ({ token, isReceipt }: SimulationResult['changes'][number]) =>
    !isReceipt && (!token || token !== to?.toLowerCase())
  const [given, got] = [changes.filter(isPaid), changes.filter((change) => !isPaid(change))]
  return given.some(isTrue) && got.some(isTrue)
}

const isPaid = ({ units }: AssetAmount) => units.startsWith('-')

/** Made or ended just now for the wallet. */
const isReceipt = ({ token }: AssetAmount, moves: Move[], wallet: string) =>
  !!token &&
  moves
    .filter((move) => move.token === token && [move.from, move.to].includes(wallet))
    .every(({ does, from, to }) => does !== 'pay' || [from, to].includes(NOBODY))

/** So long are the data of a call without arguments. */
const METHOD = 10
const NO_DATA = 2

/**
 * Whether anybody with the same money gets the same: then nothing is used that the wallet keeps there. Of calls
 * with arguments that says too little, as a right can be given by a number.
 */
async function isForAnybody(node: string, call: Call, changes: AssetAmount[]): Promise<boolean> {
  const { from, to = '', data = '', value } = call
  const wallet = from.slice(2).toLowerCase()
  if (data.length > METHOD && data.slice(METHOD) !== wallet.padStart(64, '0')) return false
  // Where nothing is paid for, it is about something else than money.
  if (data.length > NO_DATA && !changes.some(isPaid)) return false
  // Nobody knows him before, and could let him keep as much there.
  const stranger = bytesToHex(crypto.getRandomValues(new Uint8Array(20)))
  const him = `0x${stranger}`
  const theirs = { ...call, from: him, data: data.replaceAll(wallet, stranger) }
  const tokens = changes.filter((change) => change.token && !change.piece && isPaid(change))
  const gifts = await Promise.all(
    tokens.map(async ({ token = '', units }) => {
      const allowed = await ask(node, token, 'allowance(address,address)', from, to)
      return [
        { from, to: token, data: callData('transfer(address,uint256)', him, -BigInt(units)) },
        { from: him, to: token, data: callData('approve(address,uint256)', to, allowed) },
      ]
    }),
  )
  const reportsOf = async (tried: Call[]) => {
    const { status, logs = [] } = (await simulate(node, tried)).at(-1) ?? {}
    if (status !== '0x1') return null
    const reports = logs.map(({ address, topics, data }) => [address, topics, data])
    return JSON.stringify(reports).toLowerCase().replaceAll(stranger, wallet)
  }
  const isSame = async () => {
    const lent = [{ from, to: him, value }, ...gifts.flat()]
    const [own, others] = await Promise.all([reportsOf([call]), reportsOf([...lent, theirs])])
    return own !== null && own === others
  }
  // A new block may come between the two, and with it another time.
  return (await isSame()) || isSame()
}

/**
 * Whether a call does no more than it shows: by its own words, as an everyday one, or as it would do the same
 * for a stranger. Of all others only the contract knows what becomes of the things that the wallet keeps there.
 */
const isExplained = async (
  node: string,
  call: Call & { data: string },
  changes: SimulationResult['changes'],
  isAll: boolean,
) =>
  call.to !== undefined &&
  !isExchange(call, changes) &&
  // A mere payment can set something off, too.
  ((isAll && call.data.length > NO_DATA) ||
    isSafeCall(call, changes) ||
    isForAnybody(node, call, changes).catch(() => false))

const keepsPieces = async (node: string, contract = '') =>
  (await ask(node, contract, 'supportsInterface(bytes4)', `0x80ac58cd${'0'.repeat(56)}`)) === 1n

/**
 * Returns what a call would do to its sender, according to its data and to a simulation. `before` are calls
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
  const { from, to } = call
  const data = call.data?.toLowerCase() ?? ''
  const earlier = before.map((one) => ({ ...one, from }))
  const [logs, left] = await Promise.all([
    // Not every node tries out how a contract is made.
    to === undefined ? [] : runSimulation(node, from, [...earlier, call]),
    remainingApprovals(node, earlier, call).catch(() => []),
  ])
  if (typeof logs === 'string') {
    const hasPieces = Boolean(call.data) && (await keepsPieces(node, to))
    const { isAll, ...said } = readCall(call, () => hasPieces)
    if (logs === 'fails') return worstOf(said, failedSimulation)
    return isAll ? said : { ...said, risks: [...said.risks, UNKNOWN_RESULT] }
  }
  const wallet = from.toLowerCase()
  const moves = readLogs(logs)
  const pieces = new Set(moves.filter(({ piece }) => piece).map(({ token }) => token))
  const { isAll, ...said } = readCall(call, (contract) => pieces.has(contract))
  const tried = effectsOn(moves, wallet)
  const areNew = await Promise.all(tried.rights.map((right) => isNewApproval(node, wallet, right)))
  const rights = tried.rights.filter((_, place) => areNew[place])
  const isSaid = (right: Approval) =>
    said.rights.some((one) => approvalKey(one) === approvalKey(right))
  const changes = tried.changes.map((change) => ({
    ...change,
    isReceipt: isReceipt(change, moves, wallet),
  }))
  const seen = worstOf(said, { ...tried, changes, rights: [...rights, ...left] })
  const isSwap = isPurchase(call, seen.changes) || (await isLimitedSwap(node, call, seen.changes))
  const isKnown = isSwap || (await isExplained(node, { ...call, data }, seen.changes, isAll))
  return {
    ...seen,
    isSwap,
    risks: [
      ...seen.risks,
      ...(rights.every(isSaid) ? [] : [GIVES_TOKENS]),
      // Contracts report what they like: what the wallet keeps in one can change hands in silence.
      ...(isKnown ? [] : [MAY_DO_MORE]),
    ],
  }
}

/** The same with the decimals of its tokens, for the owner's eyes. */
export const withEvmDecimals = (
  node: string,
  foreseen: SimulationResult,
): Promise<SimulationResult> =>
  withDecimals(foreseen, async ({ token, piece }) => {
    if (piece) return undefined
    return token ? Number((await ask(node, token, 'decimals()')) % 256n) : 18
  })
