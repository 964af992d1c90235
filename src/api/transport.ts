import { isChinese, useI18n } from '../i18n/i18n'
import { wait } from '../platform/durations'
import { webHost } from '../platform/settings'
import { otaId } from '../platform/updates'
import { ApiError } from './ApiError'
import { readerId } from './readerId'
import { getToken, storeToken } from './sessionToken'

export { getToken }

export const BASE = `${webHost}/api/consumer`
export const SWAP_BASE = `${webHost}/api/swap`
export const SOCIAL_BASE = `${webHost}/api/social`
export const RADAR_BASE = `${webHost}/api/radar`
export const IM_BASE = `${webHost}/api/im`
export const RP_BASE = `${webHost}/api/rp`
export const LIVE_BASE = `${webHost}/api/live`

const TIMEOUT_MS = 15_000
/** The aggregator asks many exchanges before it answers. */
const SWAP_TIMEOUT_MS = 45_000

/** Reads that are on their way, by address. */
const inflightGets = new Map<string, Promise<unknown>>()

let onSessionEnded: (token: string) => void = () => {}

/** Whoever holds the session hears when the service refuses its token. */
export function whenSessionEnds(listener: typeof onSessionEnded): void {
  onSessionEnded = listener
}

/** Keeps the token of a new session, or forgets it when there is none any more. */
export function setToken(token: string | null): Promise<void> {
  // What was asked for one account is never handed to the next.
  inflightGets.clear()
  return storeToken(token)
}

/** One request to a service. An answer that is empty or not JSON is null. */
export async function doApiAt<T>(
  base: string,
  method: string,
  path: string,
  body?: unknown,
  timeoutMs = TIMEOUT_MS,
): Promise<T | null> {
  const isConsumer = base === BASE // the oldest service
  const language = currentLang() === 'zh' && !isConsumer ? 'zh-CN' : currentLang()
  const answer = await sendSigned(method, base + path, language, body, timeoutMs)
  if (answer.ok) return answer.body as T | null

  const error = refusal(answer)
  if (isConsumer) throw error
  const { errKey, needJoin, needApproval, needToken } = fieldsOf(answer.body)
  throw Object.assign(error, {
    errKey: errKey == null || errKey === '' ? undefined : String(errKey),
    needJoin,
    needApproval,
    needToken,
  })
}

/** One request to the swap aggregator, which knows no accounts. */
export async function swapApi<T>(method: string, path: string, body?: unknown): Promise<T | null> {
  const headers = { 'content-type': 'application/json' }
  // Whatever it is asked, it only answers.
  const answer = await retryLostResponse(() =>
    send(method, SWAP_BASE + path, headers, body, SWAP_TIMEOUT_MS),
  )
  if (!answer.ok) throw refusal(answer)
  return answer.body as T | null
}

/** `doApiAt`, but screens that ask for the same at the same moment share one request. */
export function apiAt<T>(
  base: string,
  method: string,
  path: string,
  body?: unknown,
  timeoutMs?: number,
): Promise<T | null> {
  const request = () => doApiAt<T>(base, method, path, body, timeoutMs)
  if (method.toUpperCase() !== 'GET' || body !== undefined) {
    // A read from before a change must not answer whoever asks after it.
    return request().finally(() => inflightGets.clear())
  }

  // Whoever changed the language asks for the same texts anew.
  const ask = `${useI18n.getState().lang} ${base} ${path}`
  const pending = inflightGets.get(ask)
  if (pending) return pending as Promise<T | null>

  const sent = request()
  inflightGets.set(ask, sent)
  const forget = () => {
    if (inflightGets.get(ask) === sent) inflightGets.delete(ask)
  }
  sent.then(forget, forget)
  return sent
}

type ConsumerCall = [method: string, path: string, body?: unknown, timeoutMs?: number]

/** The same for the consumer service. */
export const doApi = <T>(...call: ConsumerCall) => doApiAt<T>(BASE, ...call)
export const api = <T>(...call: ConsumerCall) => apiAt<T>(BASE, ...call)

/** Browsers repeat by themselves what got no answer: with its own name a request counts once. */
export const requestId = () => `${Date.now()} ${Math.random()}`

