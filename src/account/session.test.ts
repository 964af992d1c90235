/*
 * Tests the session store while storage, network and key pages are faked. A test fills responses
 * and workers, calls actions of the store, then reads back its state, the two storage maps and the
 * commands in sent. These records are shared by the tests, so beforeEach empties them and loads
 * the modules anew, which gives each test a fresh store. Where the order of events matters,
 * deferred holds a response back until another action has overtaken it.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { wait } from '../platform/durations'

/**
 * Vitest moves vi.mock above the imports, so what its factories use has to be created by
 * vi.hoisted. An ordinary constant wouldn't be initialised yet.
 */
const stores = vi.hoisted(() => ({
  secure: new Map<string, string>(),
  plain: new Map<string, string>(),
  /** The key that the secure store fails to delete. */
  stuck: '',
  /** How many of the next reads of the secure store fail. */
  failures: 0,
}))
vi.mock('../platform/secureStore', () => ({
  secureStore: {
    get: async (key: string) => {
      // The counter falls with each read: a value of 2 makes two reads throw and lets the third
      // succeed. Below zero it has no further effect.
      if (stores.failures-- > 0) throw new Error('busy')
      return stores.secure.get(key) ?? null
    },
    set: async (key: string, value: string) => void stores.secure.set(key, value),
    remove: async (key: string) => {
      // Only the removal fails. The entry can still be read and overwritten.
      if (key === stores.stuck) throw new Error('stuck')
      stores.secure.delete(key)
    },
  },
}))
vi.mock('@react-native-async-storage/async-storage', () => ({
  default: {
    getItem: async (key: string) => stores.plain.get(key) ?? null,
    setItem: async (key: string, value: string) => void stores.plain.set(key, value),
    removeItem: async (key: string) => void stores.plain.delete(key),
    getAllKeys: async () => [...stores.plain.keys()],
  },
}))

const TOKEN = 'vx_consumer_token'
const ANN = { id: 1, email: 'ann@mail.example' }
const BOB = { id: 2, email: 'bob@mail.example' }

/**
 * The ID may be text, which lets tests imitate a service that sends numbers as strings. The extra
 * fields come last, so they override defaults such as the scheme.
 */
const wallet = (id: number | string, fields: object = {}) => ({
  id,
  label: `Wallet ${id}`,
  scheme: 'dkls23_2of3',
  addresses: { EVM: `0x${id}` },
  ...fields,
})

/** The service's responses, by the end of the path. A number is an error status, null a connection error. */
let responses: Record<string, unknown>
/** The responses of the key pages, by command. They throw errors. */
let workers: Record<string, unknown>
/**
 * Lists the calls of both bridges in order. A call is recorded before its answer is awaited, so
 * one that fails or is still pending is included.
 */
let sent: { command: string; args: unknown }[]
/**
 * Assigned in beforeEach after the modules were reset, so it can be used inside tests but not
 * while they are being defined.
 */
let useSession: typeof import('./session').useSession

// The first import compiles React Native, which takes long on a busy machine.
beforeAll(() => import('./session'), 60_000)

// Runs before the beforeEach of a describe block, so data which that block stores isn't wiped
// again.
beforeEach(async () => {
  stores.secure.clear()
  stores.plain.clear()
  responses = {
    'wallet/list': { list: [] },
    'wallet/balance': { balances: [] },
    'recovery/pubkey': {},
  }
  workers = {}
  sent = []
  vi.stubGlobal('fetch', async (url: string) => {
    // The query is cut off before the ends of the paths are compared, and the first matching key
    // wins. A path without an entry gets an empty object with status 200.
    const path = Object.keys(responses).find((end) => url.split('?')[0]?.endsWith(end))
    // The entry is read at the time of the request, so a test can change it between two requests.
    // Awaiting it lets a deferred promise keep one request open.
    const answer = await (path ? responses[path] : {})
    if (answer === null) throw new TypeError('no network')
    // A body can be read only once, so an entry that serves several requests has to be cloned.
    if (answer instanceof Response) return answer.clone()
    // The number 503 becomes the status, and its text the body. A string is sent unchanged with
    // status 200, which allows HTML or JSON that is cut off.
    const status = typeof answer === 'number' ? answer : 200
    return new Response(typeof answer === 'string' ? answer : JSON.stringify(answer), { status })
  })

  // Empties the module cache, so the imports below create new instances. The spies are set on the
  // bridges first, and the session imported afterwards gets these same bridges from the cache.
  vi.resetModules()
  const { mpc2, mpcPk } = await import('./keys/bridge')
  for (const bridge of [mpc2, mpcPk]) {
    vi.spyOn(bridge, 'call').mockImplementation((async (command: string, args?: unknown) => {
      sent.push({ command, args })
      const answer = await workers[command]
      // An error given as an answer is thrown rather than returned, even if it arrives through a
      // deferred promise. A command without an entry gets an empty object.
      if (answer instanceof Error) throw answer
      return answer ?? {}
    }) as never)
  }
  useSession = (await import('./session')).useSession
})
// One test switches to fake timers, which would otherwise stay in place for the tests after it.
afterEach(() => vi.useRealTimers())

