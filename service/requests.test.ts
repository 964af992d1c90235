import type { InjectOptions } from 'fastify'
import { privateKeyToAccount } from 'viem/accounts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { z } from 'zod'
import { startService, type TestService } from './testClient'

type Route = { method: string; url: string; websocket?: boolean; schema: Record<string, z.ZodType> }

/** All routes of the service, collected while it starts. */
const found = vi.hoisted(() => ({
  routes: [] as Route[],
  /** RPC methods by the path of their node. For EVM, an external program implements them. */
  rpcMethods: {
    '/chain/evm/:key': ['eth_call', 'eth_sendRawTransaction', 'eth_getBalance'],
  } as Record<string, string[]>,
  queries: [] as string[],
}))
vi.mock('./requests', async (load) => {
  const original = await load<typeof import('./requests')>()
  return {
    ...original,
    validateRequests(app: import('./requests').App) {
      app.addHook('onRoute', (route) => void found.routes.push(route as unknown as Route))
      original.validateRequests(app)
    },
  }
})
vi.mock('./chains/jsonRpc', async (load) => {
  const original = await load<typeof import('./chains/jsonRpc')>()
  const serveRpc: typeof original.serveRpc = (app, path, methods) => {
    found.rpcMethods[path] = Object.keys(methods)
    original.serveRpc(app, path, methods)
  }
  return { ...original, serveRpc }
})
vi.mock('./chains/sui/queries', async (load) => {
  const original = await load<typeof import('./chains/sui/queries')>()
  const serveQueries: typeof original.serveQueries = (app, path, answers) => {
    found.queries = Object.keys(answers)
    original.serveQueries(app, path, answers)
  }
  return { ...original, serveQueries }
})
vi.mock('./rateLimit', () => ({ rateLimit: () => () => true })) // disables rate limits

const invalidValues = [
  ...[true, null, {}, [], [[1]], { a: { b: [] } }, -1, 1e308],
  ...['a\0b', 'constructor', 'x'.repeat(20_001)],
]
const account = privateKeyToAccount(`0x${'11'.repeat(32)}`)

/** Valid values by field name. */
const validValues: Record<string, unknown> = {
  address: account.address,
  chain: 'BSC',
  cursor: '1-1',
  after: '1-1',
  fromChain: 'BSC',
  toChain: 'BSC',
  key: 'BSC',
  qty: 1,
  symbol: 'BTC',
  targetKey: 'perp:BTC',
  tokenKey: 'perp:BTC',
  url: 'https://example.invalid/a.png',
  groupId: undefined,
  redpacketId: undefined,
  tradeEventId: undefined,
}

/** Fields for Tron's API, which parses them itself. */
const TRON = 'TJRabPrwbZy45sbavfcjinPJC18kjpRTv8'
const tronFields = {
  address: TRON,
  owner_address: TRON,
  contract_address: TRON,
  to_address: TRON,
  value: '1',
  amount: 1,
  function_selector: 'transfer(address,uint256)',
  parameter: '00',
  raw_data_hex: '00',
  signature: ['00'],
  transaction: '00',
}

let server: TestService
let token = ''
let exchangeToken = ''
const post = async (path: string, body: object) =>
  (await server.call('POST', path, { token, body })).body

/** Signs in and opens a live room, because some of the requests end them. */
async function prepare() {
  token = server.signIn('ann@example.test').token
  const { room } = await post('/api/live/v1/live/rooms', { title: 'Reef' })
  if (room) validValues.code = room.code
}

beforeAll(async () => {
  server = await startService()
  await prepare()
  const addresses = [{ family: 'EVM', address: account.address }]
  validValues.walletId = (await server.addWallet(token, addresses)).id
  const bob = server.signIn('bob@example.test')
  validValues.handle = server.service.people.person(bob.userId).handle
  await post('/api/im/v1/im/conversations/1/join', {})
  await post('/api/social/v1/social/post', { text: 'Hello' })
  await post('/api/live/v1/live/media/consent', {})

  const { address } = account
  const message = await post('/exchange/v1/auth/nonce', { address })
  const signature = await account.signMessage(message)
  exchangeToken = (await post('/exchange/v1/auth/verify', { address, signature })).token
})
afterAll(() => server.end())

// biome-ignore lint/suspicious/noExplicitAny: schema definitions have no common type
type Def = { type: string; [part: string]: any }

/** Returns a value that matches a schema, so that the request reaches the handler. */
function sample(schema: z.ZodType, name = ''): unknown {
  if (name in validValues) return validValues[name]
  const def: Def = schema._zod.def
  switch (def.type) {
    case 'object': {
      const fields = Object.entries<z.ZodType>(def.shape)
      return Object.fromEntries(fields.map(([field, inner]) => [field, sample(inner, field)]))
    }
    case 'record':
      return tronFields
    case 'array':
      return [sample(def.element)]
    case 'union':
      return sample(def.options[0])
    case 'enum':
      return Object.values(def.entries)[0]
    case 'literal':
      return def.values[0]
    case 'pipe':
      return sample(def.in._zod.def.type === 'transform' ? def.out : def.in)
    case 'number':
      return 1
    case 'boolean':
      return true
    case 'string':
    case 'custom':
      return '1'
    default:
      return def.innerType ? sample(def.innerType) : {}
  }
}

