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
    inject: (script, origin) => injected.push(`${origin} ${script}`),
    onRequest: (...request) => requests.push(request),
    onUserAgent: () => {},
  })
  channel.moved(SITE)
  const say = (message: object, page = 'one', origin = SITE) =>
    channel.receive(JSON.stringify({ ...message, page }), origin)
  return { channel, injected, requests, say }
}

const sign = { __vxdapp: true, id: 3, method: 'personal_sign', params: ['0x00'] }

test('an answer is repeated until it has arrived, and a poll brings it at once', () => {
  const { injected, requests, say } = openChannel()
  say(sign)
  say({ __vxsol: true, id: 's3', method: 'sol_signMessage', params: {} })
  for (const [page, request] of requests) page.reply(request, null, { signature: 'ok' })
  expect(injected).toEqual([
    `${SITE} window.__vxResolve?.(3,null,{"signature":"ok"},"one");true`,
    `${SITE} window.__vxSolResolve?.("s3",null,{"signature":"ok"},"one");true`,
  ])

  say({ __vxack: 3 })
  vi.advanceTimersByTime(1000)
  expect(injected).toHaveLength(4)
  say({ __vxpoll: 's3' })
  say({ __vxpoll: 3 })
  expect(injected).toHaveLength(5)

  vi.advanceTimersByTime(400_000)
  expect(injected).toHaveLength(1 + 1 + 400 + 1)
  say({ __vxpoll: 's3' })
  expect(injected).toHaveLength(404)
})

test.each([
  ['the next document of the site', ({ say }: Opened) => say({ __vxua: 'Chrome/99' }, 'two')],
  ['another site', ({ channel }: Opened) => channel.moved('https://b.test')],
])('an answer never reaches %s', (_next, leave) => {
  const opened = openChannel()
  const { injected, requests, say } = opened
  say(sign)
  say({ ...sign, id: 4 })
  const [first, late] = requests
  first?.[0].reply(first[1], { code: 4001, message: '用户取消' })
  expect(injected).toEqual([
    `${SITE} window.__vxResolve?.(3,{"code":4001,"message":"用户取消"},null,"one");true`,
  ])

  leave(opened)
  late?.[0].reply(late[1], null, '0xsignature')
  late?.[0].inject('leak()')
  vi.advanceTimersByTime(5000)
  expect(injected).toHaveLength(1)
  expect(late?.[0].gone.aborted).toBe(true)
})

type Opened = ReturnType<typeof openChannel>

test('a page speaks for its own site alone, and no frame asks or takes an answer away from it', () => {
  const { channel, injected, requests, say } = openChannel()
  say(sign)
  say({ ...sign, origin: SITE }, 'one', 'https://frame.test')
  const sites = () => requests.map(([page]) => page.origin)
  expect(sites()).toEqual([SITE])

  const [asked] = requests
  asked?.[0].reply(asked[1], null, '0xsignature')
  expect(injected).toEqual([`${SITE} window.__vxResolve?.(3,null,"0xsignature","one");true`])

  // The next page speaks before the platform tells that it shows.
  say(sign, 'two', 'https://next.test')
  channel.moved('https://next.test')
  expect(sites()).toEqual([SITE, 'https://next.test'])
})

test.each([
  ['a document that belongs to no site', JSON.stringify({ ...sign, page: 'one' }), ''],
  ['a message without a mark', JSON.stringify(sign), SITE],
  ['text that is no message', 'webpack', SITE],
  ['a call without a method', JSON.stringify({ __vxdapp: true, id: 1, page: 'one' }), SITE],
])('%s is not heard', (_what, text, origin) => {
  const { channel, requests } = openChannel()
  channel.receive(text, origin)
  expect(requests).toEqual([])
})
