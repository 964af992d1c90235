import { wait } from '../platform/durations'
import { nodes } from '../platform/settings'

type Request = { body?: unknown; timeoutMs: number }

/** Free nodes take a few questions a second. */
const TOO_MANY = 429
const BUSY_PAUSE_MS = 1000

/**
 * One JSON request to a public service outside ours: a POST with a body, else a GET. The HTTP
 * status does not matter, the answer does. The time-out covers reading the answer too.
 */
export async function fetchJson<T = Record<string, unknown> | null>(
  url: string,
  { body, timeoutMs }: Request,
): Promise<T> {
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), timeoutMs)
  const headers = { 'content-type': 'application/json' }
  const post = body !== undefined && { method: 'POST', headers, body: JSON.stringify(body) }
  const ask = () => fetch(url, { ...post, signal: abort.signal })
  try {
    let response = await ask()
    if (response.status === TOO_MANY) {
      await wait(BUSY_PAUSE_MS)
      response = await ask()
    }
    return (await response.json()) as T
  } finally {
    clearTimeout(timer)
  }
}

type Refusal = { message?: string; code?: number; data?: unknown }

/** One JSON-RPC 2.0 call; an answer with an error fails with its message, code and data. */
export async function jsonRpc<T = unknown>(
  url: string,
  method: string,
  params: unknown[],
  timeoutMs: number,
): Promise<T> {
  const body = { jsonrpc: '2.0', id: 1, method, params }
  const answer = await fetchJson<{ result?: T; error?: Refusal } | null>(url, {
    body,
    timeoutMs,
  })
  if (answer?.error) {
    const { message, code, data } = answer.error
    throw Object.assign(new Error(message || 'rpc error'), { code, data })
  }
  // A gateway in front of the node has answered in its place: that is no "nothing".
  if (answer?.result === undefined) throw new Error('rpc error')
  return answer.result
}

/** One question to a node of Sui, which speaks GraphQL. */
export async function askSui<T>(
  query: string,
  variables: Record<string, string>,
  timeoutMs: number,
): Promise<T> {
  const body = { query, variables }
  const { data } = await fetchJson<{ data?: T | null }>(nodes.sui, { body, timeoutMs })
  if (!data) throw new Error('rpc error')
  return data
}
