/*
 * Tests the transport against a fake `fetch` and two in-memory stores, without network or device
 * storage. Before each test, the stores are emptied and the modules loaded anew, so neither a
 * cached token nor a pending request carries over. Tests queue responses in `fetchMock`, send
 * requests, and then examine results, headers or the number of calls. Modules that share state
 * with the transport, such as the language store, must be imported inside the test, after that
 * reset.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import type { LangCode } from '../i18n/i18n'

/**
 * Vitest moves `vi.mock` above the imports, so its factories can only use variables that are
 * hoisted as well. The maps outlive the module reset, hence the clearing in `beforeEach`.
 */
const stores = vi.hoisted(() => ({
  secure: new Map<string, string>(),
  plain: new Map<string, string>(),
}))
// Returns null for a missing key, which the callers check for. `void` discards the result of the
// map, so that writes resolve to undefined.
vi.mock('../platform/secureStore', () => ({
  secureStore: {
    get: async (key: string) => stores.secure.get(key) ?? null,
    set: async (key: string, value: string) => void stores.secure.set(key, value),
    remove: async (key: string) => void stores.secure.delete(key),
  },
}))
vi.mock('@react-native-async-storage/async-storage', () => ({
  default: {
    getItem: async (key: string) => stores.plain.get(key) ?? null,
    setItem: async (key: string, value: string) => void stores.plain.set(key, value),
    removeItem: async (key: string) => void stores.plain.delete(key),
  },
}))

const TOKEN = 'vx_consumer_token'
const fetchMock = vi.fn<typeof fetch>()
let transport: typeof import('./transport')

// The first import compiles React Native, which takes long on a busy machine.
beforeAll(() => import('./transport'), 60_000)

// The order matters: without the reset before it, the import would return the module of the
// previous test, with its token and pending requests. `mockReset` also discards queued responses
// that a test didn't use.
beforeEach(async () => {
  stores.secure.clear()
  stores.plain.clear()
  vi.stubGlobal('fetch', fetchMock.mockReset())
  vi.resetModules()
  transport = await import('./transport')
})
afterEach(() => vi.useRealTimers())

/**
 * Creates a new response per call, because a body can be read only once.
 */
const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status })

/**
 * Counts calls from zero. Without such a call the result is undefined, so a check of a header then
 * fails.
 */
const headersOf = (call: number) =>
  fetchMock.mock.calls[call]?.[1]?.headers as Record<string, string>

