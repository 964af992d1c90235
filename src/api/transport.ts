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
/** The aggregator queries many exchanges before it responds. */
const SWAP_TIMEOUT_MS = 45_000

/** GET requests without a response yet, by language and URL. */
const inflightGets = new Map<string, Promise<unknown>>()

let onSessionEnded: (token: string) => void = () => {}

/** Sets the function to call when the service rejects a token because its session has ended. */
export function whenSessionEnds(listener: typeof onSessionEnded): void {
  onSessionEnded = listener
}

/** Stores the token of a new session, or deletes the old one if there is none. */
export function setToken(token: string | null): Promise<void> {
  // The next account must not join requests of this one.
  inflightGets.clear()
  return storeToken(token)
}

/** The API client: sends a request to a service. Returns null if the response is empty or not JSON. */
export async function doApiAt<T>(
  base: string,
  method: string,
  path: string,
  body?: unknown,
  timeoutMs = TIMEOUT_MS,
): Promise<T | null> {
  const isConsumer = base === BASE // the oldest service
  const language = currentLang() === 'zh' && !isConsumer ? 'zh-CN' : currentLang()
  const response = await sendSigned(method, base + path, language, body, timeoutMs)
  if (response.ok) return response.body as T | null

  const error = errorOf(response)
  if (isConsumer) throw error
  const { errKey, needJoin, needApproval, needToken } = fieldsOf(response.body)
  throw Object.assign(error, {
    errKey: errKey == null || errKey === '' ? undefined : String(errKey),
    needJoin,
    needApproval,
    needToken,
  })
}

/** Sends a request to the swap aggregator, which has no accounts. */
export async function swapApi<T>(method: string, path: string, body?: unknown): Promise<T | null> {
  const headers = { 'content-type': 'application/json' }
  // Its requests change nothing, so all of them can be repeated.
  const response = await retryLostResponse(() =>
    send(method, SWAP_BASE + path, headers, body, SWAP_TIMEOUT_MS),
  )
  if (!response.ok) throw errorOf(response)
  return response.body as T | null
}

/** Like `doApiAt`, with request deduplication: identical GET requests share one response. */
export function apiAt<T>(
  base: string,
  method: string,
  path: string,
  body?: unknown,
  timeoutMs?: number,
): Promise<T | null> {
  const request = () => doApiAt<T>(base, method, path, body, timeoutMs)
  if (method.toUpperCase() !== 'GET' || body !== undefined) {
    // Later reads must not join one that began before this change.
    return request().finally(() => inflightGets.clear())
  }

  // Responses contain texts in the user's language.
  const key = `${useI18n.getState().lang} ${base} ${path}`
  const pending = inflightGets.get(key)
  if (pending) return pending as Promise<T | null>

  const sent = request()
  inflightGets.set(key, sent)
  const forget = () => {
    if (inflightGets.get(key) === sent) inflightGets.delete(key)
  }
  sent.then(forget, forget)
  return sent
}

type ConsumerCall = [method: string, path: string, body?: unknown, timeoutMs?: number]

/** `doApiAt` and `apiAt` for the consumer service. */
export const doApi = <T>(...call: ConsumerCall) => doApiAt<T>(BASE, ...call)
export const api = <T>(...call: ConsumerCall) => apiAt<T>(BASE, ...call)

/** An idempotency key: browsers resend requests without a response by themselves. */
export const requestId = () => `${Date.now()} ${Math.random()}`

type Answer = { ok: boolean; status: number; body: unknown }

/** Sends a request to any URL, and resolves for every HTTP status. */
export async function send(
  method: string,
  url: string,
  headers: Record<string, string>,
  body?: unknown,
  timeoutMs = TIMEOUT_MS,
  idempotencyKey = requestId(),
): Promise<Answer> {
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), timeoutMs)
  try {
    const response = await fetch(url, {
      method,
      headers: method === 'GET' ? headers : { ...headers, 'idempotency-key': idempotencyKey },
      body: body === undefined ? undefined : JSON.stringify(body),
      signal: abort.signal,
    })
    const { ok, status } = response
    return { ok, status, body: parseJson(await response.text()) }
  } finally {
    clearTimeout(timer)
  }
}

/** Changes that can be repeated. Services without idempotency keys would execute others twice. */
const SIGN_IN = /\/auth\/(email-otp|verify-otp|otp-login)$/

/** Retries a request once after a lost response, or if a proxy could not reach the service. */
async function retryLostResponse(request: () => Promise<Answer>): Promise<Answer> {
  const response = await request().catch((error) => {
    if (Object(error).name === 'AbortError') throw error // The user has already waited for the timeout.
    return null
  })
  return response && response.status < 502 ? response : request()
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
  const key = requestId()
  const request = () => send(method, url, headers, body, timeoutMs, key)
  const canRepeat = method === 'GET' || SIGN_IN.test(url)
  const response = await (canRepeat ? retryLostResponse(request) : request())
  if (token && response.status === 401 && fieldsOf(response.body).code === 'SIGNED_OUT') {
    onSessionEnded(token)
  }
  return response
}

/** Token revocation: ends the session of a token, which may differ from the current one. Returns whether it has ended. */
export async function revokeToken(token: string): Promise<boolean> {
  const url = `${BASE}/v1/consumer/auth/logout`
  const headers = headersOf(token, currentLang())
  const { ok, status, body } = await send('POST', url, headers)
  return status === 401 || (ok && body !== null) // A captive portal answers 200 with HTML.
}

function headersOf(token: string | null, acceptLanguage: string): Record<string, string> {
  return {
    'content-type': 'application/json',
    'accept-language': acceptLanguage,
    // `accept-language` is Chinese or English. The service has its own messages in all languages.
    'x-app-language': useI18n.getState().lang,
    'x-app-update-id': otaId() ?? 'embedded',
    ...(token ? { authorization: `Bearer ${token}` } : {}),
  }
}

function errorOf({ status, body }: Answer): ApiError {
  const { message, code } = fieldsOf(body)
  const text = typeof message === 'string' ? message : ''
  return new ApiError(text || statusMessage(status), status, code)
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
    return null // An empty response, or the HTML page of a proxy.
  }
}

/** The language of the services' messages. */
export function currentLang(): 'zh' | 'en' {
  return isChinese() ? 'zh' : 'en'
}

/** Retries an upload, unless it failed because of the file. */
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
