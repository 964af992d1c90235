/*
 * Tests campaigns from end to end: people sign in, create and claim through the HTTP routes, and
 * pay with real token transfers on a local chain. Payouts and refunds happen in the background, so
 * the tests poll until balances and statuses settle. Time is simulated by rewriting dates in the
 * database. All tests share one server and its database, so each uses people of its own, whose
 * USDT balance starts at 200. Many steps build on the balances that earlier ones left.
 */
import { createWalletClient, erc20Abi, type Hex, parseUnits } from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { bsc } from 'viem/chains'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { DAY, HOUR, wait } from '../../../src/platform/durations'
import { TREASURY } from '../../payouts/purse'
import { startService, type TestService } from '../../testClient'
import { evmTransport } from '../../wallet/evmReader'

/**
 * Reassigned when the first test restarts the service. The helpers read it at call time and so
 * reach the new instance.
 */
let server: TestService
beforeAll(async () => {
  server = await startService()
})
afterAll(() => server.end())

/**
 * Signs a user in and returns functions bound to their session and key. `call` gives just the body
 * of the answer, not the HTTP status.
 */
async function person(name: string, hasWallet = true) {
  const { token, userId } = server.signIn(`${name}@example.com`)
  // Created even without a wallet in the account, so that `addWallet` can register the same
  // address later.
  const account = privateKeyToAccount(generatePrivateKey())
  const addWallet = async () => {
    await server.addWallet(token, [{ family: 'EVM', address: account.address }])
    server.proveWallets()
  }
  if (hasWallet) await addWallet()
  const call = async (method: string, path = '', body?: object) =>
    (await server.call(method, `/hongbao${path}`, { token, body })).body
  // NaN as long as no USDT is listed. The comparison then fails, and `waitFor` tries again.
  const usdt = async () => {
    const wallet = { addresses: { EVM: account.address }, addressList: [] }
    const held = await server.service.chains.holdings(wallet)
    return Number(held.find(({ chain, symbol }) => chain === 'BSC' && symbol === 'USDT')?.amount)
  }
  return { userId, token, account, addWallet, call, usdt }
}

type Person = Awaited<ReturnType<typeof person>>
type Funding = { code: string; tokenContract: Hex; escrowAddress: Hex }

/**
 * Names no payer, like a request from an earlier app version. Tests add or replace fields by
 * spreading it.
 */
const draft = { totalAmount: 10, slots: 3, mode: 'random', ttlHours: 24 }

/**
 * Repeats the check while it throws or rejects, for up to 20 seconds. Tests that wait several
 * times therefore have a longer limit of their own.
 */
const waitFor = <Result>(check: () => Promise<Result>) =>
  vi.waitFor(check, { timeout: 20_000, interval: 200 })

/** A busy node rejects the payment until it has processed the starter balances. */
const pay = ({ account }: Person, { tokenContract, escrowAddress }: Funding, amount: string) => {
  const transport = evmTransport(server.service, 'BSC')
  const wallet = createWalletClient({ account, chain: bsc, transport })
  return waitFor(() =>
    wallet.writeContract({
      address: tokenContract,
      abi: erc20Abi,
      functionName: 'transfer',
      args: [escrowAddress, parseUnits(amount, 18)],
    }),
  )
}

