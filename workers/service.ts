let tokenName = 'vx_jwt'

/** Sets the item of the local storage in which the app leaves the session token for this page. */
export function readTokenFrom(name: 'vx_jwt' | 'vx_jwt_pk'): void {
  tokenName = name
}

/** Don't cache it: the app replaces the token at every sign-in and sign-out. */
export const sessionToken = () => localStorage.getItem(tokenName) ?? ''

/** See src/api/readerId.ts. Web Workers have no local storage, but their requests cause no warnings. */
const readerId = () => globalThis.localStorage?.getItem('vx_reader')

/** An error response of the service. The message is a Chinese source text for the user. */
class RefusedError extends Error {
  override name = 'RefusedError'
  constructor(
    message: string,
    readonly status: number,
    readonly code?: string | number,
  ) {
    super(message)
  }
}

export type Request = {
  /** Makes the request a POST instead of a GET. */
  body?: unknown
  /** The token of a new session that the app doesn't know yet. */
  token?: string
}

/** Relative URLs don't work in a worker that was created from a string. */
const home = globalThis.location?.origin ?? ''

/** Enough for key generation on a slow connection. */
const TIMEOUT_MS = 50_000

/** Requests from this length on are compressed after a response that took longer than `SLOW_MS`. */
const COMPRESS_FROM_CHARS = 10_000
const SLOW_MS = 100
/** The last response was slow, and the service accepts compressed requests. */
let shouldCompress = false

async function compress(text: string): Promise<ArrayBuffer> {
  const stream = new Blob([text]).stream().pipeThrough(new CompressionStream('gzip'))
  return new Response(stream).arrayBuffer()
}

/**
 * Calls the consumer API, as in `callService('/wallet/list')`. Retries once, because a response can be lost
 * after the work was done. The idempotency key lets the service replay its response.
 */
export async function callService<Answer>(path: string, request: Request = {}): Promise<Answer> {
  const idempotencyKey = `${Date.now()} ${Math.random()}`
  const signal = AbortSignal.timeout(TIMEOUT_MS)
  try {
    return await send(path, request, idempotencyKey, signal)
  } catch (error) {
    if (signal.aborted || (error instanceof RefusedError && error.status < 500)) throw error
    return send(path, request, idempotencyKey, signal)
  }
}

async function send<Answer>(
  path: string,
  { body, token = sessionToken() }: Request,
  idempotencyKey: string,
  signal: AbortSignal,
): Promise<Answer> {
  const sent = body === undefined ? undefined : JSON.stringify(body)
  const isCompressed =
    shouldCompress && sent && sent.length > COMPRESS_FROM_CHARS && 'CompressionStream' in globalThis
  const askedAt = Date.now()
  const reader = readerId()
  let response: Response
  let text: string
  try {
    response = await fetch(`${home}/api/consumer/v1/consumer${path}`, {
      method: sent ? 'POST' : 'GET',
      headers: {
        ...(token ? { authorization: `Bearer ${token}` } : {}),
        ...(reader && { 'x-reader-id': reader }),
        ...(sent && { 'content-type': 'application/json', 'idempotency-key': idempotencyKey }),
        ...(isCompressed && { 'content-encoding': 'gzip' }),
      },
      body: isCompressed ? await compress(sent) : sent,
      signal,
    })
    text = await response.text()
    const isSlow = Date.now() - askedAt > SLOW_MS
    shouldCompress = isSlow && response.headers.get('accept-encoding') === 'gzip'
  } catch {
    throw new Error('连不上服务,请检查网络后重试')
  }
  const answer = parse(text)
  if (response.ok) return answer as Answer
  const { message, code } = (answer ?? {}) as { message?: string; code?: string | number }
  throw new RefusedError(message || '服务暂时繁忙,请稍后重试', response.status, code)
}

function parse(text: string): unknown {
  try {
    return text ? JSON.parse(text) : null
  } catch {
    return null
  }
}
