import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ProviderRequest, RequestingPage } from '../protocol'
import { siteTag } from '../siteTag'
import { createPageChannel } from './pageChannel'

const site = `https://a.test ${siteTag('secret', 'https://a.test')}`
const [one, two] = [`${site} one`, `${site} two`]

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function openChannel() {
  const injected: string[] = []
  const requests: [RequestingPage, ProviderRequest][] = []
  const channel = createPageChannel({
    viewSecret: 'secret',
    inject: (script) => injected.push(script),
    onRequest: (...request) => requests.push(request),
    onUserAgent: () => {},
  })
  const say = (message: object, page = one) => channel.receive(JSON.stringify({ ...message, page }))
  return { channel, injected, requests, say }
}

const sign = { __vxdapp: true, id: 3, method: 'personal_sign', params: ['0x00'] }

test('an answer is repeated until it has arrived, and a poll brings it at once', () => {
  const { injected, requests, say } = openChannel()
  say(sign)
  say({ __vxsol: true, id: 's3', method: 'sol_signMessage', params: {} })
  for (const [page, request] of requests) page.reply(request, null, { signature: 'ok' })
  expect(injected).toEqual([
    `window.__vxResolve?.(3,null,{"signature":"ok"},"${one}");true`,
    `window.__vxSolResolve?.("s3",null,{"signature":"ok"},"${one}");true`,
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

test('an answer never reaches the page that took the place of the one that asked', () => {
  const { injected, requests, say } = openChannel()
  say(sign)
  say({ ...sign, id: 4 })
  const [first, late] = requests
  first?.[0].reply(first[1], '用户取消')
  expect(injected).toEqual([`window.__vxResolve?.(3,{"message":"用户取消"},null,"${one}");true`])

  say({ __vxua: 'Chrome/99' }, two)
  late?.[0].reply(late[1], null, '0xsignature')
  late?.[0].inject('leak()')
  vi.advanceTimersByTime(5000)
  expect(injected).toHaveLength(1)
})

test.each([
  [
    'a site that speaks for another',
    JSON.stringify({ ...sign, page: one.replace('a.test', 'b.test') }),
  ],
  ['a message without a mark', JSON.stringify(sign)],
  ['text that is no message', 'webpack'],
  ['a call without a method', JSON.stringify({ __vxdapp: true, id: 1, page: one })],
])('%s is not heard', (_what, text) => {
  const { channel, requests } = openChannel()
  channel.receive(text)
  expect(requests).toEqual([])
})