type Answer = { ok: boolean; status: number; body: unknown }

/** One request to whomever, with an answer of whatever kind. */
export async function send(
  method: string,
  url: string,
  headers: Record<string, string>,
  body?: unknown,
  timeoutMs = TIMEOUT_MS,
  name = requestId(),
): Promise<Answer> {
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), timeoutMs)
  try {
    const response = await fetch(url, {
      method,
      headers: method === 'GET' ? headers : { ...headers, 'idempotency-key': name },
      body: body === undefined ? undefined : JSON.stringify(body),
      signal: abort.signal,
    })
    const { ok, status } = response
    return { ok, status, body: parseJson(await response.text()) }
  } finally {
    clearTimeout(timer)
  }
}

/** The way into an account. Other changes could be made twice by services that don't know their names. */
const SIGN_IN = /\/auth\/(email-otp|verify-otp|otp-login)$/

/** Asks once more when the answer got lost on the way, also behind a proxy. */
async function retryLostResponse(ask: () => Promise<Answer>): Promise<Answer> {
  const answer = await ask().catch((error) => {
    if (Object(error).name === 'AbortError') throw error // the user has waited long enough
    return null
  })
  return answer && answer.status < 502 ? answer : ask()
}

async function sendSigned(
  method: string,
  url: string,
  acceptLanguage: string,
  body: unknown,
  timeoutMs: number,
): Promise<Answer> {
  const [token, reader] = await Promise.all([getToken(), readerId()])
  const headers = { ...headersOf(token, acceptLanguage), ...(reader && { 'x-reader-id': reader }) }
  const name = requestId()
  const ask = () => send(method, url, headers, body, timeoutMs, name)
  const answer = await (method === 'GET' || SIGN_IN.test(url) ? retryLostResponse(ask) : ask())
  if (token && answer.status === 401 && fieldsOf(answer.body).code === 'SIGNED_OUT') {
    onSessionEnded(token)
  }
  return answer
}

/** Whether the service has ended the session of this token, which need not be the one in use. */
export async function revokeToken(token: string): Promise<boolean> {
  const url = `${BASE}/v1/consumer/auth/logout`
  const headers = headersOf(token, currentLang())
  const { ok, status, body } = await send('POST', url, headers)
  return status === 401 || (ok && body !== null) // a hotel's sign-in page ends nothing
}

function headersOf(token: string | null, acceptLanguage: string): Record<string, string> {
  return {
    'content-type': 'application/json',
    'accept-language': acceptLanguage,
    // The header before knows two languages; what the service writes itself can be in all of them.
    'x-app-language': useI18n.getState().lang,
    'x-app-update-id': otaId() ?? 'embedded',
    ...(token ? { authorization: `Bearer ${token}` } : {}),
  }
}

function refusal({ status, body }: Answer): ApiError {
  const { message, code } = fieldsOf(body)
  const told = typeof message === 'string' ? message : ''
  return new ApiError(told || statusMessage(status), status, code)
}

/** For a response without a message of its own. Neither HTTP/2 nor React Native has a `statusText`. */
export const statusMessage = (status: number) => `HTTP ${status}: request failed`

function fieldsOf(body: unknown): Record<string, unknown> {
  return body !== null && typeof body === 'object' ? (body as Record<string, unknown>) : {}
}

export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null // An empty answer or a proxy's HTML page: whoever asked treats it as no data.
  }
}

/** The service speaks Chinese and English. */
export function currentLang(): 'zh' | 'en' {
  return isChinese() ? 'zh' : 'en'
}

/** Runs an upload again when the network or the service, not the file, made it fail. */
export async function withUploadRetry<T>(upload: () => Promise<T>, attempts = 3): Promise<T> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await upload()
    } catch (error) {
      if (attempt >= attempts || !isRetryableUploadErr(error)) throw error
      await wait(800 * attempt ** 2)
    }
  }
}

export function isRetryableUploadErr(error: unknown): boolean {
  const { status } = fieldsOf(error)
  return typeof status !== 'number' || status >= 500 || status === 408
}

export function toFileUri(path: string): string {
  return path.startsWith('/') ? `file://${path}` : path
}