// Follows one campaign from rejected payments through claims, a restart and the refund, then
// covers late, unnamed and foreign payments. The expected balances add up over the whole test.
test('a campaign pays each user once, and its whole amount in total', async () => {
  const [ann, bob, carla, dan, eve, mallory] = await Promise.all([
    person('ann'),
    person('bob'),
    person('carla'),
    person('dan', false),
    person('eve'),
    person('mallory'),
  ])
  // The starter balance has to arrive first, as all later sums count from 200.
  await waitFor(async () => expect(await ann.usdt()).toBe(200))
  // Names the paying address, so payments from other wallets must not open the campaign.
  const created: Funding = await ann.call('POST', '', { ...draft, payer: ann.account.address })
  const { code } = created
  const claim = ({ call }: Person) => call('POST', `/${code}/claim`)

  // A thief who watches the chain pays first, from a wallet that they added with her stolen session. The
  // campaign doesn't become theirs.
  await server.addWallet(ann.token, [{ family: 'EVM', address: mallory.account.address }])
  await pay(mallory, created, '10')
  // The lower balance shows that the payment is on the chain. Without this wait, the refusal below
  // could merely mean that nothing had arrived.
  await waitFor(async () => expect(await mallory.usdt()).toBe(190))
  expect(await claim(bob)).toMatchObject({ ok: false, reason: 'not_active' })
  // One cent short of the total, so it must not open the campaign either. Ann now has 200 - 9.99 =
  // 190.01.
  await pay(ann, created, '9.99')
  await waitFor(async () => expect(await ann.usdt()).toBeCloseTo(190.01))
  expect(await claim(bob)).toMatchObject({ ok: false, reason: 'not_active' })
  await pay(ann, created, '10')
  // Returns once the payer is recorded, so the claims below meet an active campaign. The pot now
  // holds 10 + 9.99 + 10 = 29.99.
  expect(await ann.call('POST', `/${code}/fund`, { txHash: '0x1' })).toEqual({ ok: true })

  expect(await claim(ann)).toMatchObject({ reason: 'own' })
  const answers = await Promise.all([bob, bob, carla, dan].map(claim))
  // Bob asks twice at the same time and must get one share. With Carla and Dan that makes three,
  // which fills all slots.
  expect(answers.filter(({ ok }) => ok)).toHaveLength(3)
  expect(answers[3]).toEqual({ ok: true, status: 'awaiting_wallet' })
  // Dan's share has no wallet yet but still takes a slot.
  expect(await claim(eve)).toMatchObject({ reason: 'empty' })

  // Payouts that a restart interrupts are neither lost nor paid twice.
  server = await server.restart()
  // Dan's share was reserved before the restart, so the new instance has to pick it up from the
  // database.
  await dan.addWallet()
  const people = [bob, carla, dan]
  await waitFor(async () => {
    for (const { call } of people) {
      expect(await call('GET', `/${code}`)).toMatchObject({ mine: { status: 'confirmed' } })
    }
  })
  // Everybody started with 200, so what they hold beyond that must add up to the 10 of the
  // campaign, however the shares were drawn.
  await waitFor(async () => {
    const held = await Promise.all(people.map(({ usdt }) => usdt()))
    expect(held.reduce((sum, amount) => sum + amount - 200, 0)).toBeCloseTo(10, 9)
  })

  // An overpayment is returned at the end.
  server.service.db.prepare(`update campaigns set ends_at = '2020'`).run()
  // Ann had 180.01 left. The pot returns 29.99 - 10 = 19.99, including Mallory's 10, which makes
  // 200.
  await waitFor(async () => expect(await ann.usdt()).toBe(200))

  // So is a payment after the end.
  const count = (rows: string) => async () =>
    expect(server.service.db.prepare(`select count(*) as count from ${rows}`).get()).toEqual({
      count: 1,
    })
  // The late payment must come after the closing, or it could be returned together with the
  // ordinary rest.
  await waitFor(count('campaigns where is_closed'))
  await pay(ann, created, '5')
  // Looks for the return itself first, because Ann's balance is also 200 before her 5 have left.
  await waitFor(
    count(`campaign_payments where user_id is null and units = '${parseUnits('5', 18)}'`),
  )
  await waitFor(async () => expect(await ann.usdt()).toBe(200))

  // Earlier app versions don't send the paying address.
  const legacy: Funding = await ann.call('POST', '', draft)
  // No payer was named, so a payment from one of Ann's own wallets opens it. She has 190
  // afterwards.
  await pay(ann, legacy, '10')
  await waitFor(async () =>
    expect(await ann.call('GET', `/${legacy.code}`)).toMatchObject({ status: 'active' }),
  )

  // Also returned: a manual payment from another wallet, which doesn't open the campaign.
  const unopened: Funding = await ann.call('POST', '', { ...draft, payer: ann.account.address })
  await pay(mallory, unopened, '10')
  await waitFor(async () => expect(await mallory.usdt()).toBe(180))
  server.service.db.prepare(`update campaigns set ends_at = '2020'`).run()
  // Ends both campaigns. Ann's 190 grow by the 10 of the unclaimed one and by Mallory's 10, which
  // go to the named payer.
  await waitFor(async () => expect(await ann.usdt()).toBe(210))
}, 60_000)