const session = () => useSession.getState()
const commands = () => sent.map(({ command }) => command)
/**
 * A missing key is parsed as the text null, so the result is null instead of an exception.
 */
const cached = (key: string) => JSON.parse(stores.plain.get(key) ?? 'null')

/**
 * The function passed to Promise runs at once, so respond is already the real resolver when it is
 * returned. The empty function is just a start value for the type checker.
 */
function deferred<T>() {
  let respond = (_: T) => {}
  const promise = new Promise<T>((resolve) => {
    respond = resolve
  })
  return { promise, respond }
}

/**
 * Unlike the plain number 401, this answer carries a code in its body.
 */
const signedOut = () => Response.json({ code: 'SIGNED_OUT' }, { status: 401 })

/** Waits for pending promises. */
const flush = () => wait(5)

describe('a late response', () => {
  test.each([
    ['the old profile', { user: ANN }],
    ['a rejection of the old token', 401],
    ['a connection error', null],
  ])('to the startup does not affect a new account: %s', async (_case, answer) => {
    stores.secure.set(TOKEN, 'ann')
    stores.plain.set('vx_last_user_v1', JSON.stringify(ANN))
    const profile = deferred<unknown>()
    responses['auth/me'] = profile.promise
    // The startup waits for its profile while a second user signs in. Whatever arrives then
    // belongs to the old token, so it must change neither the state nor the stored token nor the
    // cached profile.
    const starting = session().bootstrap()
    await flush()
    await session().setSession('bob', BOB.id, BOB.email)
    profile.respond(answer)
    await starting

    expect(session()).toMatchObject({ user: BOB, offline: false, loading: false })
    expect(stores.secure.get(TOKEN)).toBe('bob')
    expect(cached('vx_last_user_v1')).toEqual(BOB)
  })

  test("to a retry doesn't sign the user in again after a sign-out", async () => {
    useSession.setState({ user: ANN, offline: true })
    const profile = deferred<unknown>()
    responses['auth/me'] = profile.promise
    const retrying = session().retryOnline()
    await flush()
    await session().logout()
    profile.respond({ user: ANN })
    await retrying
    expect(session()).toMatchObject({ user: null, wallets: [] })
    // The late profile must not be written back to the cache either.
    expect(stores.plain.has('vx_last_user_v1')).toBe(false)
  })

  test("doesn't show the wallets of another account", async () => {
    const list = deferred<unknown>()
    responses['wallet/list'] = list.promise
    // This sign-in hangs on its wallet list, while the next one gets its list at once. The answers
    // therefore arrive in reverse order: wallet 20 first, then wallet 10.
    const first = session().setSession('ann', ANN.id, ANN.email)
    await flush()
    responses['wallet/list'] = { list: [wallet(20)] }
    await session().setSession('bob', BOB.id, BOB.email)
    list.respond({ list: [wallet(10)] })
    await first
    await flush()
    expect(session().wallets.map(({ id }) => id)).toEqual([20])
    expect(cached('vx_last_wallets_2')).toHaveLength(1)
    // The late list is dropped entirely: it isn't even cached under the ID of the user it belongs
    // to.
    expect(stores.plain.has('vx_last_wallets_1')).toBe(false)
  })

  test("doesn't show the balances of another wallet", async () => {
    responses['wallet/list'] = { list: [wallet(1), wallet(2)] }
    await session().setSession('ann', ANN.id, ANN.email)
    await flush()
    const old = deferred<unknown>()
    responses['wallet/balance'] = old.promise
    // This request starts before the switch to wallet 2 and ends after it. Its 2000 must not
    // replace the 300 that was loaded in between.
    const refreshing = session().refreshBalances()
    await flush()
    responses['wallet/balance'] = {
      balances: [{ chain: 'SOL', symbol: 'SOL', amount: 2, usd: 300 }],
    }
    await session().switchWallet(2)
    old.respond({ balances: [{ chain: 'ETH', symbol: 'ETH', amount: 1, usd: 2000 }] })
    await refreshing
    expect(session()).toMatchObject({ totalUsd: 300, balancesStatus: 'loaded' })
    // Wallet 1 may or may not have a cache entry. The check rules out just the late total.
    expect(cached('vx_bal_1')?.totalUsd).not.toBe(2000)
  })
})