describe('GET requests', () => {
  // The single call also shows that status 500 is not repeated, unlike a lost connection. The
  // third request succeeds only if the failed one is no longer shared.
  test('share a pending response, even if it fails, but not a completed one', async () => {
    fetchMock.mockImplementationOnce(async () => json({ message: 'busy' }, 500))
    const results = await Promise.allSettled([
      transport.api('GET', '/a'),
      transport.api('GET', '/a'),
    ])
    expect(results.map(({ status }) => status)).toEqual(['rejected', 'rejected'])
    expect(fetchMock).toHaveBeenCalledTimes(1)

    fetchMock.mockImplementationOnce(async () => json({ n: 2 }))
    expect(await transport.api('GET', '/a')).toEqual({ n: 2 })
  })

  // After a lost connection, nobody knows whether a change was carried out, so repeating it could
  // apply it twice. The mock would answer a second attempt with `{ n: 1 }`, so a repeated POST
  // would resolve and fail the test.
  test('are repeated if the connection fails, but changes are not', async () => {
    const connectionError = new TypeError('Failed to fetch')
    fetchMock.mockRejectedValueOnce(connectionError).mockImplementation(async () => json({ n: 1 }))
    expect(await transport.api('GET', '/a')).toEqual({ n: 1 })

    fetchMock.mockRejectedValueOnce(connectionError)
    await expect(transport.api('POST', '/a', {})).rejects.toBe(connectionError)
  })

  // Six requests, six calls: two services, two POSTs, and two GETs with a body, which are not
  // shared even if the bodies are equal.
  test('of different services are separate, and changes never share a response', async () => {
    fetchMock.mockImplementation(async () => json({}))
    const { api, apiAt, SOCIAL_BASE, RADAR_BASE } = transport
    await Promise.all([
      apiAt(SOCIAL_BASE, 'GET', '/a'),
      apiAt(RADAR_BASE, 'GET', '/a'),
      api('POST', '/a', {}),
      api('POST', '/a', {}),
      api('GET', '/a', { with: 'a body' }),
      api('GET', '/a', { with: 'a body' }),
    ])
    expect(fetchMock).toHaveBeenCalledTimes(6)
  })

  test('in different languages are separate', async () => {
    // Imported here to get the same instance as the transport. One loaded before the reset would
    // be a different store, and setting its language would have no effect.
    const { useI18n } = await import('../i18n/i18n')
    fetchMock.mockImplementation(async () => json({}))
    const before = transport.api('GET', '/banners')
    useI18n.setState({ lang: 'ja' })
    await Promise.all([before, transport.api('GET', '/banners')])
    expect(headersOf(1)['x-app-language']).toBe('ja')
  })

  // Keeps the first response open until the end. If the last GET joined that request, it would
  // wait for a response that comes only afterwards, and the test would time out.
  test('after a change do not join one from before', async () => {
    let answerFirst = (_: Response) => {}
    fetchMock.mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)))
    fetchMock.mockImplementation(async () => json({ label: 'new' }))
    const before = transport.api('GET', '/wallet/list')
    await transport.api('POST', '/wallet/rename', { label: 'new' })
    expect(await transport.api('GET', '/wallet/list')).toEqual({ label: 'new' })
    answerFirst(json({ label: 'old' }))
    await before
  })

  test('do not join those of the previous account', async () => {
    await transport.setToken('first')
    let answerFirst = (_: Response) => {}
    fetchMock.mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)))
    fetchMock.mockImplementationOnce(async () => json({ owner: 'second' }))

    const first = transport.api('GET', '/wallet/list')
    // The token is read asynchronously before the request leaves. Waiting for the call ensures
    // that it carries the first token, not the second.
    await vi.waitFor(() => expect(fetchMock).toHaveBeenCalled())
    await transport.setToken('second')
    expect(await transport.api('GET', '/wallet/list')).toEqual({ owner: 'second' })
    expect(headersOf(1).authorization).toBe('Bearer second')

    // The transport still delivers the late response to whoever asked for it. Dropping outdated
    // ones is up to the caller.
    answerFirst(json({ owner: 'first' }))
    expect(await first).toEqual({ owner: 'first' })
  })
})

/**
 * The same body goes to two services: at `rp` the error keeps `errKey` and `needJoin`, at
 * `consumer` its `errKey` stays undefined. The other rows cover odd values: the number 7 becomes
 * "7", an empty key undefined, and a message that isn't a string gives way to "HTTP 400: request
 * failed".
 */
const gate = { message: 'join first', code: 40301, errKey: 'rp.err.needJoin', needJoin: true }
test.each([
  [
    'consumer',
    json(gate, 403),
    { message: 'join first', status: 403, code: 40301, errKey: undefined },
  ],
  ['rp', json({ ...gate, needApproval: true }, 403), { ...gate, needApproval: true, status: 403 }],
  ['rp', json({ errKey: 7 }, 400), { message: 'HTTP 400: request failed', errKey: '7' }],
  ['rp', json({ errKey: '' }, 400), { errKey: undefined }],
  ['consumer', json({ message: { text: 'odd' } }, 400), { message: 'HTTP 400: request failed' }],
  [
    'consumer',
    new Response('<html>', { status: 502 }),
    { message: 'HTTP 502: request failed', status: 502, code: undefined },
  ],
  ['swap', new Response('', { status: 500 }), { message: 'HTTP 500: request failed', status: 500 }],
])(
  'an error response of the %s service throws an ApiError with its fields',
  async (service, answer, fields) => {
    // The table creates each response once, so every call gets a copy whose body is still unread.
    fetchMock.mockImplementation(async () => answer.clone())
    const { doApi, doApiAt, swapApi, RP_BASE } = transport
    const request =
      service === 'consumer'
        ? doApi('GET', '/a')
        : service === 'rp'
          ? doApiAt(RP_BASE, 'GET', '/a')
          : swapApi('GET', '/a')
    // Turns the rejection into a value. A request that wrongly succeeds fails the next check,
    // since its result isn't named "ApiError".
    const error = await request.catch((raised) => raised)
    expect(error).toMatchObject({ name: 'ApiError', ...fields })
  },
)

