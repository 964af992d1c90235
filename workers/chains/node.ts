import { wait } from '../../src/platform/durations'
import { askOwnNode } from '../host'
import { OWN_NODE } from '../nodes'

/** No usable response. The request may have been processed all the same. */
export class NoAnswerError extends Error {
  override name = 'NoAnswerError'
  constructor() {
    super('连不上区块链节点,请稍后重试')
  }
}

/** The node has refused a request, with this message. */
export class NodeRefusedError extends Error {
  override name = 'NodeRefusedError'
  constructor(
    message?: string,
    readonly code?: number,
  ) {
    super(message)
  }
}

/** Free nodes allow only a few requests per second. */
const RATE_LIMIT_RETRY_MS = [500, 1500, 4000]
/** Excludes reverted calls, because contracts have rate limits, too. */
const RATE_LIMITED =
  /^(?!.*revert).*(too many requests|rate.?limit|request rate|^(request )?limit (exceeded|reached))/i

/** For short interruptions of the connection. */
const NETWORK_RETRY_MS = [300, 1500]
const TIMEOUT_MS = 20_000

/** Retries a request. All requests are idempotent, including signed transactions. */
async function ask(url: string, init?: RequestInit): Promise<string> {
  const signal = AbortSignal.timeout(TIMEOUT_MS)
  const pauses = { busy: [...RATE_LIMIT_RETRY_MS], silent: [...NETWORK_RETRY_MS] }
  for (;;) {
    const answer = await askOnce(url, { signal, ...init }).catch((error) => {
      if (error instanceof NoAnswerError) return 'silent' as const
      throw error
    })
    if (typeof answer !== 'string') return answer.text
    const milliseconds = pauses[answer].shift()
    if (milliseconds === undefined) throw new NoAnswerError()
    await wait(milliseconds)
  }
}

async function askOnce(url: string, init?: RequestInit): Promise<{ text: string } | 'busy'> {
  let response: Response
  let text: string
  if (url.startsWith(OWN_NODE)) return askOwn(url.slice(OWN_NODE.length), String(init?.body))
  try {
    response = await fetch(url, init)
    text = await response.text()
  } catch {
    throw new NoAnswerError()
  }
  const reason = reasonIn(text)
  if (response.status === 429 || RATE_LIMITED.test(reason ?? '')) return 'busy'
  if (response.ok) return { text }
  if (response.status >= 500 || response.status === 408 || !text) throw new NoAnswerError()
  throw new NodeRefusedError(reason ?? text)
}

async function askOwn(chain: string, question: string): Promise<{ text: string } | 'busy'> {
  const text = await askOwnNode(chain, question).catch(() => {
    throw new NoAnswerError()
  })
  return RATE_LIMITED.test(reasonIn(text) ?? '') ? 'busy' : { text }
}

/** Returns the error message of a node, which may be plain text or JSON. */
function reasonIn(text: string): string | undefined {
  try {
    const { error, errors, message, Error: reason } = JSON.parse(text)
    return error?.message ?? errors?.[0]?.message ?? message ?? reason
  } catch {
    return undefined
  }
}

function parse<Answer>(text: string): Answer {
  try {
    return JSON.parse(text)
  } catch {
    throw new NoAnswerError()
  }
}

export const getText = (url: string) => ask(url)
export const getJson = async <Answer>(url: string) => parse<Answer>(await ask(url))
export const postText = (url: string, body: string) => ask(url, { method: 'POST', body })

export async function postJson<Answer>(url: string, body: unknown): Promise<Answer> {
  const headers = { 'content-type': 'application/json' }
  return parse(await ask(url, { method: 'POST', headers, body: JSON.stringify(body) }))
}

type Refusal = { message?: string; code?: number }

/** Sends a JSON-RPC request. */
export async function rpc<Answer>(url: string, method: string, params: unknown[]): Promise<Answer> {
  const answer = await postJson<{ result?: Answer; error?: Refusal }>(url, {
    jsonrpc: '2.0',
    id: 1,
    method,
    params,
  })
  const { error } = answer
  if (error) throw new NodeRefusedError(error.message || `${method} failed`, error.code)
  return answer.result as Answer
}

/** Sends a JSON-RPC request to Solana, where the result is inside `value`. */
export const askSolana = async <Value>(url: string, method: string, ...params: unknown[]) =>
  (await rpc<{ value: Value }>(url, method, params)).value
