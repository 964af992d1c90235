import type { Log } from './evmLogs'
import { rpc } from './node'
import { type Call, number, signatureHash } from './readCall'

type Argument = string | bigint
type CallOutcome = { status: string; logs?: Log[]; returnData?: string }

export function callData(method: string, ...args: Argument[]): `0x${string}` {
  const words = args.map((arg) => BigInt(arg).toString(16).padStart(64, '0'))
  return `0x${signatureHash(method).slice(0, 8)}${words.join('')}`
}

/** The answer's first word, or nothing where there is no such method. */
export async function read(node: string, to: string, method: string, ...args: Argument[]) {
  const data = callData(method, ...args)
  const answer = await rpc<string>(node, 'eth_call', [{ to, data }, 'pending'])
  return answer.length > 2 ? number(answer.slice(2), 0) : undefined
}

export async function decimalsOf(node: string, token: string): Promise<number> {
  const decimals = await read(node, token, 'decimals()')
  if (decimals === undefined) throw new Error('该网络上没有这个代币')
  return Number(decimals)
}

/** Without an answer 0. */
export const ask = (...question: Parameters<typeof read>) =>
  read(...question).then(
    (answer = 0n) => answer,
    () => 0n,
  )

const hex = (number: bigint) => `0x${number.toString(16)}`

/**
 * Runs calls one after the other on the present state of the chain, with all that is on its way there. `paid`
 * says what each call pays for gas, and `scene` what a trial pretends beside that state.
 */
export async function simulate(
  node: string,
  tried: Call[],
  paid = {},
  scene = {},
): Promise<CallOutcome[]> {
  const calls = tried.map(({ from, to, data, value = 0n }) => {
    return { from, to, data, value: hex(value), ...paid }
  })
  const blocks = { blockStateCalls: [{ ...scene, calls }], traceTransfers: true }
  const [block] = await rpc<{ calls: CallOutcome[] }[]>(node, 'eth_simulateV1', [blocks, 'pending'])
  return block?.calls ?? []
}

/** Hardly a call takes as much, and some chains allow no more. */
const MAX_GAS = 15_000_000n
/** In wei, for what some chains charge beside the gas. */
const OTHER_FEES = 10n ** 15n

/**
 * The same as a wallet's calls would be in a block. Thieves' contracts look whether anybody pays for the gas,
 * and who gets that: in a mere trial they pay out, and else they keep all.
 */
export async function simulateInBlock(
  node: string,
  wallet: string,
  tried: Call[],
): Promise<CallOutcome[]> {
  type Block = { miner: string; mixHash: string; baseFeePerGas?: string }
  const [latest, balance] = await Promise.all([
    rpc<Block>(node, 'eth_getBlockByNumber', ['latest', false]),
    rpc<string>(node, 'eth_getBalance', [wallet, 'latest']),
  ])
  const { miner: feeRecipient, mixHash: prevRandao, baseFeePerGas = '0x0' } = latest
  const gasPrice = 2n * BigInt(baseFeePerGas) + 10n ** 8n
  // What is paid for gas comes on top, so that the calls find what the wallet has.
  const lent = MAX_GAS * gasPrice + OTHER_FEES
  const paid = { gas: hex(MAX_GAS), gasPrice: hex(gasPrice) }
  const scene = {
    blockOverrides: { feeRecipient, prevRandao, baseFeePerGas },
    stateOverrides: { [wallet]: { balance: hex(BigInt(balance) + lent) } },
  }
  return simulate(node, tried, paid, scene)
}

/** The first word of what each call answers, or nothing where there is no such method. */
export const answersIn = (outcomes: CallOutcome[]) =>
  outcomes.map(({ status, returnData = '' }) =>
    status === '0x1' && returnData.length >= 66 ? number(returnData.slice(2), 0) : undefined,
  )
