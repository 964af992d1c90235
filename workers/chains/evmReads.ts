import type { Log } from './evmLogs'
import { rpc } from './node'
import { type Call, number, signatureHash } from './readCall'

type Argument = string | bigint
type CallOutcome = { status: string; logs?: Log[]; returnData?: string }

export function callData(method: string, ...args: Argument[]): `0x${string}` {
  const words = args.map((arg) => BigInt(arg).toString(16).padStart(64, '0'))
  return `0x${signatureHash(method).slice(0, 8)}${words.join('')}`
}

/** Returns the first word of the result, or undefined if the contract has no such method. */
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

/** Returns 0 if the call fails. */
export const ask = (...question: Parameters<typeof read>) =>
  read(...question).then(
    (answer = 0n) => answer,
    () => 0n,
  )

/** Executes calls one after the other on the pending state of the chain. */
export async function simulate(node: string, sequence: Call[]): Promise<CallOutcome[]> {
  const calls = sequence.map(({ from, to, data, value = 0n }) => {
    return { from, to, data, value: `0x${value.toString(16)}` }
  })
  const blocks = { blockStateCalls: [{ calls }], traceTransfers: true }
  const [block] = await rpc<{ calls: CallOutcome[] }[]>(node, 'eth_simulateV1', [blocks, 'pending'])
  return block?.calls ?? []
}
