/*
 * Tests the running service over HTTP: one instance is started for the whole file, so accounts,
 * planned faults and settings written by one test stay in place for the next. Most requests go
 * through the test client, but raw Node requests are used where the Host or upgrade headers
 * matter. The tests cover the origin check, refused web sockets, planned faults, replayed
 * responses and the client configuration. Each signs in under its own addresses, which keeps the
 * counts independent.
 */
import { once } from 'node:events'
import { type IncomingMessage, request } from 'node:http'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startService, type TestService } from './testClient'

let server: TestService
beforeAll(async () => {
  server = await startService()
})
afterAll(() => server.end())

/** `fetch` doesn't allow setting the Host header. */
const sendRequest = (method: string, path: string, headers: Record<string, string>) =>
  new Promise<{ status?: number; location?: string }>((resolve, reject) => {
    // The URL decides where the connection goes, while `headers.host` decides what the service
    // sees, so a foreign host name still reaches this instance.
    request(server.service.origin + path, { method, headers }, (response) => {
      // The body isn't needed, but Node keeps the connection busy until it is consumed.
      response.resume()
      resolve({ status: response.statusCode, location: response.headers.location })
    })
      .on('error', reject)
      .end()
  })

test("only requests for the service's own origin are served, and only its pages may send changes", async () => {
  const { port, host, origin } = new URL(server.service.origin)
  // This is the same server under another name, which makes it another origin: pages are
  // redirected to the real one, and changes sent from it get 403.
  const untrustedHost = `127.0.0.1:${port}`
  expect(await sendRequest('GET', '/health', { host: `evil.test:${port}` })).toMatchObject({
    status: 421,
  })
  expect(await sendRequest('GET', '/dev/mail', { host: untrustedHost })).toEqual({
    status: 307,
    location: `${origin}/dev/mail`,
  })
  const post = (from: string) => sendRequest('POST', '/dev/fault', { host, origin: from })
  expect(await post(`http://${untrustedHost}`)).toMatchObject({ status: 403 })
  expect(await post('null')).toMatchObject({ status: 403 })
  // The request has no body, so 400 instead of 403 shows that it passed the origin check and
  // failed later.
  expect(await post(origin)).toMatchObject({ status: 400 })
})

test.each([
  ['/api/im/ws', 'http://evil.test', 403],
  ['/%zz', 'http://evil.test', 400],
  ['/%00', undefined, 400],
  ['/api/consumer/v1/consumer/balance/subscribe', undefined, 401],
])('a refused web socket at %s from %s is closed', async (path, origin, status) => {
  const { host } = new URL(server.service.origin)
  const upgrade = { connection: 'upgrade', upgrade: 'websocket', 'sec-websocket-version': '13' }
  const headers = { host, ...(origin && { origin }), ...upgrade }
  // A refusal arrives as an ordinary response, because Node emits `upgrade` only when the server
  // agrees to switch protocols.
  const refused = request(server.service.origin + path, { headers }).end()
  const [response] = (await once(refused, 'response')) as [IncomingMessage]
  expect(response.statusCode).toBe(status)
  // The status alone doesn't prove that the connection ended, and closing can come slightly after
  // the response, hence the polling.
  await expect.poll(() => response.socket.closed).toBe(true)
})

test('a fault affects the given number of requests, before or after the service handles them', async () => {
  const { token } = server.signIn('ann@example.test')
  const path = '/api/consumer/v1/consumer/contacts'
  const plan = (fault: object) => server.call('POST', '/dev/fault', { body: { path, ...fault } })
  let added = 0
  const add = () =>
    server.call('POST', '/contacts', { token, body: { address: `place ${++added}` } })
  const count = async () => (await server.call('GET', '/contacts', { token })).body.list.length

  // The fault is limited to POST, so `count`, which sends GET to the contacts, isn't meant to use
  // up one of the two failures.
  await plan({ method: 'POST', status: 503, times: 2 })
  expect(await count()).toBe(0)
  expect([(await add()).status, (await add()).status, (await add()).status]).toEqual([
    503, 503, 200,
  ])
  expect(await count()).toBe(1)

  await plan({ method: 'POST', drop: true })
  await expect(add()).rejects.toThrow()
  expect(await count()).toBe(1)

  // With `after`, the contact is stored before the connection drops, so the count rises from 1 to
  // 2 although the caller sees an error.
  await plan({ method: 'POST', drop: true, after: true })
  await expect(add()).rejects.toThrow()
  expect(await count()).toBe(2)
})

test('a request repeated by the browser runs once and gets the first response', async () => {
  const { token } = server.signIn('repeats@example.test')
  const other = server.signIn('other@example.test').token
  const path = '/api/social/v1/social/post'
  const addPost = (id: string, text: string, as = token) =>
    server.call('POST', path, { token: as, body: { text }, headers: { 'idempotency-key': id } })
  await server.call('POST', '/dev/fault', { body: { path, drop: true, after: true } })
  await expect(addPost('a', 'Bob')).rejects.toThrow()
  // Both repeats are sent at once, so they must share the stored result of the dropped request
  // even when they overlap.
  const [second, third] = await Promise.all([addPost('a', 'Bob'), addPost('a', 'Bob')])
  expect(second.body).toEqual({ id: expect.any(Number) })
  expect(third.body).toEqual(second.body)
  for (const response of [
    await addPost('b', 'Bob'),
    await addPost('a', 'Carl'),
    await addPost('a', 'Bob', other),
  ])
    expect(response.body.id).not.toBe(second.body.id)
  // Four posts exist by now: three by this account (key a with Bob, key b with Bob, key a with
  // Carl) and one by the other account. The feed holds 3, so neither repeat added a post.
  const feedPath = '/api/social/v1/social/feed?scope=following'
  const { body, headers } = await server.call('GET', feedPath, { token })
  expect([body.list.length, headers.get('cache-control')]).toEqual([3, 'no-store'])

  // Uploads that are streamed to disk can't be compared with earlier ones.
  const file = await fetch(`${server.service.origin}/api/live/v1/live/media/1/file`, {
    method: 'PUT',
    headers: { authorization: `Bearer ${token}`, 'idempotency-key': 'c' },
    body: 'x',
  })
  expect(file.status).toBe(404)
})

test('an unchanged client configuration gets an empty response', async () => {
  const get = (etag = '') =>
    server.call('GET', '/client-config', { headers: { 'if-none-match': etag } })
  const first = await get()
  expect(first.body).toMatchObject({ ok: true, config: { hongbao: { maxSlots: 200 } } })
  const etag = first.headers.get('etag') ?? ''
  expect((await get(etag)).status).toBe(304)
  const perp = { defaultLeverage: 3, maxLeverageFallback: 10 }
  // Changing the setting must also change the tag: the old one, which just gave 304, now gets a
  // full body again.
  await server.call('POST', '/dev/set', { body: { key: 'clientConfig', value: { perp } } })
  expect((await get(etag)).body.config.perp).toEqual(perp)
})
