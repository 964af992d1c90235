/*
 * Tests the import of phrase wallets and the proofs of their addresses, through the HTTP routes of
 * a complete service in a temporary directory. The tests share this service and its database, so
 * each one uses its own e-mail addresses. Calling `user` twice with the same address opens two
 * sessions of one account, which is how the owner and a thief are told apart. Most state is
 * checked through the routes; SQL is used to prepare balances and ages and to count rows.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { DAY, wait } from '../../src/platform/durations'
import { proveAddress } from '../../workers/addressProof'
import { keysOfPhrase } from '../../workers/privatekey/derive'
import { createService } from '../createService'

const dataDir = mkdtempSync(join(tmpdir(), 'wallets-'))
let service: Awaited<ReturnType<typeof createService>>
beforeAll(async () => {
  service = await createService({ port: 8080, dataDir, distDir: dataDir })
})
// The service is closed first, because its data directory is deleted right after.
afterAll(async () => {
  await service.app.close()
  rmSync(dataDir, { recursive: true })
})

/** Returns a function that sends requests as a new user. */
function user(email: string) {
  const { userId } = service.accounts.accountFor(email)
  const token = service.accounts.openSession(userId, { headers: {} } as never)
  // Any payload, even an empty object, makes the request a POST. That is why challenges are
  // requested with `{}`.
  return async (path: string, payload?: object) => {
    const answer = await service.app.inject({
      method: payload ? 'POST' : 'GET',
      url: `/api/consumer/v1/consumer/wallet${path}`,
      headers: { host: 'localhost:8080', authorization: `Bearer ${token}` },
      payload,
    })
    return answer.json()
  }
}

const keys = keysOfPhrase(`${'test '.repeat(11)}junk`)
/**
 * Leaves out a missing `subtype` instead of setting it to undefined, so that the objects have the
 * same shape as in the JSON answers they are compared with.
 */
const addresses = keys.map(({ family, address, subtype }) => ({
  family,
  address,
  ...(subtype && { subtype }),
}))

test('an address is proven after its own key has signed a new challenge', async () => {
  const call = user('owner@example.com')
  const { challenge } = await call('/address/challenge', {})
  const foreign = keysOfPhrase(`${'abandon '.repeat(11)}about`)
  // Each proof names an address of the wallet but is signed with the key of another phrase.
  const borrowed = keys.map((key, i) =>
    proveAddress(key, String(foreign[i]?.privateKey), challenge),
  )
  const { walletId } = await call('/private-key', { addresses, challenge, proofs: borrowed })
  // The import succeeded in spite of the wrong proofs, but all of its addresses count as unproven.
  expect(await call('/address/unproven-count')).toEqual({ count: keys.length })
  const ownerAddress = String(addresses[0]?.address).toLowerCase()
  // An amount of 1e8 is 100 USD in the answers below, so balances are stored in millionths.
  service.db
    .prepare('insert into exchange_accounts (address, balance) values (?, 1e8)')
    .run(ownerAddress)
  // Reads the same exchange balance from both places that show it: the wallet list and the money
  // overview. The `..` in the path leaves the wallet routes.
  const account = async () => {
    const { places } = await call('/../money')
    return [
      (await call('/list')).list[0].perpsUsd,
      places.find(({ place }: { place: string }) => place === 'exchange').usd,
    ]
  }
  // The list omits the field for an unproven address, while the overview reports 0.
  expect(await account()).toEqual([undefined, 0])

  // Sends proofs for the existing wallet without repeating its addresses.
  const prove = (text: string) =>
    call('/private-key', {
      walletId,
      challenge: text,
      proofs: keys.map((key) => proveAddress(key, key.privateKey, text)),
    })
  // the challenge was already used, so nothing changes
  expect(await prove(challenge)).toEqual({ walletId })
  // A useless proof gets the same answer as a good one, so only the count shows that nothing was
  // proven.
  expect(await call('/address/unproven-count')).toEqual({ count: keys.length })
  expect(await prove((await call('/address/challenge', {})).challenge)).toEqual({ walletId })
  expect(await call('/address/unproven-count')).toEqual({ count: 0 })
  expect(await account()).toEqual([100, 100])
  const { list } = await call('/list')
  expect(list).toMatchObject([{ id: walletId, scheme: 'privatekey', addressList: addresses }])
  // Only threshold wallets have this field, and this one has the scheme `privatekey`.
  expect(list[0]).not.toHaveProperty('backedUp')
})

