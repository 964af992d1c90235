import { beforeEach, expect, test, vi } from 'vitest'
import { DAY } from '../../platform/durations'

/**
 * Vitest moves `vi.mock` calls above the imports, so the state that their factories use is hoisted
 * as well. Resetting the modules doesn't clear this object, which is why `beforeEach` empties it.
 */
const outside = vi.hoisted(() => ({ items: new Map<string, string>(), signed: 0 }))
vi.mock('../../platform/secureStore', () => ({
  secureStore: {
    get: async (name: string) => outside.items.get(name) ?? null,
    set: async (name: string, value: string) => void outside.items.set(name, value),
    remove: async (name: string) => void outside.items.delete(name),
  },
}))
vi.mock('../../account/keys/bridge', () => ({
  signMpc: () => ({
    async call() {
      // Counts before answering, so a count of 0 proves that the wallet was never asked.
      outside.signed++
      return { signature: '0x1' }
    },
  }),
}))

const NOW = Date.UTC(2030, 0)
/**
 * The capital A shows that comparisons ignore case, because the stored key and `addr` are in lower
 * case.
 */
const OWN = `0xAb${'0'.repeat(38)}`
const STORED = `osdex_jwt_${OWN.toLowerCase()}`
const ctx = { address: OWN, user: { id: 1 }, wallet: { id: 1, addresses: {} } }
const stored = (left: number) =>
  JSON.stringify({ addr: OWN.toLowerCase(), token: 'old', exp: NOW + left })

/**
 * `rest` directly follows the last line, so a caller starts it with a line break.
 */
const textFor = (site = 'localhost:8080', account = OWN, rest = '') =>
  `${site} wants you to sign in with your Ethereum account:
${account}

URI: http://localhost:8080/exchange
Version: 1
Chain ID: 42161
Nonce: 8d3f0a62
Issued At: 2030-01-01T00:00:00.000Z${rest}`

/** Responses of the exchange by the end of the path. A number is an error status. */
let answers: Record<string, unknown>
let client: typeof import('./login') & typeof import('./session') & typeof import('./request')

beforeEach(async () => {
  // Only the date is frozen, which makes expiry times exact. Real timers keep running.
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] })
  // The imports below then evaluate the modules again. Otherwise a token held in memory by one
  // test would reach the next.
  vi.resetModules()
  outside.items.clear()
  outside.signed = 0
  answers = { nonce: { message: textFor() }, verify: { token: 'new', expiresIn: 0 }, me: {} }
  vi.stubGlobal('fetch', async (url: string) => {
    // The last path segment selects the answer, so `/auth/nonce` reads `answers.nonce`.
    const answer = answers[url.split('/').at(-1) ?? '']
    return typeof answer === 'number'
      ? new Response('{"detail":"no"}', { status: answer })
      : new Response(JSON.stringify(answer))
  })
  client = {
    ...(await import('./login')),
    ...(await import('./session')),
    ...(await import('./request')),
  }
})

// A stored login needs more than a minute left: at exactly 60,000 ms the wallet signs again, and
// one millisecond more keeps the old token.
test.each([
  [60_000, 'new', 1],
  [60_001, 'old', 0],
])('a stored login with %i ms left gives the %s token', async (left, token, signatures) => {
  outside.items.set(STORED, stored(left))
  expect(await client.osdexEnsureToken(ctx)).toBe(token)
  expect([client.osdexToken(), outside.signed]).toEqual([token, signatures])
})

test('a login without an expiry lasts a day, and is only valid for its address', async () => {
  await client.osdexLogin(ctx)
  expect(JSON.parse(outside.items.get(STORED) ?? '')).toEqual({
    addr: OWN.toLowerCase(),
    token: 'new',
    exp: NOW + DAY,
  })
  expect(await client.osdexResume('0xCd')).toBe(false)
  // Upper-casing also changes the prefix to `0X`, so it is restored and only the digits differ in
  // case.
  expect(await client.osdexResume(OWN.toUpperCase().replace('X', 'x'))).toBe(true)
})

