/*
 * Checks what the API functions really send, without a network or a phone. The first table runs
 * each call against a stubbed `fetch` and compares method, path and body; the second drives
 * `Im.uploadFile` with prepared answers and counts its attempts. Storage is mocked to hold
 * nothing, and `fetch` is cleared before each test, so the first recorded call belongs to the
 * current row.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { Auth, Hongbao, Notifications } from './account'
import { Im } from './im'
import { Live } from './live'
import { Social } from './social'
import { Tx } from './wallet'

/**
 * Vitest moves `vi.mock` above the imports, so the mock it refers to has to be created by
 * `vi.hoisted` to exist by then.
 */
const uploadFile = vi.hoisted(() => vi.fn())
vi.mock('../platform/uploadFile', () => ({ uploadFile }))
vi.mock('../platform/secureStore', () => ({ secureStore: { get: async () => null } }))
vi.mock('@react-native-async-storage/async-storage', () => ({
  default: { getItem: async () => null },
}))

/**
 * Creates a new response for each call because a body can be read only once.
 */
const fetchMock = vi.fn<typeof fetch>(async () => new Response('{}'))
beforeEach(() => {
  vi.stubGlobal('fetch', fetchMock.mockClear())
})

/**
 * Unencoded, joining would request "/rooms/AB12/end?x=#/join": everything after "#" is never sent,
 * so the request would reach "end".
 */
const HOSTILE = 'AB12/end?x=#'
const SAFE = 'AB12%2Fend%3Fx%3D%23'

test.each<[() => Promise<unknown>, string, string?]>([
  // A code from a link must not turn joining one room into ending another.
  [() => Live.join(HOSTILE), `POST /api/live/v1/live/rooms/${SAFE}/join`, '{}'],
  [() => Hongbao.detail(HOSTILE), `GET /api/consumer/v1/consumer/hongbao/${SAFE}`],
  [() => Live.hall(''), 'GET /api/live/v1/live/rooms'],
  [
    () => Auth.otpBegin('a@b.c'),
    'POST /api/consumer/v1/consumer/auth/email-otp',
    '{"email":"a@b.c"}',
  ],
  [
    () => Notifications.list({ lang: 'zh', limit: 30, before: 812 }),
    'GET /api/consumer/v1/consumer/notifications?box=all&before=812&limit=30&lang=zh',
  ],
  [() => Notifications.read(55, 'tx'), 'POST /api/consumer/v1/consumer/notifications/read/55'],
  [() => Tx.list(1, 30, 7), 'GET /api/consumer/v1/consumer/tx?page=1&limit=30&walletId=7'],
  // Position 0 is a position, an empty cursor is none.
  [
    () => Im.messages(12, { afterSeq: 0 }),
    'GET /api/im/v1/im/messages?convId=12&afterSeq=0&limit=50',
  ],
  [() => Social.feed({ cursor: '' }), 'GET /api/social/v1/social/feed?scope=discover&limit=20'],
  [() => Social.searchUsers(''), 'GET /api/social/v1/social/search/users?q='],
  [() => Social.repost(3, '', 'a'), 'POST /api/social/v1/social/post/3/repost', '{"clientId":"a"}'],
  [() => Im.joinGroup(4, null, 'AB'), 'POST /api/im/v1/im/conversations/4/join', '{"code":"AB"}'],
])('call %# goes to its own address with its own body', async (send, request, body) => {
  // A row without a third entry expects an undefined body, not an empty object. Bodies are
  // compared as text, so the order of their keys matters too.
  await send()
  const [url, init] = fetchMock.mock.calls[0] ?? []
  expect(`${init?.method} ${String(url).replace(/^https?:\/\/[^/]+/, '')}`).toBe(request)
  expect(init?.body).toBe(body)
})

// Success needs a `url`, not just status 200. Only the 502 is retried, up to three attempts; the
// 413 fails at once with the service's own message and code.
test.each([
  [200, '{"url":"/f/1"}', 1, { url: '/f/1' }],
  [200, '{"id":1}', 1, { message: 'upload failed', status: 200 }],
  [413, '{"message":"too large","code":41301}', 1, { message: 'too large', code: 41301 }],
  [502, '<html>', 3, { message: 'upload failed', status: 502 }],
])('a file answered with %i %s is sent %i time(s)', async (status, body, attempts, outcome) => {
  vi.useFakeTimers()
  uploadFile.mockReset().mockResolvedValue({ status, body })
  // The rejection is caught right away, as it happens while the timers run and would otherwise
  // count as unhandled. The caught error then becomes the outcome to compare.
  const upload = Im.uploadFile('/tmp/a.png', { kind: 'image', name: '猫 1.png' }).catch((e) => e)
  await vi.runAllTimersAsync()
  expect(await upload).toMatchObject(outcome)
  expect(uploadFile).toHaveBeenCalledTimes(attempts)
  const [, uri, headers] = uploadFile.mock.calls[0] ?? []
  expect(uri).toBe('file:///tmp/a.png')
  expect(headers).toMatchObject({ 'x-media-name': '%E7%8C%AB%201.png', 'x-media-mime': '' })
  vi.useRealTimers()
})
