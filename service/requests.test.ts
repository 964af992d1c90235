import type { InjectOptions } from 'fastify'
import { privateKeyToAccount } from 'viem/accounts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { z } from 'zod'
import { startService, type TestService } from './testClient'

type Route = { method: string; url: string; websocket?: boolean; schema: Record<string, z.ZodType> }

/** Everything that the running service answers to, heard while it starts. */
const found = vi.hoisted(() => ({
  routes: [] as Route[],
  /** By the path of their node; the EVM nodes have theirs from a program of others. */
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
vi.mock('./rateLimit', () => ({ rateLimit: () => () => true })) // nobody is too fast here

const odd = [
  ...[true, null, {}, [], [[1]], { a: { b: [] } }, -1, 1e308],
  ...['a\0b', 'constructor', 'x'.repeat(20_001)],
]
const account = privateKeyToAccount(`0x${'11'.repeat(32)}`)

/** Values that lead somewhere, by the name of their field. */
const known: Record<string, unknown> = {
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

/** The API of Tron reads its fields by itself. */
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

let online: TestService
let token = ''
let exchangeToken = ''
const post = async (path: string, body: object) =>
  (await online.call('POST', path, { token, body })).body

/** Signs in anew, as some requests sign out, and sees to it that a live room runs. */
async function prepare() {
  token = online.signIn('ann@example.test').token
  const { room } = await post('/api/live/v1/live/rooms', { title: 'Reef' })
  if (room) known.code = room.code
}

beforeAll(async () => {
  online = await startService()
  await prepare()
  const addresses = [{ family: 'EVM', address: account.address }]
  known.walletId = (await online.addWallet(token, addresses)).id
  const bob = online.signIn('bob@example.test')
  known.handle = online.service.people.person(bob.userId).handle
  await post('/api/im/v1/im/conversations/1/join', {})
  await post('/api/social/v1/social/post', { text: 'Hello' })
  await post('/api/live/v1/live/media/consent', {})

  const { address } = account
  const message = await post('/exchange/v1/auth/nonce', { address })
  const signature = await account.signMessage(message)
  exchangeToken = (await post('/exchange/v1/auth/verify', { address, signature })).token
})
afterAll(() => online.end())

// biome-ignore lint/suspicious/noExplicitAny: the inside of a description has no common type
type Def = { type: string; [part: string]: any }

/** Something that a description accepts, so that handlers are reached. */
function sample(schema: z.ZodType, name = ''): unknown {
  if (name in known) return known[name]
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

/** The same with one odd value, at every place and depth. */
function* spoiled(value: unknown): Generator<unknown> {
  yield* odd
  if (!value || typeof value !== 'object') return
  for (const [field, inner] of Object.entries(value)) {
    for (const other of spoiled(inner)) {
      yield Array.isArray(value) ? [other] : { ...value, [field]: other }
    }
  }
}

/** Longer parts of an address never reach a route. */
const inAddress = (value: unknown) =>
  encodeURIComponent(typeof value === 'object' ? JSON.stringify(value) : String(value).slice(0, 90))

function* requestsTo({ method, url, schema }: Route): Generator<InjectOptions> {
  type Values = Record<string, unknown>
  const params = (schema.params ? sample(schema.params) : {}) as Values
  const query = (sample(schema.querystring as z.ZodType) ?? {}) as Values
  const body = schema.body && sample(schema.body)
  const type = schema.body?._zod.def.type === 'custom' ? 'octet-stream' : 'json'

  function request({ parts = params, asked = query, sent = body, more = '' }): InjectOptions {
    const path = url.replace(/:(\w+)(\([^)]*\))?|\*/g, (_, name = '*') => inAddress(parts[name]))
    const fields = Object.entries(asked).filter(([, value]) => value !== undefined)
    const search = fields.map(([name, value]) => `${name}=${inAddress(value)}`).join('&')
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
  for (const other of odd) {
    for (const name of Object.keys(params)) yield request({ parts: { ...params, [name]: other } })
    for (const name of Object.keys(query)) {
      yield request({ asked: { ...query, [name]: other } })
      yield request({ more: `&${name}=${inAddress(other)}` })
    }
  }
  if (!schema.body) return
  for (const sent of spoiled(body)) yield request({ sent })
  for (const name of url === '/chain/sui' ? found.queries : []) {
    for (const other of odd) yield request({ sent: { query: `query ${name}`, variables: other } })
    const fields = ['owner', 'type', 'coinType', 'objectKeys', 'transaction', 'digest']
    for (const other of odd) {
      const variables = Object.fromEntries(fields.map((field) => [field, other]))
      yield request({ sent: { query: `query ${name}`, variables } })
    }
  }
  for (const name of found.rpcMethods[url] ?? []) {
    for (const other of odd) {
      yield request({ sent: { id: 1, method: name, params: [other, other] } })
    }
  }
}

test('no frame that makes no sense ends the service', async () => {
  const { origin } = online.service
  await prepare()
  const sockets = found.routes.filter(({ websocket }) => websocket)
  expect(sockets.length).toBeGreaterThan(3)
  for (const { url } of sockets) {
    const socket = new WebSocket(`${origin.replace('http', 'ws')}${url}?token=${token}`, { origin })
    await new Promise((resolve) => socket.once('open', resolve))
    const types = ['auth', 'ping', 'join', 'to', 'join_room', 'leave_room']
    socket.send('{')
    for (const other of odd) {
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

/** These take away what others need. */
const comesLast = ({ method, url }: Route) =>
  method === 'DELETE' || /\/(logout|end|leave|transfer|kick|dev)\b/.test(url)

test('no request that makes no sense is the fault of the service', async () => {
  const routes = found.routes
    .filter(({ method, websocket }) => /^(GET|POST|PUT|PATCH|DELETE)$/.test(method) && !websocket)
    .sort((a, b) => Number(comesLast(a)) - Number(comesLast(b)))
  expect(routes.length).toBeGreaterThan(250)
  const { app, origin } = online.service
  const host = new URL(origin).host
  const failures: string[] = []
  for (const route of routes) {
    await prepare()
    const own = route.url.startsWith('/exchange') ? exchangeToken : `Bearer ${token}`
    for (const request of requestsTo(route)) {
      for (const who of [{ authorization: own }, {}]) {
        const headers = { host, ...request.headers, ...who }
        const { statusCode } = await app.inject({ ...request, headers })
        const { method, url, payload = '' } = request
        if (statusCode >= 500) failures.push(`${method} ${url} ${payload}`.slice(0, 500))
      }
    }
  }
  expect(failures).toEqual([])
}, 120_000)