test("users can't rename or extend another user's wallet", async () => {
  const [owner, stranger] = [user('a@example.com'), user('b@example.com')]
  // Gets a new challenge for each attempt, because a challenge works only once. No proofs are
  // sent, so these wallets stay unproven.
  const register = async (call: typeof owner, body: object) =>
    call('/private-key', { ...body, challenge: (await call('/address/challenge', {})).challenge })
  // One malformed address is enough to reject the import, although the others are valid.
  const invalid = { addresses: [...addresses, { family: 'EVM', address: '0xzz' }] }
  expect(await register(owner, invalid)).toMatchObject({ code: 'NO_ADDRESS' })
  const { walletId } = await register(owner, { label: 'Mine', addresses })
  expect(await register(stranger, { walletId, addresses })).toMatchObject({ code: 'NO_WALLET' })
  expect(await stranger('/rename', { walletId, label: 'Yours' })).toMatchObject({
    code: 'NO_WALLET',
  })
  // A thief with a stolen session can prove their own key, but none of the wallet's.
  const { challenge } = await owner('/address/challenge', {})
  const [thiefKey] = keysOfPhrase(`${'abandon '.repeat(11)}about`).slice(2)
  if (!thiefKey) throw new Error('no key')
  // This proof is valid for the thief's own address, so the request can only be refused because
  // that key isn't part of the wallet.
  const proofs = [proveAddress(thiefKey, thiefKey.privateKey, challenge)]
  const { family, address } = thiefKey
  const added = { walletId, addresses: [{ family, address }], challenge, proofs }
  expect(await owner('/private-key', added)).toMatchObject({ code: 'NOT_ITS_KEY' })
  // The expected array has one entry, so this also shows that the rejected import left no wallet
  // behind.
  expect((await owner('/list')).list).toMatchObject([{ label: 'Mine', addressList: addresses }])
})

test("requests of a stolen session can't prevent the owner from importing a phrase", async () => {
  const [owner, thief] = [user('robbed@example.com'), user('robbed@example.com')]
  // Reserved before the thief starts, so the test also shows that 51 later challenges from another
  // session don't displace this one.
  const { challenge } = await owner('/address/challenge', {})
  const answers = []
  for (let added = 0; added < 51; added += 1) {
    const reservation = await thief('/address/challenge', {})
    answers.push(await thief('/private-key', { addresses, challenge: reservation.challenge }))
  }
  // Only the last of the 51 answers is checked.
  expect(answers.at(-1)).toMatchObject({ code: 'TOO_FAST' })
  // The limit that stopped the thief doesn't apply to the owner's session, although both belong to
  // the same account.
  expect(await owner('/private-key', { addresses, challenge })).toHaveProperty('walletId')
})

test('the limit for new wallets also applies across sessions', async () => {
  const email = 'buried@example.com'
  const owner = user(email)
  // `more` can add a `walletId`, which turns the import into a proof for an existing wallet.
  const add = async (session: typeof owner, more = {}) => {
    const { challenge } = await session('/address/challenge', {})
    const proofs = keys.map((key) => proveAddress(key, key.privateKey, challenge))
    return session('/private-key', { addresses, challenge, proofs, ...more })
  }
  const { walletId } = await add(owner)
  // Each thief's session stops at 50 imports, one less than in the test above, so that the limit
  // for the account is what counts. With the owner's wallet these are 1 + 3 * 50 = 151 attempts,
  // of which 100 wallets remain.
  for (let opened = 0; opened < 3; opened += 1) {
    const thief = user(email)
    for (let added = 0; added < 50; added += 1) await add(thief)
  }
  const { count } = service.db
    .prepare(
      'select count(*) as count from wallets join users on users.id = user_id where email = ?',
    )
    .get(email) as { count: number }
  expect(count).toBe(100)
  // The owner's first wallet still exists and accepts proofs, although the account is full.
  expect(await add(owner, { walletId })).toEqual({ walletId })
})

// The columns are the description, the age of the account in days, the number of imported wallets
// and whether the last of them counts as new.
test.each([
  ['the first one of a new account', 0, 1, false],
  ['one that joined another', 0, 2, true],
  ['the first one after days without', 3, 1, true],
])('a stolen session may have added %s: %j days, %j wallets, %j', async (_, days, count, isNew) => {
  const email = `${days}-${count}@example.com`
  const call = user(email)
  // `user` has already created the account, so its age can be changed here. The session keeps its
  // real time.
  service.db
    .prepare('update users set created_at = ? where email = ?')
    .run(new Date(Date.now() - days * DAY).toISOString(), email)
  let id = 0
  for (let added = 0; added < count; added += 1) {
    const { challenge } = await call('/address/challenge', {})
    id = (await call('/private-key', { addresses, challenge })).walletId
    // Keeps two wallets from getting the same creation time.
    await wait(2)
  }
  expect(service.wallets.isNew(id)).toBe(isNew)
  const warnings = service.db
    .prepare(
      `select count(*) as count from notices join users on users.id = user_id
       where email = ? and kind = 'security.wallet'`,
    )
    .get(email)
  // With two wallets on a new account, the first causes no warning and the second causes one, so
  // the count is 1 and not 2.
  expect(warnings).toEqual({ count: Number(isNew) })
})
