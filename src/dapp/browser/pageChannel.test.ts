/*
 * Drives a page channel with fake timers and hand-made page messages, and records what it injects
 * and which requests it reports. The cases cover repetition and confirmation of responses, the end
 * of a document, attribution to an origin, and malformed input.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ProviderRequest, RequestingPage } from '../protocol'
import { createPageChannel } from './pageChannel'

const SITE = 'https://a.test'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function openChannel() {
  const injected: string[] = []
  const requests: [RequestingPage, ProviderRequest][] = []
  const channel = createPageChannel({
    tab: '1',
    // Prefixing the origin lets one string comparison check both the script and the page it is
    // meant for.
    inject: (script, origin) => injected.push(`${origin} ${script}`),
    onRequest: (...request) => requests.push(request),
    onUserAgent: () => {},
  })
  // Makes the site the displayed one. Without this, its requests would wait as early ones and
  // never reach the list.
  channel.onNavigate(SITE)
  // The page argument is the document ID: a new value with the same origin stands for a reload of
  // the site.
  const sendMessage = (message: object, page = 'one', origin = SITE) =>
    channel.receive(JSON.stringify({ ...message, page }), origin)
  return { channel, injected, requests, sendMessage }
}

const sign = { __vxdapp: true, id: 3, method: 'personal_sign', params: ['0x00'] }

test('a response is repeated until the page confirms it, and a poll triggers it immediately', () => {
  const { injected, requests, sendMessage } = openChannel()
  sendMessage(sign)
  sendMessage({ __vxsol: true, id: 's3', method: 'sol_signMessage', params: {} })
  for (const [page, request] of requests) page.reply(request, null, { signature: 'ok' })
  expect(injected).toEqual([
    `${SITE} window.__vxResolve?.(3,null,{"signature":"ok"},"one");true`,
    `${SITE} window.__vxSolResolve?.("s3",null,{"signature":"ok"},"one");true`,
  ])

  // Confirms the first response, so in the next second only the second one repeats, at 500 and
  // 1000 ms: 2 + 2 = 4.
  sendMessage({ __vxack: 3 })
  vi.advanceTimersByTime(1000)
  expect(injected).toHaveLength(4)
  sendMessage({ __vxpoll: 's3' })
  // Already confirmed and therefore no longer pending, so this poll adds nothing.
  sendMessage({ __vxpoll: 3 })
  expect(injected).toHaveLength(5)

  vi.advanceTimersByTime(400_000)
  // One first send for each response, 400 repeats of the unconfirmed one and one poll. The 400
  // seconds would allow 800 repeats, so the limit is what stops them.
  expect(injected).toHaveLength(1 + 1 + 400 + 1)
  // Reaching the limit ends the timer but keeps the response, so a poll can still fetch it.
  sendMessage({ __vxpoll: 's3' })
  expect(injected).toHaveLength(404)
})

test.each([
  [
    'the next document of the site',
    ({ sendMessage }: Opened) => sendMessage({ __vxua: 'Chrome/99' }, 'two'),
  ],
  ['another site', ({ channel }: Opened) => channel.onNavigate('https://b.test')],
])('a late response is not sent to %s', (_next, navigate) => {
  const opened = openChannel()
  const { injected, requests, sendMessage } = opened
  sendMessage(sign)
  // Stays unanswered until after the navigation, while request 3 is answered before it and is
  // still repeating.
  sendMessage({ ...sign, id: 4 })
  const [first, late] = requests
  first?.[0].reply(first[1], { code: 4001, message: '用户取消' })
  expect(injected).toEqual([
    `${SITE} window.__vxResolve?.(3,{"code":4001,"message":"用户取消"},null,"one");true`,
  ])

  navigate(opened)
  late?.[0].reply(late[1], null, '0xsignature')
  late?.[0].inject('leak()')
  // Long enough for ten repeats of the first response, which shows that closing the document also
  // cleared its timer.
  vi.advanceTimersByTime(5000)
  expect(injected).toHaveLength(1)
  expect(late?.[0].signal.aborted).toBe(true)
})

type Opened = ReturnType<typeof openChannel>

test('a request is attributed to the origin that the platform reports, and frames are ignored', () => {
  const { channel, injected, requests, sendMessage } = openChannel()
  sendMessage(sign)
  // The origin inside the message is ignored. The reported one is not displayed, so the request is
  // held back instead of being passed on.
  sendMessage({ ...sign, origin: SITE }, 'one', 'https://frame.test')
  const sites = () => requests.map(([page]) => page.origin)
  expect(sites()).toEqual([SITE])

  const [request] = requests
  request?.[0].reply(request[1], null, '0xsignature')
  expect(injected).toEqual([`${SITE} window.__vxResolve?.(3,null,"0xsignature","one");true`])

  // The request of the next page arrives before the platform reports the navigation.
  sendMessage(sign, 'two', 'https://next.test')
  // Releases the early request of this origin and drops the one held for the frame.
  channel.onNavigate('https://next.test')
  expect(sites()).toEqual([SITE, 'https://next.test'])
})

// Each row stops at a different check: missing origin, missing document ID, failed parsing, and a
// request without a method.
test.each([
  ['a message without an origin', JSON.stringify({ ...sign, page: 'one' }), ''],
  ['a message without a document ID', JSON.stringify(sign), SITE],
  ['text that is not JSON', 'webpack', SITE],
  ['a call without a method', JSON.stringify({ __vxdapp: true, id: 1, page: 'one' }), SITE],
])('%s is ignored', (_what, text, origin) => {
  const { channel, requests } = openChannel()
  channel.receive(text, origin)
  expect(requests).toEqual([])
})