describe('starting the app', () => {
  const row = { chain: 'ETH', symbol: 'ETH', amount: 1, usd: 2000, tokenAddress: '' }

  // Stores a full cache: two wallets, of which 8 is active, with totals of 2000 and 5. One ID is
  // text while the tests expect numbers, so the store has to convert it. The balance request fails
  // unless a test replaces it, so these amounts can come only from the cache.
  beforeEach(() => {
    stores.secure.set(TOKEN, 'ann')
    stores.plain.set('vx_last_user_v1', JSON.stringify(ANN))
    stores.plain.set('vx_last_wallets_1', JSON.stringify([wallet(7), wallet('8')]))
    stores.plain.set('vx_active_wallet_id', '8')
    stores.plain.set('vx_bal_8', JSON.stringify({ list: [row], totalUsd: 2000 }))
    stores.plain.set('vx_bal_7', JSON.stringify({ list: [{ ...row, usd: 5 }], totalUsd: 5 }))
    responses['wallet/balance'] = 503
  })

  test.each([
    ['the service cannot be reached', null],
    ['the service is broken', 503],
    ['the service refuses the account', 403],
    ['a captive portal responds', '<html>'],
  ])('shows cached data while %s, and recovers', async (_case, answer) => {
    // A refused account gives offline the value refused, while the other three cases give true.
    const offline = answer === 403 ? 'refused' : true
    responses['auth/me'] = answer
    await session().bootstrap()
    expect(session()).toMatchObject({
      loading: false,
      offline,
      user: ANN,
      wallet: { id: 8 },
      balances: [row],
      totalUsd: 2000,
    })
    // Wallet 7 has a cached total as well, so switching works without the service. The status
    // failed tells that the 5 shown isn't up to date.
    await session().switchWallet(7)
    expect(session()).toMatchObject({ wallet: { id: 7 }, totalUsd: 5, balancesStatus: 'failed' })
    // The service still gives the same answer, so this retry must leave offline as it was.
    await session().retryOnline()
    expect(session().offline).toBe(offline)

    // The profile comes without a user field around it here, unlike in other tests. The store has
    // to accept both forms.
    responses['auth/me'] = ANN
    responses['wallet/list'] = { list: [wallet(8)] }
    await session().retryOnline()
    expect(session()).toMatchObject({ offline: false, wallets: [{ id: 8 }] })
  })

  test.each([
    ['empty', ''],
    ['cut off', '{"balances":[{"chain":"ETH"'],
    ['a page of a captive portal', '<html>'],
    ['without balances', '{}'],
  ])('keeps the last known balances if the response is %s', async (_case, response) => {
    responses['auth/me'] = ANN
    responses['wallet/list'] = { list: [wallet(8)] }
    // These answers have status 200, so the status alone can't prove that there are balances.
    // Treated as an empty list, they would replace the known row and overwrite the cached total of
    // 2000.
    responses['wallet/balance'] = response
    await session().bootstrap()
    await session().refreshBalances()
    expect(session()).toMatchObject({ balances: [row], balancesStatus: 'failed' })
    expect(cached('vx_bal_8')).toMatchObject({ totalUsd: 2000 })
  })

  test.each([
    ['continues', 1, ANN],
    ['keeps the token', 2, null],
  ])('%s when the key store fails %i times', async (_case, failures, user) => {
    responses['auth/me'] = { user: ANN }
    // After one failed read, a further read gets the token and the user is signed in. After two
    // the user stays null, but the token must remain: a busy key store doesn't show that it is
    // invalid.
    stores.failures = failures
    await session().bootstrap()
    expect(session().user).toEqual(user)
    expect(stores.secure.get(TOKEN)).toBe('ann')
  })

  test('shows cached data until a slow service responds', async () => {
    const profile = deferred<unknown>()
    responses['auth/me'] = profile.promise
    const starting = session().bootstrap()
    await flush()
    // The profile is still pending at this point, so all of this comes from the cache.
    expect(session()).toMatchObject({
      loading: false,
      user: ANN,
      wallet: { id: 8 },
      totalUsd: 2000,
    })
    profile.respond(signedOut())
    await starting
    // The sign-out may finish after bootstrap has resolved, so the test polls instead of checking
    // once.
    await expect.poll(() => session().user).toBeNull()
  })

  test('updates the cached data and keeps the user object', async () => {
    const profile = deferred<unknown>()
    responses['auth/me'] = profile.promise
    const starting = session().bootstrap()
    await flush()
    const { user } = session()
    responses['wallet/list'] = { list: [wallet(9)] }
    profile.respond({ user: ANN })
    await starting
    expect(session()).toMatchObject({ offline: false, wallet: { id: 9 } })
    expect(session().user).toBe(user) // a new object would close the chat socket
  })

  test.each([
    ['rejects the token', 401],
    ['knows no user for the token', { user: {} }],
  ])('signs the user out if the service %s', async (_case, answer) => {
    responses['auth/me'] = answer
    await session().bootstrap()
    expect(session()).toMatchObject({ loading: false, offline: false, user: null, wallet: null })
    expect(stores.secure.has(TOKEN)).toBe(false)
    expect(stores.plain.has('vx_last_user_v1')).toBe(false)
    // Being signed out removes the token and the profile but keeps the cached wallet list.
    expect(stores.plain.has('vx_last_wallets_1')).toBe(true)
  })
})