// The campaign has three equal shares of 60. Bob's is paid to the wallet he chose, Carla's waits
// because her wallet is new, and Mallory's goes back to the creator.
test('shares go to the chosen wallet unless it is new, and unclaimed money prevents the deletion of the account', async () => {
  const [ann, bob, carla, mallory] = await Promise.all([
    person('amy'),
    person('ben'),
    // an old account, to which a thief with its session could have added the first wallet
    person('cleo', false),
    person('mia', false),
  ])
  const { db, wallets } = server.service
  await waitFor(async () => expect(await ann.usdt()).toBe(200))
  const second = await server.addWallet(bob.token, [
    { family: 'EVM', address: privateKeyToAccount(generatePrivateKey()).address },
  ])
  // Makes a row look older. `users` keeps the time as ISO text and `wallets` as milliseconds,
  // hence the two forms.
  const sinceDays = (days: number, table: string, column: string, id: number) => {
    const at = Date.now() - days * DAY
    const value = table === 'users' ? new Date(at).toISOString() : at
    db.prepare(`update ${table} set created_at = ? where ${column} = ?`).run(value, id)
  }
  // Makes the account nine days old when its first wallet arrives. The account is then old but the
  // wallet new.
  sinceDays(9, 'users', 'id', carla.userId)
  await carla.addWallet()

  const large = { ...draft, totalAmount: 180, mode: 'equal', ttlHours: 1 }
  const created: Funding = await ann.call('POST', '', large)
  const { code } = created
  // The creator pays half an hour later. The hour of the campaign starts with the payment.
  const anHourAgo = new Date(Date.now() - 1_800_000)
  // Leaves half an hour until the stored end, as if the campaign had been created half an hour
  // ago.
  db.prepare('update campaigns set created_at = ?, ends_at = ? where code = ?').run(
    anHourAgo.toISOString(),
    new Date(anHourAgo.getTime() + HOUR).toISOString(),
    code,
  )
  await pay(ann, created, '180')
  await ann.call('POST', `/${code}/fund`, { txHash: '0x1' })
  const { endsAt } = await ann.call('GET', `/${code}`)
  // More than 58 minutes remain, which is possible only if the payment moved the end. The stored
  // end was 30 minutes away.
  expect(Date.parse(endsAt) - Date.now()).toBeGreaterThan(3_500_000)

  // Hides Ann's own tokens, so that the money in the campaign is the one reason left to refuse the
  // deletion.
  const holdings = vi.spyOn(server.service.chains, 'holdings').mockResolvedValue([])
  const deletion = await server.call('DELETE', '/auth/account', { token: ann.token })
  expect(deletion.body).toMatchObject({
    code: 'HOLDS_MONEY',
    message: expect.stringContaining('链接红包'),
  })
  // `usdt` reads the same function and would give NaN while it is mocked.
  holdings.mockRestore()

  server.proveWallets()
  const claim = ({ call }: Person, body?: object) => call('POST', `/${code}/claim`, body)
  const share = async ({ call }: Person) => (await call('GET', `/${code}`)).mine
  const gift = { chain: 'BSC', purse: TREASURY, to: second.addresses.EVM ?? '', token: '' }
  expect(wallets.payoutAddress(bob.userId, 5, second.id)).toBe(second.addresses.EVM)
  // The new wallet may receive 5 but not 60. The larger amount falls back to Bob's first wallet.
  expect(wallets.payoutAddress(bob.userId, 60, second.id)).toBe(bob.account.address)
  // The wallet's own swaps and withdrawals don't count as gifts.
  server.service.payouts.pay({ ...gift, reason: 'swap 1', units: parseUnits('0.1', 18) })
  server.service.payouts.pay({ ...gift, reason: 'exchange 1', units: parseUnits('0.1', 18) })
  expect(wallets.payoutAddress(bob.userId, 5, second.id)).toBe(second.addresses.EVM)
  server.service.payouts.pay({ ...gift, reason: 'gift', units: parseUnits('0.1', 18) })
  // The same question as before the gift now has the other answer, so earlier gifts count towards
  // what a new wallet may receive.
  expect(wallets.payoutAddress(bob.userId, 5, second.id)).toBe(bob.account.address)
  // At two days the wallet no longer counts as new, so it can take the whole share of 60.
  sinceDays(2, 'wallets', 'id', second.id)
  await claim(bob, { walletId: second.id })
  expect((await share(bob)).address).toBe(second.addresses.EVM)

  expect(await claim(carla)).toEqual({ ok: true, status: 'awaiting_wallet' })
  // Listing somebody else's wallet doesn't reserve a share after the end.
  await server.addWallet(mallory.token, [{ family: 'EVM', address: ann.account.address }])
  expect(await claim(mallory)).toEqual({ ok: true, status: 'awaiting_wallet' })
  // A share for a wallet that is too new stays reserved after the end. The rest is returned.
  db.prepare(`update campaigns set ends_at = '2020' where code = ?`).run(code)
  // Ann kept 20 after paying 180. Mallory's 60 come back, while Bob's are paid and Carla's stay
  // reserved: 20 + 60 = 80.
  await waitFor(async () => expect(await ann.usdt()).toBe(80))
  expect(await share(carla)).toMatchObject({ status: 'awaiting_wallet', isWalletNew: true })
  expect(await share(mallory)).toMatchObject({ status: 'failed', isWalletNew: false })
  // A returned share counts as refunded, not as claimed.
  const refunded = {
    status: 'refunded',
    claimedSlots: 2,
    claimedAmount: '120',
    refund: { amount: '60' },
  }
  // Two shares of 60 remain claimed. The refund appears only once it is confirmed, hence the wait.
  await waitFor(async () => expect(await ann.call('GET', `/${code}`)).toMatchObject(refunded))
  // With an older wallet the reserved share is paid, although the campaign has ended.
  sinceDays(2, 'wallets', 'user_id', carla.userId)
  await waitFor(async () => expect(await share(carla)).toMatchObject({ status: 'confirmed' }))
}, 60_000)

