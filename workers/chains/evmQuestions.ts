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

/** Runs calls one after the other on the present state of the chain, with all that is on its way there. */
export async function simulate(node: string, tried: Call[]): Promise<Outcome[]> {
  const calls = tried.map(({ from, to, data, value = 0n }) => {
    return { from, to, data, value: `0x${value.toString(16)}` }
  })
  const blocks = { blockStateCalls: [{ calls }], traceTransfers: true }
  const [block] = await patiently(() =>
    rpc<{ calls: Outcome[] }[]>(node, 'eth_simulateV1', [blocks, 'pending']),
  )
  return block?.calls ?? []
}

/** The first word of what each call answers, or nothing where there is no such method. */
export const answersIn = (outcomes: Outcome[]) =>
  outcomes.map(({ status, returnData = '' }) =>
    status === '0x1' && returnData.length >= 66 ? number(returnData.slice(2), 0) : undefined,
  )
