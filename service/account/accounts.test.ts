import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { startService, type TestService } from '../testClient'
import { networkOf } from './networkOf'

let running: TestService
beforeAll(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined)
  running = await startService()
})
afterEach(() => void vi.useRealTimers())
afterAll(() => running.end())

const later = (minutes: number) =>
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 })

async function requestCode(email: string, purpose?: string): Promise<string> {
  await running.call('POST', '/auth/email-otp', { body: { email, purpose } })
  const mails = await running.call('GET', `/dev/mail?to=${email}`)
  return mails.body[0].code
}
const verify = (email: string, otp: string) =>
  running.call('POST', '/auth/verify-otp', { body: { email, otp } })
const wrong = (code: string) => (code === '000000' ? '000001' : '000000')

test('a code proves its address once, and the proof lasts for a while', async () => {
  const code = await requestCode('Ann@Example.test')
  expect((await verify('ann@example.test', wrong(code))).status).toBe(400)
  expect((await verify('bob@example.test', code)).status).toBe(400)

  const { body } = await verify('ann@example.test', code)
  expect(body).toMatchObject({ hasAccount: false, hasWallet: false })
  const again = { email: 'ann@example.test', otp: code }
  expect(await from('203.0.113.8')('verify-otp', again)).toBe('BAD_CODE')
  // The answer may have been lost on the way.
  expect((await verify('ann@example.test', code)).body).toEqual(body)

  const signIn = () => running.call('POST', '/auth/otp-login', { body })
  expect((await signIn()).status).toBe(404)
  const { userId } = running.service.accounts.accountFor('ann@example.test')
  expect((await signIn()).body.userId).toBe(userId)
  const { token } = (await signIn()).body
  expect((await running.call('GET', '/auth/me', { token })).body.user).toEqual({
    id: userId,
    email: 'ann@example.test',
    tier: 'otp',
  })
  later(31)
  expect((await signIn()).status).toBe(401)
})

test('a code ends after ten minutes, after five wrong tries and with its successor', async () => {
  const old = await requestCode('cat@example.test')
  const code = await requestCode('cat@example.test')
  if (old !== code) expect((await verify('cat@example.test', old)).status).toBe(400)
  for (let tries = 0; tries < 5; tries += 1) await verify('cat@example.test', wrong(code))
  expect((await verify('cat@example.test', code)).status).toBe(400)

  const late = await requestCode('cat@example.test')
  later(11)
  expect((await verify('cat@example.test', late)).status).toBe(400)
})

test('nobody can go on guessing with ever new codes', async () => {
  const email = 'ida@example.test'
  for (let right = 0; right < 3; right += 1) await verify(email, await requestCode(email))
  const ask = () => running.call('POST', '/auth/email-otp', { body: { email } })
  for (let unused = 0; unused < 10; unused += 1) expect((await ask()).status).toBe(200)
  later(11)
  expect((await ask()).status).toBe(429)
  later(61)
  expect((await ask()).status).toBe(200)
})

/** Somebody in another network. */
const from = (remoteAddress: string) => async (path: string, payload: object) => {
  const { origin, app } = running.service
  const answer = await app.inject({
    method: 'POST',
    url: `/api/consumer/v1/consumer/auth/${path}`,
    headers: { host: new URL(origin).host },
    remoteAddress,
    payload,
  })
  return answer.json().code ?? answer.statusCode
}

