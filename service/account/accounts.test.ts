/*
 * Checks sign-in by e-mail code, sessions, the device list, device links and the deletion of
 * accounts against a running service. The tests mostly call its routes, but also reach into
 * `running.service` to open sessions directly, to make rows look old with SQL or to replace
 * balances. All tests share one service and one database, so each test uses e-mail addresses of
 * its own, and limits counted for one account don't disturb another. Time passes by faking the
 * clock, which works because the service runs in the same process.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { startService, type TestService } from '../testClient'

/**
 * One test restarts the service and assigns the new one here. Helpers must therefore read
 * `running` at each call instead of keeping a copy.
 */
let running: TestService
beforeAll(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined)
  running = await startService()
})
afterEach(() => void vi.useRealTimers())
afterAll(() => running.end())

/**
 * Fakes only `Date`, so that timers and requests keep running. The faked time stands still, and a
 * second call adds to the first: `later(2)` and then `later(31)` is 33 minutes after the start.
 */
const later = (minutes: number) =>
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 })

async function requestCode(email: string, purpose?: string): Promise<string> {
  const sent = await running.call('POST', '/auth/email-otp', { body: { email, purpose } })
  const mails = await running.call('GET', `/dev/mail?to=${email}`)
  // Takes the first mail of the list, so this helper relies on the newest mail coming first when
  // an address has several.
  const [{ code }] = mails.body
  expect(sent.body).toEqual({ digits: code.length }) // so that the app can submit the last digit
  return code
}
const verify = (email: string, otp: string) =>
  running.call('POST', '/auth/verify-otp', { body: { email, otp } })
/**
 * A fixed wrong code could match the real one by chance. If the code is 000000, this returns
 * 000001, otherwise 000000.
 */
const wrong = (code: string) => (code === '000000' ? '000001' : '000000')

test('an e-mail code works once, and its proof expires after 30 minutes', async () => {
  const code = await requestCode('Ann@Example.test')
  // Neither a wrong code nor the right code with another address uses up the code, which still
  // works below. It was requested with capital letters in the address and is verified without
  // them.
  expect((await verify('ann@example.test', wrong(code))).status).toBe(400)
  expect((await verify('bob@example.test', code)).status).toBe(400)

  // `body` contains the proof `tempToken` and is sent as it is to the sign-in below. Unlike the
  // code, the proof can be used several times until it expires.
  const { body } = await verify('ann@example.test', code)
  expect(body).toMatchObject({ hasAccount: false, hasWallet: false })
  // Accepted again, because the response may have been lost.
  expect((await verify('ann@example.test', code)).status).toBe(200)
  later(2)
  expect((await verify('ann@example.test', code)).status).toBe(400)

  const signIn = () => running.call('POST', '/auth/otp-login', { body })
  // Signing in doesn't create an account. The proof is valid but has no user, so the answer is 404
  // until `accountFor` adds one.
  expect((await signIn()).status).toBe(404)
  const { userId } = running.service.accounts.accountFor('ann@example.test')
  expect((await signIn()).body.userId).toBe(userId)
  const { token } = (await signIn()).body
  expect((await running.call('GET', '/auth/me', { token })).body.user).toEqual({
    id: userId,
    email: 'ann@example.test',
    tier: 'otp',
  })
  // With the two minutes above, the proof is now 33 minutes old.
  later(31)
  expect((await signIn()).status).toBe(401)
})

test("a code expires after ten minutes or five wrong attempts, and a newer code doesn't replace it", async () => {
  const [old, code] = [await requestCode('cat@example.test'), await requestCode('cat@example.test')]
  // The wrong attempts count against both pending codes, not only the newest. After five of them,
  // the older code is refused too.
  for (let tries = 0; tries < 5; tries += 1) await verify('cat@example.test', wrong(code))
  expect((await verify('cat@example.test', code)).status).toBe(400)
  expect((await verify('cat@example.test', old)).status).toBe(400)

  // A code requested after the five wrong attempts works again, even though yet another one is
  // requested before it is entered.
  const late = await requestCode('cat@example.test')
  await requestCode('cat@example.test')
  expect((await verify('cat@example.test', late)).status).toBe(200)
  const last = await requestCode('cat@example.test')
  later(11)
  expect((await verify('cat@example.test', last)).status).toBe(400)
})

