import type { Log } from './evmMoves'
import { patiently, rpc } from './node'
import { type Call, number, signatureHash } from './readCall'

type Argument = string | bigint
type Outcome = { status: string; logs?: Log[]; returnData?: string }

export function callData(method: string, ...args: Argument[]): string {
  const words = args.map((arg) => BigInt(arg).toString(16).padStart(64, '0'))
  return `0x${signatureHash(method).slice(0, 8)}${words.join('')}`
}

/** The answer's first word, or nothing where there is no such method. */
export async function read(node: string, to: string, method: string, ...args: Argument[]) {
  const data = callData(method, ...args)
  const answer = await rpc<string>(node, 'eth_call', [{ to, data }, 'pending'])
  return answer.length > 2 ? number(answer.slice(2), 0) : undefined
}

/** Without an answer 0. */
export const ask = (...question: Parameters<typeof read>) =>
  read(...question).then(
    (answer = 0n) => answer,
    () => 0n,
  )

/** `scene` is what a trial pretends beside the present state of the chain. */
async function run(node: string, tried: Call[], gasPrice?: string, scene = {}): Promise<Outcome[]> {
  const calls = tried.map(({ from, to, data, value = 0n }) => {
    return { from, to, data, value: `0x${value.toString(16)}`, gasPrice }
  })
  const blocks = { blockStateCalls: [{ ...scene, calls }], traceTransfers: true }
  const [block] = await rpc<{ calls: Outcome[] }[]>(node, 'eth_simulateV1', [blocks, 'pending'])
  return block?.calls ?? []
}

/** Runs calls one after the other on the present state of the chain, with all that is on its way there. */
export const simulate = (node: string, tried: Call[]) => patiently(() => run(node, tried))

/** Pays for the gas of any trial. */
const RICH = `0x${(10n ** 24n).toString(16)}`

/**
 * The same as it would be in a block. Thieves' contracts look whether anybody pays for the gas, and who gets
 * that: in a mere trial they pay out, and else they keep all.
 */
export async function simulateInBlock(node: string, tried: Call[]): Promise<Outcome[]> {
  type Block = { miner: string; mixHash: string; baseFeePerGas?: string }
  const latest = await rpc<Block>(node, 'eth_getBlockByNumber', ['latest', false])
  const { miner: feeRecipient, mixHash: prevRandao, baseFeePerGas = '0x0' } = latest
  const gasPrice = 2n * BigInt(baseFeePerGas) + 10n ** 8n
  return run(node, tried, `0x${gasPrice.toString(16)}`, {
    blockOverrides: { feeRecipient, prevRandao, baseFeePerGas },
    stateOverrides: Object.fromEntries(tried.map(({ from }) => [from, { balance: RICH }])),
  })
}

/** The first word of what each call answers, or nothing where there is no such method. */
export const answersIn = (outcomes: Outcome[]) =>
  outcomes.map(({ status, returnData = '' }) =>
    status === '0x1' && returnData.length >= 66 ? number(returnData.slice(2), 0) : undefined,
  )