test("no wallet can be created while the existing ones can't be loaded", async () => {
  responses['wallet/list'] = 503
  await session().setSession('token', ANN.id, ANN.email)
  session().openOnboarding('create')
  // The wallet list is empty only because its request failed. The store must not take that for an
  // account without wallets and open the onboarding.
  expect(session()).toMatchObject({ balancesStatus: 'failed', showOnboarding: false })

  responses['wallet/list'] = { list: [wallet(7)] }
  await session().refreshBalances()
  expect(session()).toMatchObject({ offline: false, wallet: { id: 7 } })
})

test('signing out a device remotely ends its session', async () => {
  responses['wallet/list'] = { list: [wallet(1)] }
  await session().setSession('ann', ANN.id, ANN.email)
  await flush()
  session().setPendingShowCode('a recovery code')
  // A login of another feature lies in the same secure store. The store must be empty at the end,
  // so this entry has to go together with the token.
  stores.secure.set('osdex_jwt_0x1', 'a login at the exchange')
  responses['wallet/balance'] = signedOut()
  await session().refreshBalances()
  await expect.poll(session).toMatchObject({ user: null, wallet: null, pendingShowCode: null })
  expect([...stores.secure.keys()]).toEqual([])
})

test('wallets are sorted, and only the key page decides which keys exist on this device', async () => {
  responses['wallet/list'] = {
    list: [
      wallet(3, { scheme: 'privatekey', hasLocalShare: true }),
      wallet('4', { hdIndex: '3', hasLocalShare: true }),
    ],
  }
  // The key page finds only the EVM keys and calls the set incomplete. That overrules the service,
  // which claims a local share for both wallets.
  workers.hasLocalShares = { complete: false, families: ['EVM'] }
  await session().setSession('ann', ANN.id, ANN.email)
  // The service listed 3 first, but the private-key wallet comes after the other one. The text 4
  // has become a number, and hdIndex has become hd_index.
  expect(session().wallets.map(({ id }) => id)).toEqual([4, 3])
  expect(session().wallet).toMatchObject({ id: 4, hd_index: 3 })
  await flush()
  // Only private-key wallets can have some of their keys elsewhere.
  expect(session().wallets).toMatchObject([
    { hasLocalShare: false },
    { hasLocalShare: false, signableFamilies: ['EVM'] },
  ])
  // The flag must stay out of the cached list, since the key page has to be asked again for the
  // current answer.
  expect(stores.plain.get('vx_last_wallets_1')).not.toContain('hasLocalShare')
})

test("addresses that don't belong to the keys on this device are ignored", async () => {
  const localAddresses = { EVM: '0x1', SOL: 'own' }
  responses['wallet/list'] = {
    list: [wallet(1, { addresses: { ...localAddresses, TRX: 'foreign' } })],
  }
  // The service lists three addresses, but the key page knows two of them. The set is complete, so
  // the unknown TRX address is removed from the wallet.
  workers.hasLocalShares = { complete: true, addresses: Object.values(localAddresses) }
  await session().setSession('ann', ANN.id, ANN.email)
  await flush()
  expect(session().wallet?.addresses).toEqual(localAddresses)

  // Some keys of a private-key wallet can be on another device.
  const listed = { scheme: 'privatekey', addresses: { EVM: 'foreign', TRX: 'elsewhere' } }
  responses['wallet/list'] = { list: [wallet(2, listed)] }
  // For EVM, own supplies the address of the local key, which replaces the foreign one. TRX isn't
  // among the families on this device, so its listed address stays.
  workers.hasLocalShares = {
    complete: true,
    families: ['EVM'],
    addresses: ['0x1'],
    own: { EVM: '0x1' },
  }
  await session().loadWallet()
  await flush()
  expect(session().wallet?.addresses).toEqual({ EVM: '0x1', TRX: 'elsewhere' })
})