test.each(['', 'OK', '<html>sign in to the Wi-Fi</html>'])(
  'the response %j returns null',
  async (text) => {
    // The status is 200, so only the content reveals that this is no answer of the service.
    // `requireContent` turns the null into an error.
    fetchMock.mockResolvedValueOnce(new Response(text))
    expect(await transport.doApi('GET', '/a')).toBeNull()
  },
)

test('a request without a response fails after its timeout', async () => {
  // Must come before the request, or its timeout would run on the real clock.
  vi.useFakeTimers()
  // Never responds and rejects only on abort, as the real `fetch` does, so nothing but the timeout
  // can end the request.
  fetchMock.mockImplementation(
    (_url, init) =>
      new Promise((_, reject) => {
        init?.signal?.addEventListener('abort', () => reject(init.signal?.reason))
      }),
  )
  const settled = vi.fn()
  transport.doApi('GET', '/a', undefined, 7000).catch(settled)
  // The asynchronous variant also lets promises continue, which the request needs to get as far as
  // `fetch`. It is pending at 6999 ms and fails at 7000.
  await vi.advanceTimersByTimeAsync(6999)
  expect(settled).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(settled).toHaveBeenCalledWith(expect.objectContaining({ name: 'AbortError' }))
})

test.each<[LangCode, string, string]>([
  ['zht', 'zh', 'zh-CN'],
  ['ja', 'en', 'en'],
])('requests in %s ask for the language %s, or %s at newer services', async (lang, old, newer) => {
  const { useI18n } = await import('../i18n/i18n')
  useI18n.setState({ lang })
  fetchMock.mockImplementation(async () => json({}))
  await transport.doApi('GET', '/a')
  await transport.doApiAt(transport.IM_BASE, 'GET', '/a')
  expect(headersOf(0)['accept-language']).toBe(old)
  expect(headersOf(1)['accept-language']).toBe(newer)
  // Both stores are empty, so there is no token to send.
  expect(headersOf(0)).not.toHaveProperty('authorization')
})

describe('the session token', () => {
  test('moves from the unencrypted to the secure store', async () => {
    stores.plain.set(TOKEN, 'old')
    expect(await transport.getToken()).toBe('old')
    expect(stores.secure.get(TOKEN)).toBe('old')
    expect(stores.plain.size).toBe(0)
  })

  // The read may still move the old token to the secure store. The removal is queued behind it and
  // deletes it there, and `getToken` prefers the newer null to what it has read.
  test('is not restored by a read that was pending during sign-out', async () => {
    stores.plain.set(TOKEN, 'old')
    const read = transport.getToken()
    await transport.setToken(null)
    expect(await read).toBeNull()
    expect(await transport.getToken()).toBeNull()
    expect([...stores.secure, ...stores.plain]).toEqual([])
  })
})

// Columns: statuses by attempt, expected attempts, total wait. Zero stands for an error without a
// status. One repetition waits 800 ms and two wait 4000, so the second pause lasts 3200. Status
// 413 isn't repeated, so the 200 behind it is never reached.
test.each([
  ['twice busy', [503, 503, 200], 3, 4000],
  ['always busy', [503, 503, 503], 3, 4000],
  ['timed out once', [408, 200], 2, 800],
  ['cut off once', [0, 200], 2, 800],
  ['too large', [413, 200], 1, 0],
])('an upload that is %s', async (_case, statuses, attempts, waitedMs) => {
  vi.useFakeTimers()
  const { ApiError } = await import('./ApiError')
  const upload = vi.fn(async () => {
    // The mock records a call before running it, so the first attempt reads index 0.
    const status = statuses[upload.mock.calls.length - 1] ?? 0
    if (status === 200) return 'stored'
    throw status ? new ApiError('refused', status) : new Error('no network')
  })
  const startedAt = Date.now()
  // Handles both outcomes before the clock moves, so a rejection never goes unhandled, and notes
  // the fake time at which the upload settled.
  const outcome = transport.withUploadRetry(upload).then(
    (result) => [result, Date.now()],
    ({ status }) => [status, Date.now()],
  )
  await vi.runAllTimersAsync()
  // The last attempt decides: "twice busy" ends with the 200 at index 2 and returns "stored",
  // while "always busy" rejects with the 503 there.
  const last = statuses[attempts - 1]
  expect(await outcome).toEqual([last === 200 ? 'stored' : last, startedAt + waitedMs])
  expect(upload).toHaveBeenCalledTimes(attempts)
})
