import { wait } from '../../src/platform/durations'
import { askOwnNode } from '../host'
import { OWN_NODE } from '../nodes'

/** No usable answer came. What was sent may have arrived all the same. */
export class NoAnswerError extends Error {
  override name = 'NoAnswerError'
  constructor() {
    super('连不上区块链节点,请稍后重试')
  }
}

/** The node understood and declined, in its own words. */
export class NodeRefusedError extends Error {
  override name = 'NodeRefusedError'
  constructor(
    message?: string,
    readonly code?: number,
  ) {
    super(message)
  }
}

/** Free nodes take a few questions a second, and a payment asks more at once. */
const RATE_LIMIT_RETRY_MS = [500, 1500, 4000]
/** Contracts have limits of their own, of which a trial tells. */
const RATE_LIMITED =
  /^(?!.*revert).*(too many requests|rate.?limit|request rate|^(request )?limit (exceeded|reached))/i

/** A short gap in the line says nothing about what was asked. */
const NETWORK_RETRY_MS = [300, 1500]
const TIMEOUT_MS = 20_000

/** Whatever is asked may arrive twice: the same payment counts once. */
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

/** Nodes explain themselves in plain text or in JSON of one form or another. */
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

/** One JSON-RPC call. */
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

/** The same on Solana, where answers stand beside the slot that they hold for. */
export const askSolana = async <Value>(url: string, method: string, ...params: unknown[]) =>
  (await rpc<{ value: Value }>(url, method, params)).value