/** Yields copies of a value, each with one invalid value somewhere in it. */
function* invalidCopies(value: unknown): Generator<unknown> {
  yield* invalidValues
  if (!value || typeof value !== 'object') return
  for (const [field, inner] of Object.entries(value)) {
    for (const other of invalidCopies(inner)) {
      yield Array.isArray(value) ? [other] : { ...value, [field]: other }
    }
  }
}

/** Encodes a value for a URL. Fastify refuses longer path parameters. */
const encodeForUrl = (value: unknown) =>
  encodeURIComponent(typeof value === 'object' ? JSON.stringify(value) : String(value).slice(0, 90))

function* requestsTo({ method, url, schema }: Route): Generator<InjectOptions> {
  type Values = Record<string, unknown>
  const params = (schema.params ? sample(schema.params) : {}) as Values
  const query = (sample(schema.querystring as z.ZodType) ?? {}) as Values
  const body = schema.body && sample(schema.body)
  const type = schema.body?._zod.def.type === 'custom' ? 'octet-stream' : 'json'

  function request({ parts = params, asked = query, sent = body, more = '' }): InjectOptions {
    const path = url.replace(/:(\w+)(\([^)]*\))?|\*/g, (_, name = '*') => encodeForUrl(parts[name]))
    const fields = Object.entries(asked).filter(([, value]) => value !== undefined)
    const search = fields.map(([name, value]) => `${name}=${encodeForUrl(value)}`).join('&')
    return {
      method: method as 'GET',
      url: `${path}?${search}${more}`,
      ...(schema.body && {
        payload: JSON.stringify(sent),
        headers: { 'content-type': `application/${type}` },
      }),
    }
  }

  yield request({})
  for (const invalid of invalidValues) {
    for (const name of Object.keys(params)) yield request({ parts: { ...params, [name]: invalid } })
    for (const name of Object.keys(query)) {
      yield request({ asked: { ...query, [name]: invalid } })
      yield request({ more: `&${name}=${encodeForUrl(invalid)}` })
    }
  }
  if (!schema.body) return
  for (const sent of invalidCopies(body)) yield request({ sent })
  for (const name of url === '/chain/sui' ? found.queries : []) {
    for (const other of invalidValues)
      yield request({ sent: { query: `query ${name}`, variables: other } })
    const fields = ['owner', 'type', 'coinType', 'objectKeys', 'transaction', 'digest']
    for (const other of invalidValues) {
      const variables = Object.fromEntries(fields.map((field) => [field, other]))
      yield request({ sent: { query: `query ${name}`, variables } })
    }
  }
  for (const name of found.rpcMethods[url] ?? []) {
    for (const other of invalidValues) {
      yield request({ sent: { id: 1, method: name, params: [other, other] } })
    }
  }
}

test("invalid web socket frames don't crash the service", async () => {
  const { origin } = server.service
  await prepare()
  const sockets = found.routes.filter(({ websocket }) => websocket)
  expect(sockets.length).toBeGreaterThan(3)
  for (const { url } of sockets) {
    const socket = new WebSocket(`${origin.replace('http', 'ws')}${url}?token=${token}`, { origin })
    await new Promise((resolve) => socket.once('open', resolve))
    const types = ['auth', 'ping', 'join', 'to', 'join_room', 'leave_room']
    socket.send('{')
    for (const other of invalidValues) {
      socket.send(JSON.stringify(other))
      for (const type of types) {
        const frame = { type, token: other, roomId: other, uid: other, t: other, data: other }
        socket.send(JSON.stringify(frame))
      }
    }
    socket.close()
    await new Promise((resolve) => socket.once('close', resolve))
  }
  expect((await fetch(`${origin}/health`)).status).toBe(200)
})

/** Routes that delete what other requests need. */
const isDestructive = ({ method, url }: Route) =>
  method === 'DELETE' || /\/(logout|end|leave|transfer|kick|dev)\b/.test(url)

test('invalid requests never cause an internal error', async () => {
  const routes = found.routes
    .filter(({ method, websocket }) => /^(GET|POST|PUT|PATCH|DELETE)$/.test(method) && !websocket)
    .sort((a, b) => Number(isDestructive(a)) - Number(isDestructive(b)))
  expect(routes.length).toBeGreaterThan(250)
  const { app, origin } = server.service
  const host = new URL(origin).host
  const failures: string[] = []
  for (const route of routes) {
    await prepare()
    const authorization = route.url.startsWith('/exchange') ? exchangeToken : `Bearer ${token}`
    for (const request of requestsTo(route)) {
      for (const authHeaders of [{ authorization: authorization }, {}]) {
        const headers = { host, ...request.headers, ...authHeaders }
        const { statusCode } = await app.inject({ ...request, headers })
        const { method, url, payload = '' } = request
        if (statusCode >= 500) failures.push(`${method} ${url} ${payload}`.slice(0, 500))
      }
    }
  }
  expect(failures).toEqual([])
}, 120_000)