test('balance updates of several unlisted tokens cause one refresh', async () => {
  vi.useFakeTimers()
  const refresh = vi.fn(async () => {})
  // The actions are fields of the state, so this replacement lets the test count the refreshes
  // that patchBalance asks for.
  useSession.setState({ refreshBalances: refresh })
  const pushed = { type: 'balance', chain: 'ETH', symbol: 'NEW', balanceRaw: '1' } as const
  session().patchBalance(pushed)
  await vi.advanceTimersByTimeAsync(1500)
  // The second update comes 1.5 seconds after the first, before any refresh has run. It must join
  // the waiting refresh, so 5 seconds later there has been one call, not two.
  session().patchBalance(pushed)
  expect(refresh).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(5000)
  expect(refresh).toHaveBeenCalledTimes(1)
})

test('a sign-out without a connection revokes the session later', async () => {
  stores.secure.set(TOKEN, 'ann')
  responses['auth/me'] = { user: ANN }
  await session().bootstrap()
  responses['auth/logout'] = null
  await session().logout()
  await flush()
  // The token entry is gone, but the token stays in a list in the secure store until the service
  // can be told to revoke it.
  expect([...stores.secure.values()]).toEqual(['["ann"]'])

  // Another user has signed in meanwhile and must stay signed in.
  await session().setSession('bob', BOB.id, BOB.email)
  responses['auth/me'] = { user: BOB }
  responses['auth/logout'] = {}
  const fetchSpy = vi.spyOn(globalThis, 'fetch')
  await session().bootstrap()
  // The next start works off the list, which leaves the token of the second user.
  await expect.poll(() => [...stores.secure.values()]).toEqual(['bob'])
  const logouts = fetchSpy.mock.calls.filter(([url]) => String(url).endsWith('auth/logout'))
  // toMatchObject also compares the length of a list, so exactly one sign-out may be sent. It must
  // carry the old token, not the one of the user who is signed in now.
  expect(logouts).toMatchObject([[{}, { headers: { authorization: 'Bearer ann' } }]])
})

