let tokenName = 'vx_jwt'

/** The app leaves the session token in the page's local storage, under a name of its own per page. */
export function readTokenFrom(name: 'vx_jwt' | 'vx_jwt_pk'): void {
  tokenName = name
}

/** Read for each request: the app replaces the token at every sign-in and sign-out. */
export const sessionToken = () => localStorage.getItem(tokenName) ?? ''

/** See src/api/readerId.ts. Web Workers have no local storage, but their requests cause no warnings. */
const readerId = () => globalThis.localStorage?.getItem('vx_reader')

/** A refusal of the service. The message is a Chinese sentence for the user. */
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
  /** Without a body it is a GET, with one a POST. */
  body?: unknown
  /** Instead of the token the app left, for a session that was opened a moment ago. */
  token?: string
}

/** In full: a worker that came as text has no address that a path could begin from. */
const home = globalThis.location?.origin ?? ''

/** Ample for the rounds of a new key on a slow line. */
const TIMEOUT_MS = 50_000

/** Longer requests, such as the rounds of a signature, take seconds on a line that is as slow as this. */
const LONG = 10_000
const SLOW_MS = 100
/** The last answer was slow, and said that the service takes packed requests. */
let packs = false

async function packed(text: string): Promise<ArrayBuffer> {
  const stream = new Blob([text]).stream().pipeThrough(new CompressionStream('gzip'))
  return new Response(stream).arrayBuffer()
}

/**
 * One JSON call on the consumer service, as in `callService('/wallet/list')`. An answer can be lost although
 * the work was done: the same request is sent once more, and browsers do so by themselves, too. By its name
 * the service knows it, and answers the same.
 */
export async function callService<Answer>(path: string, request: Request = {}): Promise<Answer> {
  const name = `${Date.now()} ${Math.random()}`
  const signal = AbortSignal.timeout(TIMEOUT_MS)
  try {
    return await send(path, request, name, signal)
  } catch (error) {
    if (signal.aborted || (error instanceof RefusedError && error.status < 500)) throw error
    return send(path, request, name, signal)
  }
}

async function send<Answer>(
  path: string,
  { body, token = sessionToken() }: Request,
  name: string,
  signal: AbortSignal,
): Promise<Answer> {
  const sent = body === undefined ? undefined : JSON.stringify(body)
  const isPacked = packs && sent && sent.length > LONG && 'CompressionStream' in globalThis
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
        ...(sent && { 'content-type': 'application/json', 'idempotency-key': name }),
        ...(isPacked && { 'content-encoding': 'gzip' }),
      },
      body: isPacked ? await packed(sent) : sent,
      signal,
    })
    text = await response.text()
    packs = Date.now() - askedAt > SLOW_MS && response.headers.get('accept-encoding') === 'gzip'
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