test('requesting many codes neither allows guessing one nor locks out the owner', async () => {
  const email = 'ida@example.test'
  // Codes that were used don't count towards the limit below, where five more codes still have six
  // digits.
  for (let right = 0; right < 3; right += 1) await verify(email, await requestCode(email))
  // Nine attempts are more than the five after which a short code is refused.
  const guess = async () => {
    for (let tries = 0; tries < 9; tries += 1) await verify(email, '000000')
  }
  const lengths: number[] = []
  for (let unused = 0; unused < 20; unused += 1) {
    lengths.push((await requestCode(email)).length)
    await guess()
  }
  // After five unused codes, further ones have 12 digits instead of being refused. The owner can
  // still sign in, while guessing becomes hopeless.
  expect(lengths).toEqual([6, 6, 6, 6, 6, ...Array(15).fill(12)])
  const mails = async () => (await running.call('GET', `/dev/mail?to=${email}`)).body
  // Three mails for the used codes, five for the short ones, and a single one for all 15 long
  // codes.
  expect(await mails()).toHaveLength(3 + 5 + 1) // nor fill the mailbox
  later(11)
  const code = await requestCode(email)
  expect(await mails()).toHaveLength(10)
  // This code must survive nine wrong guesses. Its success then brings back codes of six digits.
  await guess()
  expect((await verify(email, code)).status).toBe(200)
  expect(await requestCode(email)).toHaveLength(6)
})

test("a code for changing the recovery code can't be used to sign in", async () => {
  // The account exists, so the refusal below can't come from a missing account. It comes from the
  // purpose that the proof carries.
  running.service.accounts.accountFor('dan@example.test')
  const { body } = await verify(
    'dan@example.test',
    await requestCode('dan@example.test', 'recovery_reset'),
  )
  expect(running.service.accounts.readTempToken(body.tempToken)?.purpose).toBe('recovery_reset')
  expect((await running.call('POST', '/auth/otp-login', { body })).status).toBe(401)
})

/**
 * The list starts with the highest session ID. Callers open another session just before, because
 * otherwise the first entry could be their own.
 */
const endNewest = async (token: string) => {
  const { list } = (await running.call('GET', '/devices', { token })).body
  return (await running.call('DELETE', `/devices/${list[0].id}`, { token })).status
}

test('signing out one device keeps the others signed in, also after a restart', async () => {
  const first = running.signIn('eve@example.test', 'otp').token
  const proof = await verify('eve@example.test', await requestCode('eve@example.test'))
  const signInAgain = () => running.call('POST', '/auth/otp-login', { body: proof.body })
  const second = (await signInAgain()).body.token
  const { list } = (await running.call('GET', '/devices', { token: first })).body
  const other = list.find((device: { current: boolean }) => !device.current)
  const stranger = running.signIn('fay@example.test').token
  const revoke = (token: string) => running.call('DELETE', `/devices/${other.id}`, { token })
  // A stranger gets the same 404 as for a device that doesn't exist, so the answer doesn't reveal
  // other users' sessions.
  expect((await revoke(stranger)).status).toBe(404)
  expect((await revoke(first)).status).toBe(200)
  expect((await running.call('GET', '/auth/me', { token: second })).status).toBe(401)
  // Ending a device also ends the proofs of its e-mail address. Otherwise the device could sign in
  // again at once with the one it still has.
  expect((await signInAgain()).status).toBe(401)

  // A stolen session can't sign out the owner's devices forever.
  running.service.db.exec("update sessions set created_at = '2020'")
  const ended: number[] = []
  for (let tries = 0; tries < 3; tries += 1) {
    running.signIn('eve@example.test')
    ended.push(await endNewest(first))
  }
  // Three new devices can be ended without a fresh code. Ending `second` above was the first, so
  // only two of these three attempts succeed.
  expect(ended).toEqual([200, 200, 403])
  const { list: news } = (await running.call('GET', '/notifications', { token: first })).body
  expect(news.map(({ kind }: { kind: string }) => kind)).not.toContain('security.misuse')
  // The owner confirms with an e-mail code and can sign out all devices.
  const { body } = await verify('eve@example.test', await requestCode('eve@example.test'))
  // Sending the token of `first` renews that session instead of adding one. Because the proof came
  // by e-mail, the session counts as opened now, and the limit no longer stops it.
  const renewed = (await running.call('POST', '/auth/otp-login', { token: first, body })).body.token
  // Ends the session that the refused third attempt left behind.
  expect(await endNewest(renewed)).toBe(200)
  running.signIn('eve@example.test')
  expect(await endNewest(renewed)).toBe(200)
  vi.useRealTimers()

  running = await running.restart()
  expect((await running.call('GET', '/auth/me', { token: renewed })).body.user.tier).toBe('otp')
  await running.call('POST', '/auth/logout', { token: renewed })
  expect((await running.call('GET', '/auth/me', { token: renewed })).status).toBe(401)
})