test('strangers elsewhere use up neither the codes nor the tries of an owner', async () => {
  const email = 'jon@example.test'
  const [phone, ...strangers] = [1, 2, 3, 4, 5].map((nth) => from(`203.0.113.${nth}`))
  if (!phone) throw new Error('no phone')
  // A phone that has changed its network is elsewhere too.
  expect(await phone('verify-otp', { email, otp: await requestCode(email) })).toBe(200)

  const code = await requestCode(email)
  for (const stranger of strangers) {
    // Another answer would tell them that somebody signs in just now.
    for (let tries = 0; tries < 6; tries += 1) {
      expect(await stranger('verify-otp', { email, otp: wrong(code) })).toBe('BAD_CODE')
    }
    expect(await stranger('verify-otp', { email, otp: code })).not.toBe(200)
    for (let codes = 0; codes < 10; codes += 1) await stranger('email-otp', { email })
    expect(await stranger('email-otp', { email })).toBe('TOO_MANY_CODES')
  }
  expect(await phone('verify-otp', { email, otp: code })).toBe(200)
  // Nor do they keep one out who comes from a network of their own for the first time.
  expect(await from('203.0.113.6')('email-otp', { email })).toBe(200)
  expect(await phone('email-otp', { email })).toBe(200)
  expect((await verify(email, await requestCode(email))).status).toBe(200)
})

test('nobody guesses the codes of an address from ever new networks', async () => {
  const email = 'lea@example.test'
  await verify(email, await requestCode(email))
  const networks = Array.from({ length: 30 }, (_, nth) => from(`198.51.100.${nth}`))
  for (const guesser of networks) await guesser('email-otp', { email })
  const rows = running.service.db.prepare('select digest from codes where email = ?').all(email)
  expect(rows).toHaveLength(31)

  const guess = (network = 0, otp = '0') => networks[network]?.('verify-otp', { email, otp })
  for (let network = 0; network < 4; network += 1) expect(await guess(network)).toBe('BAD_CODE')
  expect(await guess(4)).toBe('CODE_SPENT')
  const askFor = async (network: number) => {
    await networks[network]?.('email-otp', { email })
    return (await running.call('GET', `/dev/mail?to=${email}`)).body[0].code
  }
  const code = await askFor(5)
  expect(await guess(6, code)).toBe('CODE_SPENT')
  expect(await guess(5, wrong(code))).toBe('CODE_SPENT')
  expect(await guess(5, code)).toBe('CODE_SPENT')
  // The owner on the way gets in all the same.
  expect(await guess(7, await askFor(7))).toBe(200)
})

test.each([
  ['203.0.113.9', '203.0.113.9'],
  ['::ffff:203.0.113.9', '::ffff:203.0.113.9'],
  ['2001:db8:1:2:3:4:5:6', '2001:db8:1:2'],
  ['2001:db8::6', '2001:db8:0:0'],
  ['::1', '0:0:0:0'],
])('%s sends from the network %s', (address, network) => {
  expect(networkOf(address)).toBe(network)
})

test('nobody guesses codes of many addresses', async () => {
  const guesser = from('203.0.113.9')
  const lou = { email: 'lou@example.test' }
  const enter = async () => guesser('verify-otp', { ...lou, otp: await requestCode(lou.email) })
  expect(await enter()).toBe(200)
  const answers = new Set<unknown>()
  for (let nth = 0; nth < 101; nth += 1) {
    answers.add(await guesser('email-otp', { email: `${nth}@example.test` }))
    answers.add(await guesser('verify-otp', { email: `${nth}@example.test`, otp: '0' }))
  }
  expect([...answers]).toEqual([200, 'BAD_CODE', 'TOO_MANY_CODES'])
  expect(await guesser('email-otp', { email: 'kim@example.test' })).toBe('TOO_MANY_CODES')
  // Nor does anybody learn who signs in there: Lou does, and still can.
  for (const email of ['kim@example.test', lou.email]) {
    expect(await guesser('verify-otp', { email, otp: '0' })).toBe('TOO_MANY_CODES')
  }
  expect(await enter()).toBe(200)
  expect(await guesser('email-otp', lou)).toBe(200)
  running.service.db.exec("update codes set sent = 5 where sender = '203.0.113.9'")
  expect(await guesser('email-otp', lou)).toBe('TOO_MANY_CODES')
})

test('a code for the recovery key signs nobody in', async () => {
  running.service.accounts.accountFor('dan@example.test')
  const { body } = await verify(
    'dan@example.test',
    await requestCode('dan@example.test', 'recovery_reset'),
  )
  expect(running.service.accounts.codeHolder(body.tempToken)?.purpose).toBe('recovery_reset')
  expect((await running.call('POST', '/auth/otp-login', { body })).status).toBe(401)
})

