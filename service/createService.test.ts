import { once } from 'node:events'
import { type IncomingMessage, request } from 'node:http'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startService, type TestService } from './testClient'

let running: TestService
beforeAll(async () => {
  running = await startService()
})
afterAll(() => running.end())

/** `fetch` does not let us name the host. */
const ask = (method: string, path: string, headers: Record<string, string>) =>
  new Promise<{ status?: number; location?: string }>((resolve, reject) => {
    request(running.service.origin + path, { method, headers }, (answer) => {
      answer.resume()
      resolve({ status: answer.statusCode, location: answer.headers.location })
    })
      .on('error', reject)
      .end()
  })

test('only the own origin is served and may write', async () => {
  const { port, host, origin } = new URL(running.service.origin)
  const strangers = `127.0.0.1:${port}`
  expect(await ask('GET', '/health', { host: `evil.test:${port}` })).toMatchObject({ status: 421 })
  expect(await ask('GET', '/dev/mail', { host: strangers })).toEqual({
    status: 307,
    location: `${origin}/dev/mail`,
  })
  const post = (from: string) => ask('POST', '/dev/fault', { host, origin: from })
  expect(await post(`http://${strangers}`)).toMatchObject({ status: 403 })
  expect(await post('null')).toMatchObject({ status: 403 })
  expect(await post(origin)).toMatchObject({ status: 400 })
})

test.each([
  ['/api/im/ws', 'http://evil.test', 403],
  ['/%zz', 'http://evil.test', 400],
  ['/%00', undefined, 400],
  ['/api/consumer/v1/consumer/balance/subscribe', undefined, 401],
])('a socket that is refused at %s for %s does not stay open', async (path, origin, status) => {
  const { host } = new URL(running.service.origin)
  const upgrade = { connection: 'upgrade', upgrade: 'websocket', 'sec-websocket-version': '13' }
  const headers = { host, ...(origin && { origin }), ...upgrade }
  const refused = request(running.service.origin + path, { headers }).end()
  const [answer] = (await once(refused, 'response')) as [IncomingMessage]
  expect(answer.statusCode).toBe(status)
  await expect.poll(() => answer.socket.closed).toBe(true)
})

test('planned faults strike as often as asked, before or after the work', async () => {
  const { token } = running.signIn('ann@example.test')
  const path = '/api/consumer/v1/consumer/contacts'
  const plan = (fault: object) => running.call('POST', '/dev/fault', { body: { path, ...fault } })
  let added = 0
  const add = () =>
    running.call('POST', '/contacts', { token, body: { address: `place ${++added}` } })
  const count = async () => (await running.call('GET', '/contacts', { token })).body.list.length

  await plan({ method: 'POST', status: 503, times: 2 })
  expect(await count()).toBe(0)
  expect([(await add()).status, (await add()).status, (await add()).status]).toEqual([
    503, 503, 200,
  ])
  expect(await count()).toBe(1)

  await plan({ method: 'POST', drop: true })
  await expect(add()).rejects.toThrow()
  expect(await count()).toBe(1)

  await plan({ method: 'POST', drop: true, after: true })
  await expect(add()).rejects.toThrow()
  expect(await count()).toBe(2)
})

test('what a browser repeats by itself is done once, and gets the first answer', async () => {
  const { token } = running.signIn('repeats@example.test')
  const other = running.signIn('other@example.test').token
  const path = '/api/social/v1/social/post'
  const add = (id: string, text: string, as = token) =>
    running.call('POST', path, { token: as, body: { text }, headers: { 'idempotency-key': id } })
  await running.call('POST', '/dev/fault', { body: { path, drop: true, after: true } })
  await expect(add('a', 'Bob')).rejects.toThrow()
  const [again, meanwhile] = await Promise.all([add('a', 'Bob'), add('a', 'Bob')])
  expect(again.body).toEqual({ id: expect.any(Number) })
  expect(meanwhile.body).toEqual(again.body)
  for (const answer of [
    await add('b', 'Bob'),
    await add('a', 'Carl'),
    await add('a', 'Bob', other),
  ])
    expect(answer.body.id).not.toBe(again.body.id)
  const own = '/api/social/v1/social/feed?scope=following'
  const { body, headers } = await running.call('GET', own, { token })
  expect([body.list.length, headers.get('cache-control')]).toEqual([3, 'no-store'])

  // A file that goes to the disk as it comes cannot be compared.
  const file = await fetch(`${running.service.origin}/api/live/v1/live/media/1/file`, {
    method: 'PUT',
    headers: { authorization: `Bearer ${token}`, 'idempotency-key': 'c' },
    body: 'x',
  })
  expect(file.status).toBe(404)
})

test('an unchanged client configuration costs an empty answer', async () => {
  const get = (etag = '') =>
    running.call('GET', '/client-config', { headers: { 'if-none-match': etag } })
  const first = await get()
  expect(first.body).toMatchObject({ ok: true, config: { hongbao: { maxSlots: 200 } } })
  const etag = first.headers.get('etag') ?? ''
  expect((await get(etag)).status).toBe(304)
  const perp = { defaultLeverage: 3, maxLeverageFallback: 10 }
  await running.call('POST', '/dev/set', { body: { key: 'clientConfig', value: { perp } } })
  expect((await get(etag)).body.config.perp).toEqual(perp)
})
