import { ApiError } from '../../api/ApiError'
import { send, statusMessage } from '../../api/transport'
import { exchangeHost } from '../../platform/settings'
import { osdexToken, refuseSession } from './session'

export const OSDEX_BASE = `${exchangeHost}/v1`
/** Where the exchange's vault keeps the users' USDC. */
export const OSDEX_CHAIN = 'ARBITRUM'
export const OSDEX_CHAIN_ID = 42161

type Options = {
  /** Sends the token of the current login. */
  auth?: boolean
  body?: unknown
  timeoutMs?: number
  /** Idempotency key. Exchanges that support it execute the same request only once. */
  id?: string
}

/** Sends a request to the exchange. Returns null if the response is empty or not JSON. */
export async function req<Answer>(
  method: string,
  path: string,
  { auth = false, body, timeoutMs, id }: Options = {},
): Promise<Answer> {
  const headers: Record<string, string> = { 'content-type': 'application/json' }
  if (auth) {
    const token = osdexToken()
    if (!token) throw new ApiError('OSDEX not logged in', 401)
    headers.authorization = token
  }

  const answer = await send(method, OSDEX_BASE + path, headers, body, timeoutMs, id)
  if (answer.ok) return answer.body as Answer

  const { status, body: refusal } = answer
  if (status === 401 && headers.authorization) refuseSession(headers.authorization)
  const message = pickErrMsg(refusal) || statusMessage(status)
  throw new ApiError(message, status, Object(refusal).code)
}

/** Whether the response was lost. The exchange may have executed the request. */
export const isResponseLost = (error: unknown) =>
  !(error instanceof ApiError) || error.status >= 500

const MESSAGE_FIELDS = ['detail', 'error', 'message', 'reason', 'msg']

/** Finds the error message of the exchange in any of its formats. Empty if there is none. */
export function pickErrMsg(body: unknown): string {
  if (typeof body === 'string') return body
  if (!body || typeof body !== 'object') return ''
  for (const name of MESSAGE_FIELDS) {
    const message = messageIn((body as Record<string, unknown>)[name])
    if (message) return message
  }
  return ''
}

function messageIn(field: unknown): string {
  if (typeof field === 'string') return field.trim()
  if (!field || typeof field !== 'object') return ''
  const list = Array.isArray(field) ? field.map(itemText).filter(Boolean).join('; ') : ''
  return list || pickErrMsg(field) || JSON.stringify(field).slice(0, 200)
}

const itemText = (item: unknown): string =>
  typeof item === 'string'
    ? item
    : String((item as { msg?: unknown } | null)?.msg || JSON.stringify(item))