test('devices are signed out one by one, and a restart keeps the others', async () => {
  const first = running.signIn('eve@example.test', 'otp').token
  const proof = await verify('eve@example.test', await requestCode('eve@example.test'))
  const signInAgain = () => running.call('POST', '/auth/otp-login', { body: proof.body })
  const second = (await signInAgain()).body.token
  const { list } = (await running.call('GET', '/devices', { token: first })).body
  const other = list.find((device: { current: boolean }) => !device.current)
  const stranger = running.signIn('fay@example.test').token
  const revoke = (token: string) => running.call('DELETE', `/devices/${other.id}`, { token })
  expect((await revoke(stranger)).status).toBe(404)
  expect((await revoke(first)).status).toBe(200)
  expect((await running.call('GET', '/auth/me', { token: second })).status).toBe(401)
  expect((await signInAgain()).status).toBe(401)

  // With a stolen session nobody keeps the owner out for ever.
  const endNewest = async (token: string) => {
    const { list } = (await running.call('GET', '/devices', { token })).body
    return (await running.call('DELETE', `/devices/${list[0].id}`, { token })).status
  }
  const ended: number[] = []
  for (let tries = 0; tries < 3; tries += 1) {
    running.signIn('eve@example.test')
    ended.push(await endNewest(first))
  }
  expect(ended).toEqual([200, 200, 429])
  later(11)
  expect(await endNewest(first)).toBe(200)
  vi.useRealTimers()

  running = await running.restart()
  expect((await running.call('GET', '/auth/me', { token: first })).body.user.tier).toBe('otp')
  await running.call('POST', '/auth/logout', { token: first })
  expect((await running.call('GET', '/auth/me', { token: first })).status).toBe(401)
})

test('a device that signs in again under its session keeps one entry', async () => {
  const { userId, token: old } = running.signIn('gil@example.test', 'otp')
  const request = { headers: { authorization: `Bearer ${old}` } }
  type Request = Parameters<typeof running.service.accounts.open>[1]
  const token = running.service.accounts.open(userId, request as Request, 'passkey')
  expect((await running.call('GET', '/auth/me', { token: old })).status).toBe(200)
  expect((await running.call('GET', '/devices', { token })).body.list).toHaveLength(1)
  expect((await running.call('GET', '/auth/me', { token: old })).status).toBe(401)

  // Signed out meanwhile, it does not come back under the token that it has not used yet.
  request.headers.authorization = `Bearer ${token}`
  const next = running.service.accounts.open(userId, request as Request, 'passkey')
  await running.call('POST', '/auth/logout', { token })
  expect((await running.call('GET', '/auth/me', { token: next })).status).toBe(401)
})

const byName = (a: { place: string }, b: { place: string }) => a.place.localeCompare(b.place)