// An old account with a fresh wallet gets its 180 back only after the wallet has aged.
test('the refund to a new wallet waits for a day', async () => {
  const nina = await person('nina', false)
  const { db } = server.service
  db.prepare(`update users set created_at = '2020' where id = ?`).run(nina.userId)
  await nina.addWallet()
  await waitFor(async () => expect(await nina.usdt()).toBe(200))
  // Earlier app versions don't send the paying address.
  const created: Funding = await nina.call('POST', '', { ...draft, totalAmount: 180 })
  await pay(nina, created, '180')
  await waitFor(async () => expect(await nina.usdt()).toBe(20))
  const isClosed = () =>
    db.prepare('select is_closed from campaigns where code = ?').get(created.code)
  // A row starts closed, so 0 shows that the payment was noticed. Ending the campaign earlier
  // would test an unpaid one.
  await waitFor(async () => expect(isClosed()).toEqual({ is_closed: 0 }))
  db.prepare(`update campaigns set ends_at = '2020' where code = ?`).run(created.code)
  // Gives the background work time to act. The campaign must still be open, because the refund is
  // held back.
  await wait(2500)
  expect(isClosed()).toEqual({ is_closed: 0 })
  // One millisecond after 1970, so the wallet is no longer new and the refund can go out.
  db.prepare('update wallets set created_at = 1 where user_id = ?').run(nina.userId)
  await waitFor(async () => expect(await nina.usdt()).toBe(200))
}, 60_000)

test("claiming fails until the campaign's conditions are met", async () => {
  const [fred, gina] = await Promise.all([person('fred'), person('gina')])
  const create = async (gate: object) => {
    const { code } = await fred.call('POST', '', { ...draft, ...gate })
    // Marked as paid, because this test is about the conditions.
    server.service.db.prepare(`update campaigns set payer = 'x' where code = ?`).run(code)
    return `/${code}`
  }
  // Undefined when the claim succeeds, as such an answer has no reason.
  const reason = async (path: string) => (await gina.call('POST', `${path}/claim`)).reason

  expect(await reason(await create({ requireInvite: true, inviteMin: 1 }))).toBe('invite_required')

  const followers = await create({ xTargets: ['@Zelvian'] })
  expect(await reason(followers)).toBe('x_required')
  const verify = () => gina.call('POST', `${followers}/verify/twitter`, { handle: 'Gina' })
  expect(await verify()).toMatchObject({ reason: 'not_following' })
  // Records the follower in lower case, while the campaign and the user write the names with
  // capitals. Case must not matter.
  await server.call('POST', '/../../../../social/x', {
    body: { handle: 'gina', target: 'zelvian' },
  })
  // Another user who enters her account first doesn't block her.
  const mallory = await person('mel', false)
  await mallory.call('POST', `${followers}/verify/twitter`, { handle: 'Gina' })
  expect(await verify()).toEqual({ ok: true })
  expect(await reason(followers)).toBeUndefined()
  // By now Gina has verified the handle and claimed with it, so nobody else can use it.
  const again = await mallory.call('POST', `${followers}/verify/twitter`, { handle: 'Gina' })
  expect(again).toMatchObject({ reason: 'x_taken' })

  // Relies on Gina's successful claim above: a share in another campaign means she is no longer
  // new.
  expect(await reason(await create({ newUsersOnly: true }))).toBe('not_new_user')
  // Three slots need at least 0.03.
  expect(await fred.call('POST', '', { ...draft, totalAmount: 0.02 })).toMatchObject({ ok: false })
})