// Each text breaks a rule of the login check. In the row without a nonce in free text, the address
// itself has digits, but it is removed before the search for a random part, so it can't pass as
// one.
test.each([
  ['of another site', textFor('bank.example')],
  ['for another address', textFor(undefined, `0x${'cd'.repeat(20)}`)],
  ['that hides the sign-in message in another text', `Hello\n${textFor('bank.example')}`],
  ['with the URI of another site', textFor().replace('localhost:8080/exchange', 'bank.example')],
  [
    'that grants permissions',
    textFor(undefined, undefined, '\nResources:\n- urn:recap:eyJhdHQiOnt9fQ'),
  ],
  ['without a nonce', textFor().replace(/\nNonce.*/, '')],
  ['without the standard format, for another site', 'Log in to bank.example. Nonce: 839201'],
  ['that names another address', `Pay out to 0x${'cd'.repeat(20)}. Nonce: 839201`],
  ['with data for a program', '{"sell": "BTC", "nonce": 8392011}'],
  ['without the standard format and a nonce', `Log in to Ostrivane as ${OWN}`],
  ['of hexadecimal bytes', `0x${'1f'.repeat(32)}`],
  ['that is empty', ''],
  ['that is missing', undefined],
])('a login text %s is not signed', async (_, message) => {
  answers.nonce = { message }
  await expect(client.osdexLogin(ctx)).rejects.toThrow('已拒绝签名')
  // The rejection alone wouldn't show that the check ran before the signature.
  expect(outside.signed).toBe(0)
})

// The standard format permits one line of greeting before the URI. In the free text, `8f2c41` has
// six characters including digits, the shortest random part that is accepted.
test.each([
  ['with a greeting', textFor().replace('\n\n', '\n\nWelcome!\n\n')],
  [
    'with all optional fields',
    textFor(
      undefined,
      undefined,
      '\nNot Before: 2030-01-01\nRequest ID: 7\nResources:\n- https://a.example',
    ),
  ],
  [
    'without the standard format',
    `Welcome to Ostrivane! Sign this message to log in.\n\nWallet: ${OWN}\nNonce: 8f2c41`,
  ],
])('a login text %s is signed', async (_, message) => {
  answers.nonce = { message }
  expect(await client.osdexLogin(ctx)).toBe('new')
})

test('a response without a token is an error', async () => {
  answers.verify = {}
  await expect(client.osdexLogin(ctx)).rejects.toThrow('没有完成登录')
  expect(client.osdexToken()).toBeNull()
})

test("a rejected token isn't used again", async () => {
  outside.items.set(STORED, stored(90_000))
  await client.osdexEnsureToken(ctx)
  answers.order = 401
  await expect(client.req('POST', '/order', { auth: true })).rejects.toThrow('no')
  expect(client.osdexToken()).toBeNull()
  expect(await client.osdexEnsureToken(ctx)).toBe('new')
  // The refusal names the token it concerns, so a late 401 for the old one must not end the new
  // login.
  client.refuseSession('old') // a late response to an earlier request
  expect(client.osdexToken()).toBe('new')
})

// A 401 proves that the login has ended, so memory and store are cleared. A 500 says nothing about
// the token, so both keep it.
test.each([
  [401, false, false],
  [500, true, true],
])('after status %i the address is still logged in: %s', async (status, resumes, keeps) => {
  outside.items.set(STORED, stored(90_000))
  answers.me = status
  expect(await client.osdexResume(OWN)).toBe(resumes)
  expect([client.osdexToken() !== null, outside.items.size > 0]).toEqual([keeps, keeps])
  const request = client.req('GET', '/account/me', { auth: true })
  await expect(request).rejects.toMatchObject({ status })
})

// A blank `detail` falls through to `error`, but an empty list doesn't and is written out as `[]`.
// List entries are joined and blank ones dropped.
test.each<[unknown, string]>([
  ['plain words', 'plain words'],
  [{ detail: [{ msg: 'one' }, { msg: 'two' }, ''] }, 'one; two'],
  [{ detail: ' ', error: { code: 1, reason: ' market_closed ' } }, 'market_closed'],
  [{ detail: [], message: 'later' }, '[]'],
  [{ error: { code: 7 } }, '{"code":7}'],
  [{ code: 7 }, ''],
  [null, ''],
])('the error response %j gives the message %j', (body, message) => {
  expect(client.pickErrMsg(body)).toBe(message)
})