test('an account is deleted only by its owner, and only empty; then it leaves nothing behind', async () => {
  const { token, userId } = running.signIn('hal@example.test')
  const evm = '0x52908400098527886E0F7030069857D2E4169EE7'
  const wallet = await running.addWallet(token, [{ family: 'EVM', address: evm }])
  await running.call('POST', '/contacts', { token, body: { address: 'somewhere' } })
  const remove = async () => {
    const { status, body } = await running.call('DELETE', '/auth/account', { token })
    return body.code ?? status
  }
  const holdings = vi.spyOn(running.service.chains, 'holdings')
  const held = { chain: 'ETH', symbol: 'USDC', tokenAddress: '', decimals: 6 }
  holdings.mockResolvedValue([{ ...held, amount: '1.1' }])
  expect(await remove()).toBe('HOLDS_MONEY')
  holdings.mockRejectedValue(new Error('no node'))
  expect(await remove()).toBe('UNKNOWN_FUNDS')
  holdings.mockResolvedValue([{ ...held, amount: '0.9' }])
  const { db } = running.service
  db.exec('update wallet_addresses set proven = 1')
  db.prepare('insert into exchange_accounts (address, balance) values (?, 1000000)').run(
    evm.toLowerCase(),
  )
  expect(await remove()).toBe('HOLDS_MONEY')
  db.exec('delete from exchange_accounts')
  const payout = { reason: 'gift', purse: '', chain: 'BASE', to: evm, token: '', units: 10n ** 18n }
  running.service.payouts.pay(payout)
  expect(await remove()).toBe('HOLDS_MONEY')
  db.exec('delete from payouts')
  db.prepare(`insert into gas_deposits values (null, ?, 'BSC', '0x1', 'USDT', 10000000, 0)`).run(
    userId,
  )
  const { places } = (await running.call('GET', '/money', { token })).body
  expect(places.sort(byName)).toEqual([
    { place: 'campaigns', usd: 0 },
    { place: 'exchange', usd: 0 },
    { place: 'gas', usd: 10 }, // which cannot be taken out
    { place: 'packets', usd: 0 },
    { place: 'payouts', usd: 0 },
    { place: 'wallets', usd: 0.9 },
  ])
  later(11) // by now the session could have been stolen
  expect(await remove()).toBe('PROOF_NEEDED')
  const { list } = (await running.call('GET', '/notifications?box=security', { token })).body
  expect(list).toMatchObject([{ kind: 'security.misuse' }])
  vi.useRealTimers()

  const proof = await verify('hal@example.test', await requestCode('hal@example.test'))
  expect(await remove()).toBe(200)
  // What a phone asks that has got no answer.
  const signIn = await running.call('POST', '/auth/otp-login', { body: proof.body })
  expect(signIn.body.code).toBe('NO_ACCOUNT')
  expect((await running.call('GET', '/auth/me', { token })).status).toBe(401)
  expect(running.service.wallets.get(wallet.id)).toBeNull()
  const { left } = running.service.db.prepare('select count(*) as left from contacts').get() as {
    left: number
  }
  expect(left).toBe(0)
  for (const file of ['service.db', 'service.db-wal']) {
    expect(readFileSync(join(running.service.dataDir, file)).includes('somewhere')).toBe(false)
  }
})

test('keys on their way to a new device wait once for each device', async () => {
  const [ann, bob, thief] = [
    'linked@example.test',
    'other@example.test',
    'linked@example.test',
  ].map((email) => running.signIn(email))
  const post = async (user: typeof ann, path: string, body = {}) =>
    (await running.call('POST', `/device-link${path}`, { token: user?.token, body })).body
  const [first, others] = [await post(ann, ''), await post(bob, '')]
  const payload = 'keys'
  expect(await post(ann, `/${first.sessionId}`, { payload })).toEqual({ ok: true })
  const { sessionId } = await post(ann, '')
  await post(thief, '') // with a stolen session
  expect(await post(ann, `/${first.sessionId}`, { payload })).toMatchObject({
    code: 'LINK_EXPIRED',
  })
  expect(await post(ann, `/${others.sessionId}`, { payload })).toMatchObject({
    code: 'LINK_EXPIRED',
  })
  expect(await post(ann, `/${sessionId}`, { payload })).toEqual({ ok: true })
})

test('an account has a hundred devices at most: its older ones, and those that signed in last', async () => {
  const signIn = () => running.signIn('many@example.test').token
  const ask = async (token: string) => (await running.call('GET', '/devices', { token })).body.list
  const phone = signIn()
  const isNewest = 'id = (select max(id) from sessions)'
  running.service.db.exec(`update sessions set created_at = '2020' where ${isNewest}`)
  const first = signIn()
  expect(await ask(first)).toHaveLength(2)
  const tokens = Array.from({ length: 100 }, signIn)
  expect(await ask(tokens.at(-1) ?? '')).toHaveLength(100)
  expect(await ask(first)).toBeUndefined()
  expect(await ask(phone)).toHaveLength(100)
})