test('deleting an account deletes its data on the device', async () => {
  responses['wallet/list'] = { list: [wallet(7)] }
  responses['wallet/balance'] = { balances: [] }
  await session().setSession('bob', BOB.id, BOB.email)
  await flush()
  stores.plain.set('vx_browser_history', '["https://a.test"]')
  stores.plain.set('vx_dapp_calls_v1', '[]')
  stores.plain.set(`vx_drafts_${BOB.id}`, '{"1":"Dear"}')
  stores.plain.set(`vx_chat_unsent_${BOB.id}`, '{"1":[]}')
  // Wallet 5 belongs to the account that is deleted and wallet 7 to the other one, so only the
  // second entry of this map may remain.
  stores.plain.set('vx_dapp_conn_v1', '{"0x5":["a.test"],"0x7":["b.test"]}')
  await session().logout()
  stores.plain.set('vx_local_pk_emails', JSON.stringify([ANN.email, BOB.email]))
  responses['wallet/list'] = { list: [wallet(5)] }
  await session().setSession('ann', ANN.id, ANN.email)
  await flush()
  // Makes sure that the cache has been filled, so the final check can't pass merely because there
  // was nothing to delete.
  expect([...stores.plain.keys()]).toEqual(
    expect.arrayContaining(['vx_last_wallets_1', 'vx_bal_5']),
  )
  // Both users get the same kinds of entries, which shows that the deletion goes by user ID and
  // spares those with ID 2.
  for (const { id } of [ANN, BOB]) {
    stores.plain.set(`rp_fund_tx_${id}_7`, '0xa')
    stores.plain.set(`zl_name_asked_${id}`, '1')
    stores.plain.set(`begun_payment_${id}_packet`, '{}')
  }
  stores.plain.set('rp_claim_tx_3', '0xb')
  for (const list of ['gaspack.pendingCredits.v1', 'vx_accounts_here']) {
    stores.plain.set(list, JSON.stringify([{ userId: 1 }, { userId: 2 }]))
  }
  await session().markSeedPending(5)
  const phrase = 'vx3_pk_1_5'
  stores.secure.set(phrase, 'abandon')
  stores.secure.set('vx3__key_index_v1', JSON.stringify([{ name: phrase, key: 'pk:1:5' }]))
  // The phrase can't be deleted during the sign-out, so it is still there afterwards. The next
  // bootstrap has to finish the job, for which the store must remember the user whose keys are to
  // be wiped.
  stores.stuck = phrase
  await session().logout({ wipeKeys: true })
  expect(stores.secure.has(phrase)).toBe(true)
  stores.stuck = ''
  await session().bootstrap()
  await expect.poll(() => stores.secure.has(phrase)).toBe(false)
  await flush()
  // Entries of user 2 and of wallet 7 remain, as do shared lists, whose contents are checked
  // below. The claim of number 3 carries no user ID and is deleted too.
  expect([...stores.plain.keys()].sort()).toEqual([
    'begun_payment_2_packet',
    'gaspack.pendingCredits.v1',
    'rp_fund_tx_2_7',
    'vx_accounts_here',
    'vx_bal_7',
    'vx_dapp_conn_v1',
    'vx_last_wallets_2',
    'vx_local_pk_emails',
    'vx_reader',
    'zl_name_asked_2',
  ])
  expect(cached('gaspack.pendingCredits.v1')).toEqual([{ userId: 2 }])
  expect(cached('vx_local_pk_emails')).toEqual([BOB.email])
  expect(cached('vx_accounts_here')).toEqual([{ userId: 2 }])
  expect(cached('vx_dapp_conn_v1')).toEqual({ '0x7': ['b.test'] })

  // A service that lost its data could assign the ID to a new account, whose keys must stay.
  stores.plain.set('vx_keys_to_wipe', JSON.stringify([ANN.id]))
  // This sign-in must cancel the wipe noted for the same ID. Otherwise the bootstrap below would
  // delete the phrase that is stored after it.
  await session().setSession('ann', ANN.id, ANN.email)
  stores.secure.set(phrase, 'abandon')
  stores.secure.set('vx3__key_index_v1', JSON.stringify([{ name: phrase, key: 'pk:1:5' }]))
  await session().bootstrap()
  await flush()
  expect(stores.secure.has(phrase)).toBe(true)
})

test.each([
  ['the service no longer knows the account', ANN, 'NO_ACCOUNT', true],
  ['no other device has ended the session', ANN, 'BAD_TEMP_TOKEN', false],
  ['the account belongs to the same user', BOB, 'NO_ACCOUNT', false],
])('without a response the keys are deleted only if %s', async (_case, user, code, isDeleted) => {
  const item = 'vx3_pk_1_5'
  stores.secure.set(item, 'abandon')
  stores.secure.set('vx3__key_index_v1', JSON.stringify([{ name: item, key: 'pk:1:5' }]))
  // In the last case the session belongs to user 2, while the first sign-in below returns user 1.
  // The missing account then says nothing about the session's own user, so the keys must stay.
  await session().setSession('before', user.id, user.email)
  // Two answers in the order of the requests: first a valid token for user 1, then a 404 with the
  // code under test.
  const signIns = [{ token: 'fresh', userId: ANN.id }, Response.json({ code }, { status: 404 })]
  // A getter is read once per request, so each sign-in takes the next answer. It has to be
  // enumerable because the fetch stub finds the paths with Object.keys.
  Object.defineProperty(responses, 'auth/otp-login', {
    get: () => signIns.shift(),
    enumerable: true,
  })
  responses['auth/account'] = signedOut()
  // The deletion request is answered as signed out, which leaves open whether the account still
  // exists. The call may reject, and the test looks only at what happens to the key.
  await session()
    .deleteAccount('proof')
    .catch(() => {})
  expect(stores.secure.has(item)).toBe(!isDeleted)
})

