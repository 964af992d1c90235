import { wait } from '../platform/durations'
import { nodes } from '../platform/settings'

type Request = { body?: unknown; timeoutMs: number }

/** Public nodes allow a few requests per second. */
const TOO_MANY_REQUESTS = 429
const RETRY_DELAY_MS = 1000

/**
 * Sends a JSON request to a third-party service: POST with a body, otherwise GET. Ignores the HTTP
 * status. The timeout includes reading the response.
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
    if (response.status === TOO_MANY_REQUESTS) {
      await wait(RETRY_DELAY_MS)
      response = await ask()
    }
    return (await response.json()) as T
  } finally {
    clearTimeout(timer)
  }
}

type Refusal = { message?: string; code?: number; data?: unknown }

/** Sends a JSON-RPC 2.0 request. Fails with the message, code and data of an error. */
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
  // A gateway answered instead of the node. That doesn't mean null.
  if (answer?.result === undefined) throw new Error('rpc error')
  return answer.result
}

/** Sends a GraphQL request to a Sui node. */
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