test('a phone gets no warning about its own actions, but all other phones do', async () => {
  const email = 'lea@example.test'
  const headers = { 'x-reader-id': 'phone' }
  const { token } = running.signIn(email)
  const proof = async (purpose?: string) =>
    (await verify(email, await requestCode(email, purpose))).body
  const addWallet = async () => {
    const { challenge } = (await running.call('POST', '/wallet/address/challenge', { token })).body
    const addresses = [{ family: 'EVM', address: `0x${'0'.repeat(39)}1` }]
    const body = { addresses, challenge }
    expect(
      (await running.call('POST', '/wallet/private-key', { token, headers, body })).status,
    ).toBe(200)
  }
  // Two wallets are added, but the list at the end contains only one wallet warning.
  await addWallet()
  await addWallet()
  // Sent without a token, so it opens another session and causes the login warning. The first
  // sign-in only added a welcome, which isn't in the security box.
  await running.call('POST', '/auth/otp-login', { headers, body: await proof() })
  const { tempToken } = await proof('recovery_reset')
  const body = { tempToken, pubkey: 'key' }
  await running.call('POST', '/recovery/pubkey/rotate', { token, headers, body })

  // Whether a notice is read depends on the reader. The phone's own actions carry its ID in
  // `x-reader-id` and count as read for it alone.
  const unread = async (reader: string) => {
    const path = `/notifications?box=security&reader=${reader}`
    const { list } = (await running.call('GET', path, { token })).body
    return list
      .filter((one: { is_read: 0 | 1 }) => !one.is_read)
      .map(({ kind }: { kind: string }) => kind)
  }
  expect(await unread('phone')).toEqual([])
  expect(await unread('other')).toEqual(['security.recovery', 'security.login', 'security.wallet'])
})

test("many sessions from one stolen code can't keep signing out the owner", async () => {
  const thieves = Array.from({ length: 5 }, () => running.signIn('kim@example.test').token)
  // Times are compared as text, and '2020' sorts before any current ISO time. The thieves'
  // sessions are now old, while those opened in the loop are new.
  running.service.db.exec("update sessions set created_at = '2020'")
  const ended: number[] = []
  for (const thief of thieves) {
    running.signIn('kim@example.test')
    ended.push(await endNewest(thief))
  }
  // The limit belongs to the account, not to the session: five sessions together end three
  // devices, not three each.
  expect(ended).toEqual([200, 200, 200, 403, 403])
})

test("renewing a session doesn't add a device to the list", async () => {
  const { userId, token: old } = running.signIn('gil@example.test', 'otp')
  // `openSession` reads only the headers of the request here: the token to renew and the user
  // agent.
  const request = { headers: { authorization: `Bearer ${old}` } }
  type Request = Parameters<typeof running.service.accounts.openSession>[1]
  const token = running.service.accounts.openSession(userId, request as Request, 'passkey')
  expect((await running.call('GET', '/auth/me', { token: old })).status).toBe(200)
  // The first use of the new token deletes the old session and takes over its ID. Before this
  // call, both tokens are valid.
  expect((await running.call('GET', '/devices', { token })).body.list).toHaveLength(1)
  expect((await running.call('GET', '/auth/me', { token: old })).status).toBe(401)

  // A sign-out also invalidates a renewed token that wasn't used yet.
  request.headers.authorization = `Bearer ${token}`
  const next = running.service.accounts.openSession(userId, request as Request, 'passkey')
  await running.call('POST', '/auth/logout', { token })
  expect((await running.call('GET', '/auth/me', { token: next })).status).toBe(401)
})

/**
 * Sorts by name, so that the comparison doesn't depend on the order in which places are reported.
 */
const byName = (a: { place: string }, b: { place: string }) => a.place.localeCompare(b.place)