describe('custody', () => {
  // Sets the user without storing a token or loading wallets, so a test that needs wallets calls
  // loadWallet itself.
  const signIn = (tier?: string) => useSession.setState({ user: { ...ANN, tier } })

  test('requires the passkey after an e-mail sign-in', async () => {
    signIn('otp')
    responses['wallet/list'] = { list: [wallet(1)] }
    await session().loadWallet()
    await flush()
    // Loading the wallets can already call the key pages. Starting a new list limits the check
    // below to the four actions.
    sent = []
    stores.plain.set('vx_local_pk_emails', JSON.stringify([ANN.email]))
    workers.login = Object.assign(new Error('restore'), { code: 'NO_LOCAL_PASSKEY' })
    const { rememberProof } = await import('./proof/recentProof')
    const { createWallet, createLocalWallet, oneTapBackup, importDiscover } = session()
    const phrase = { kind: 'mnemonic', secret: 'abandon' } as const
    for (const action of [createWallet, createLocalWallet, oneTapBackup]) {
      await expect(action()).rejects.toMatchObject({ code: 'NO_LOCAL_PASSKEY' })
    }
    await expect(importDiscover(phrase)).rejects.toMatchObject({ code: 'NO_LOCAL_PASSKEY' })
    // Only login was called, so none of the four actions reached its own command after the passkey
    // was missing.
    expect(new Set(commands())).toEqual(new Set(['login']))

    // After other errors there is nothing to restore.
    for (const [code, status] of [['NOT_CONFIRMED'], [undefined, 503]]) {
      // One error has a different code, the other just a status. toBe demands the same object, so
      // createWallet must pass the error on without wrapping it.
      workers.login = Object.assign(new Error('not now'), { code, status })
      await expect(createWallet()).rejects.toBe(workers.login)
    }

    // An account without a threshold wallet has nothing to restore, so the e-mail code is enough.
    workers.login = Object.assign(new Error('restore'), { code: 'NO_LOCAL_PASSKEY' })
    responses['wallet/list'] = { list: [] }
    await session().loadWallet()
    // Without a remembered proof, the error asks for the e-mail code. Once rememberProof has
    // stored one, the same call registers with it as tempToken and creates the wallet.
    await expect(createWallet()).rejects.toThrow('邮箱验证码')
    rememberProof(ANN.email, 'proof')
    workers.register = { token: 'ann', userId: ANN.id }
    workers.createWallet = { walletId: 3 }
    await createWallet()
    expect(sent).toContainEqual({ command: 'register', args: { tempToken: 'proof' } })
    signIn('otp')

    // On a new phone without a passkey, importing a phrase must work, too.
    stores.plain.delete('vx_local_pk_emails')
    await importDiscover(phrase)
    expect(commands().at(-1)).toBe('importDiscover')
  })

  test('the passkey prompt counts for the private-key wallet that follows, once', async () => {
    signIn('otp')
    stores.plain.set('vx_local_pk_emails', JSON.stringify([ANN.email]))
    workers.login = { token: 'ann', userId: ANN.id }
    workers.createLocalWallet = { walletId: 3 }
    // Both calls are the same, but the confirmation from the login is used up by the first. The
    // second command therefore carries isConfirmed as false.
    await session().createLocalWallet()
    await session().createLocalWallet()
    const created = sent.filter(({ command }) => command === 'createLocalWallet')
    expect(created).toMatchObject([
      { args: { isConfirmed: true } },
      { args: { isConfirmed: false } },
    ])
  })

  test("a new recovery code isn't activated before the wallets are backed up with it", async () => {
    signIn('otp')
    responses['wallet/list'] = null
    workers.login = { token: 'ann', userId: ANN.id }
    workers.genRecoveryCode = { code: 'NEW', pubkey: 'new' }
    workers.prepareRotate = new Error('no network')
    const { rotateRecoveryCode } = await import('./backup/rotateRecoveryCode')
    // The failure of prepareRotate must reach the caller. If it were swallowed, the rotation would
    // look finished although no wallet is backed up with the new code.
    await expect(rotateRecoveryCode('proof', [], () => {})).rejects.toThrow('no network')
  })

  test("a passkey response after a sign-out doesn't sign the user in again", async () => {
    signIn('otp')
    const login = deferred<unknown>()
    workers.login = login.promise
    // The passkey prompt is still open when the user signs out. Its late token must make this
    // promise reject and must not be stored.
    const upgrading = session().ensurePasskeySession()
    await session().logout()
    login.respond({ token: 'ann', userId: ANN.id })
    await expect(upgrading).rejects.toThrow()
    expect(session().user).toBeNull()
    expect(stores.secure.has(TOKEN)).toBe(false)
  })

  test('a phrase that was never shown because the app closed still has to be written down', async () => {
    signIn()
    responses['wallet/list'] = { list: [wallet(1, { scheme: 'privatekey' })] }
    await session().loadWallet()
    workers.createLocalWallet = new Error('钱包服务已重启,请重试')
    // The creation fails and the list can't be loaded either, so it is unknown whether a wallet
    // exists. The next list contains wallet 2, which wasn't there before the attempt and is
    // therefore marked as pending, while wallet 1 isn't.
    responses['wallet/list'] = null
    await expect(session().createLocalWallet()).rejects.toThrow()
    responses['wallet/list'] = { list: [1, 2].map((id) => wallet(id, { scheme: 'privatekey' })) }
    await session().loadWallet()
    const pending = () => session().wallets.map(({ seedBackupPending }) => seedBackupPending)
    expect(pending()).toEqual([false, true])

    // A phrase that was written down before the service listed its wallet is not pending.
    responses['wallet/list'] = null
    workers.createLocalWallet = { walletId: 3 }
    await session().createLocalWallet()
    // No list has contained wallet 3 yet. The store has to remember that its phrase is done, or
    // the next list would make it look like an unsaved new wallet.
    await session().clearSeedPending(3)
    responses['wallet/list'] = { list: [1, 2, 3].map((id) => wallet(id, { scheme: 'privatekey' })) }
    await session().loadWallet()
    expect(pending()).toEqual([false, true, false])
  })

  test('a new wallet gets the next index, becomes active and shows its code', async () => {
    signIn()
    // One index is the text 4 under one name, the other is 0 under a second name. The highest is
    // 4, so the new wallet gets 5, and its label is one higher: Wallet 6.
    responses['wallet/list'] = { list: [wallet(1, { hd_index: '4' }), wallet(2, { hdIndex: 0 })] }
    await session().loadWallet()
    responses['wallet/list'] = { list: [wallet(1), wallet(9)] }
    workers.createWallet = { walletId: 9, recoveryCode: 'CODE' }
    // The user has closed the sheet and opened it again.
    await Promise.all([session().createWallet(), session().createWallet()])
    // The two calls ran at the same time and must share one command, or the user would end up with
    // two wallets.
    const created = sent.filter(({ command }) => command === 'createWallet')
    expect(created.map(({ args }) => args)).toEqual([{ userId: 1, hdIndex: 5, label: 'Wallet 6' }])
    expect(session()).toMatchObject({
      wallet: { id: 9 },
      pendingShowCode: 'CODE',
      pendingShowCodeSoft: false,
    })

    // The request times out, but the wallet was created.
    responses['wallet/list'] = { list: [wallet(1), wallet(9), wallet(10)] }
    // The error alone doesn't decide the result. The list loaded afterwards contains wallet 10,
    // which wasn't known before, so the creation counts as successful and that wallet becomes
    // active.
    workers.createWallet = new Error('MPC 超时')
    workers.hasLocalShares = { complete: true, addresses: [] }
    await session().createWallet()
    expect(session().wallet?.id).toBe(10)
    // This time the list shows nothing new, so the same error has to reach the caller.
    await expect(session().createWallet()).rejects.toThrow('超时')

    const imported = wallet(11, { scheme: 'privatekey' })
    responses['wallet/list'] = { list: [wallet(1), wallet(9), wallet(10), imported] }
    workers.importCommit = new Error('服务暂时繁忙,请稍后重试')
    const phrase = { kind: 'mnemonic', secret: 'abandon' } as const
    // An import recovers in the same way: wallet 11 is new in the list, so the first call succeeds
    // despite the error, while the repeated one rejects.
    await session().importCommit({ ...phrase, selected: [] })
    expect(session().wallet?.id).toBe(11)
    await expect(session().importCommit({ ...phrase, selected: [] })).rejects.toThrow('繁忙')
  })

  test.each([
    ['cannot be loaded', null, undefined],
    ['does not exist', { pubkey: '' }, 'setupRecovery'],
    ['exists', { pubkey: 'abc' }, 'oneTapBackup'],
  ])('a backup runs the right command if the recovery key %s', async (_case, answer, command) => {
    signIn()
    responses['wallet/list'] = { list: [wallet(1)] }
    await session().loadWallet()
    await flush()
    // If this request fails, the store can't know whether a recovery key exists, so neither of the
    // two commands may run.
    responses['recovery/pubkey'] = answer
    workers.setupRecovery = { code: 'NEW' }
    workers.addRecoveryToAllWallets = { covered: [1] }
    const result = await session()
      .oneTapBackup()
      .catch(() => null)
    const called = commands().find((name) => ['setupRecovery', 'oneTapBackup'].includes(name))
    expect(called).toBe(command)
    // Setting up a recovery key produces a code that the user has to see. A backup with the
    // existing key has none, so the field stays null.
    expect(session().pendingShowCode).toBe(command === 'setupRecovery' ? 'NEW' : null)
    if (command === undefined) expect(result).toBeNull()
  })
})