test('only the owner can delete an account, only without money, and all its data is deleted', async () => {
  const { token, userId } = running.signIn('hal@example.test')
  const evm = '0x52908400098527886E0F7030069857D2E4169EE7'
  const wallet = await running.addWallet(token, [{ family: 'EVM', address: evm }])
  await running.call('POST', '/contacts', { token, body: { address: 'somewhere' } })
  const remove = async () => {
    const { status, body } = await running.call('DELETE', '/auth/account', { token })
    // Gives the error code of a refusal, or the status 200 of a deletion.
    return body.code ?? status
  }
  const holdings = vi.spyOn(running.service.chains, 'holdings')
  const held = { chain: 'ETH', symbol: 'USDC', tokenAddress: '', decimals: 6 }
  holdings.mockResolvedValue([{ ...held, amount: '1.1' }])
  expect(await remove()).toBe('HOLDS_MONEY')
  // If balances can't be read, the deletion is refused too, because the wallet might hold money.
  holdings.mockRejectedValue(new Error('no node'))
  expect(await remove()).toBe('UNKNOWN_FUNDS')
  // 0.9 USDC doesn't prevent a deletion, but 1.1 did. With this small rest, the next refusals must
  // come from the exchange and the payout, which are removed again after their checks.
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
  // 10000000 units appear as 10 dollars below. Unlike the other places, this credit doesn't stop
  // the final deletion.
  db.prepare(`insert into gas_deposits values (null, ?, 'BSC', '0x1', 'USDT', 10000000, 0)`).run(
    userId,
  )
  const { places } = (await running.call('GET', '/money', { token })).body
  expect(places.sort(byName)).toEqual([
    { place: 'campaigns', usd: 0 },
    { place: 'exchange', usd: 0 },
    { place: 'gas', usd: 10 }, // gas credit can't be withdrawn
    { place: 'packets', usd: 0 },
    { place: 'payouts', usd: 0 },
    { place: 'wallets', usd: 0.9 },
  ])
  later(11) // the sign-in is too old, so the session could be stolen
  expect(await remove()).toBe('PROOF_NEEDED')
  const { list } = (await running.call('GET', '/notifications?box=security', { token })).body
  expect(list).toMatchObject([{ kind: 'security.misuse' }])
  // Takes back the 11 minutes, so that the sign-in is recent again and the same token can delete
  // the account.
  vi.useRealTimers()

  const proof = await verify('hal@example.test', await requestCode('hal@example.test'))
  expect(await remove()).toBe(200)
  // The request of a phone that got no response to the deletion.
  const signIn = await running.call('POST', '/auth/otp-login', { body: proof.body })
  // The proof was made before the deletion and is still readable after it. The answer is therefore
  // that the account is gone, not that the proof has expired.
  expect(signIn.body.code).toBe('NO_ACCOUNT')
  expect((await running.call('GET', '/auth/me', { token })).status).toBe(401)
  expect(running.service.wallets.get(wallet.id)).toBeNull()
  const { left } = running.service.db.prepare('select count(*) as left from contacts').get() as {
    left: number
  }
  expect(left).toBe(0)
  // SQLite can leave deleted rows in free pages and in the write-ahead log. Searching the raw
  // files for the contact finds what a query wouldn't show.
  for (const file of ['service.db', 'service.db-wal']) {
    expect(readFileSync(join(running.service.dataDir, file)).includes('somewhere')).toBe(false)
  }
})

test('each device has only one pending link', async () => {
  // `ann` and `thief` are two sessions of the same account, while `bob` has another account.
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
  // A new link from the same session replaces its first one, which is then reported as expired.
  // The thief's link belongs to another session and must leave this one usable.
  const { sessionId } = await post(ann, '')
  await post(thief, '') // with a stolen session
  expect(await post(ann, `/${first.sessionId}`, { payload })).toMatchObject({
    code: 'LINK_EXPIRED',
  })
  expect(await post(ann, `/${others.sessionId}`, { payload })).toMatchObject({
    code: 'LINK_OF_OTHER',
  })
  expect(await post(ann, `/${sessionId}`, { payload })).toEqual({ ok: true })
})

test("an account has at most 100 devices, and a thief with one stolen code can't replace the owner's", async () => {
  const signIn = () => running.signIn('many@example.test').token
  const ask = async (token: string) => (await running.call('GET', '/devices', { token })).body.list
  const phone = signIn()
  const isNewest = 'id = (select max(id) from sessions)'
  // `phone` has just signed in, so its session has the highest ID and is the only one that becomes
  // old.
  running.service.db.exec(`update sessions set created_at = '2020' where ${isNewest}`)
  const first = signIn()
  expect(await ask(first)).toHaveLength(2)
  const tokens = Array.from({ length: 100 }, signIn)
  // 102 sessions were opened, so two had to go. They come from the crowd opened just now: `first`
  // is gone, but the older `phone` stays.
  expect(await ask(tokens.at(-1) ?? '')).toHaveLength(100)
  // The refusal has no list, so undefined means that the session has ended.
  expect(await ask(first)).toBeUndefined()
  expect(await ask(phone)).toHaveLength(100)

  // Days later, a passkey that was created with the code renews one of the sessions.
  running.service.db.exec("update sessions set created_at = '2021' where created_at > '2021'")
  const { accounts } = running.service
  const { userId } = accounts.accountFor('many@example.test')
  const headers = { authorization: `Bearer ${tokens.at(-1)}` }
  // The last argument, false, says that no e-mail code was used. The renewed session keeps its
  // time in 2021 and stays in the crowd, from which the surplus is removed, instead of looking
  // like a new device.
  const renew = () =>
    accounts.openSession(
      userId,
      { headers } as Parameters<typeof accounts.openSession>[1],
      'passkey',
      false,
    )
  renew()
  expect(await ask(phone)).toHaveLength(100)
  const tablet = signIn()
  renew()
  expect(await ask(phone)).toHaveLength(100)
  // The tablet signed in alone at its time, so the second renewal must not push it out either.
  expect(await ask(tablet)).toHaveLength(100)
})
