/*
 * Plays whole packet flows against a running service: people with wallets order packets, pay with
 * transfers signed by viem, report the hashes, claim shares and withdraw them. The tests share one
 * service and its database, so the people have different names in each. Where requests alone don't
 * lead to a state, a test writes to the database or replaces a service method. Payments and
 * refunds are partly handled in the background, which is why many checks are repeated until they
 * pass. `splitPacket` is also tested by itself.
 */
import {
  createWalletClient,
  encodeFunctionData,
  erc20Abi,
  type Hex,
  keccak256,
  parseUnits,
  publicActions,
} from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { bsc } from 'viem/chains'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { wait } from '../../../src/platform/durations'
import { payTwice } from '../../chains/payTwice'
import { startService, type TestService } from '../../testClient'
import { evmTransport } from '../../wallet/evmReader'
import { splitPacket } from './splitPacket'

/**
 * The first test replaces it when it restarts the service. Helpers must therefore read this
 * variable at each call and not keep the service they started with.
 */
let server: TestService
beforeAll(async () => {
  server = await startService()
})
afterAll(() => server.end())

const USDT = 561
/**
 * Repeats a check every 200 ms until it stops throwing, for at most 20 seconds.
 */
const waitFor = <T>(check: () => Promise<T>) =>
  vi.waitFor(check, { timeout: 20_000, interval: 200 })

/** A user with a wallet that holds 200 USDT on BNB Chain. */
async function person(name: string) {
  const { token, userId } = server.signIn(`${name}@example.com`)
  const account = privateKeyToAccount(generatePrivateKey())
  const wallet = await server.addWallet(token, [{ family: 'EVM', address: account.address }])
  // Marks the addresses as proven directly in the database, so that tests can withdraw to them
  // without a proof.
  server.service.db
    .prepare('update wallet_addresses set proven = 1 where wallet_id = ?')
    .run(wallet.id)
  const call = async (method: string, path: string, body?: object) =>
    (await server.call(method, `/api/rp/v1/rp${path}`, { token, body })).body
  // Creates a client per call, so one made after the restart uses the transport of the new
  // service.
  const client = () =>
    createWalletClient({
      account,
      chain: bsc,
      transport: evmTransport(server.service, 'BSC'),
      pollingInterval: 200,
    }).extend(publicActions)
  const usdt = async () => {
    const held = await server.service.chains.holdings({
      addresses: { EVM: account.address },
      addressList: [],
    })
    // Without a USDT entry this is NaN, which equals no expected balance, so waiting for 200 goes
    // on.
    return Number(held.find(({ chain, symbol }) => chain === 'BSC' && symbol === 'USDT')?.amount)
  }
  // Later checks compare with 200, so nobody is handed out before the service sees that balance.
  await waitFor(async () => expect(await usdt()).toBe(200))
  return {
    userId,
    token,
    address: account.address,
    call,
    client,
    usdt,
    // Takes the payment details from the answer to a new order. The amount is in whole USDT and
    // independent of the order, so tests can pay too little on purpose: '9.99' becomes 9.99 ×
    // 10^18 units.
    pay: ({ token: address, to }: { token: Hex; to: Hex }, amount: string) =>
      client().writeContract({
        address,
        abi: erc20Abi,
        functionName: 'transfer',
        args: [to, parseUnits(amount, 18)],
      }),
  }
}

type Person = Awaited<ReturnType<typeof person>>

/**
 * Called without others, it makes a group that the remaining people of a test are still outside
 * of.
 */
async function groupOf(owner: Person, ...others: Person[]): Promise<number> {
  for (const { userId } of others) server.service.people.follow(userId, owner.userId)
  const { body } = await server.call('POST', '/api/im/v1/im/conversations', {
    token: owner.token,
    body: {
      type: 'group',
      title: 'Friends',
      joinMode: 'public',
      memberUserIds: others.map(({ userId }) => userId),
    },
  })
  return body.convId
}

/**
 * Ten USDT in three random shares. Tests add the scene's ID and override what they need. The
 * lifetime has to be one of `LIFETIMES`.
 */
const draft = {
  scene: 'group',
  chain: 'BSC',
  tokenId: USDT,
  mode: 'random',
  totalAmount: String(parseUnits('10', 18)),
  count: 3,
  expiresIn: 3600,
}

/**
 * Reads the first balance only, which is enough because the tests pay in a single token. An empty
 * list counts as zero.
 */
const available = async ({ call }: Person) => {
  const { items } = await call('GET', '/me/balances')
  return BigInt(items[0]?.available ?? 0)
}

/** IDs, newest first. */
const unpaid = ({ userId }: Person) =>
  server.service.db
    .prepare(`select id from packets where senderId = ? and status = 'funding' order by id desc`)
    .pluck()
    .all(userId) as number[]

test('a packet opens after its payment, gives each user one share, and pays out once', async () => {
  const [ann, bob, carla, dan] = await Promise.all(['ann', 'bob', 'carla', 'dan'].map(person))
  if (!ann || !bob || !carla || !dan) throw new Error()
  const sceneId = await groupOf(ann, bob, carla)
  const { packet, pay } = await ann.call('POST', '/packets', { ...draft, sceneId })
  const grab = ({ call }: Person) => call('POST', `/packets/${packet.id}/grab`, {})
  const messages = async () => {
    const path = `/api/im/v1/im/messages?convId=${sceneId}`
    return (await server.call('GET', path, { token: bob.token })).body.messages
  }

  // The state is checked before the scope, so an unpaid packet answers `notReady`.
  expect(await grab(bob)).toMatchObject({ errKey: 'rp.err.notReady' })
  const txHash = await ann.pay(pay, '10')
  const report = () => ann.call('POST', `/packets/${packet.id}/fund`, { txHash })
  // Both reports arrive together and both must succeed, yet the check of the messages below
  // expects a single card.
  const reports = await Promise.all([report(), report()])
  expect(reports.map(({ state }) => state)).toEqual(['active', 'active'])
  const cards = (await messages()).filter(({ type }: { type: string }) => type === 'redpacket')
  expect(cards.map(({ body }: { body: string }) => JSON.parse(body))).toMatchObject([
    { packetId: packet.id, code: packet.code, mode: 'random', count: 3, symbol: 'USDT' },
  ])

  // A hash that has opened one packet can't open another, even for the same sender.
  const second = await ann.call('POST', '/packets', { ...draft, sceneId })
  expect(await ann.call('POST', `/packets/${second.packet.id}/fund`, { txHash })).toMatchObject({
    errKey: 'rp.err.txUsed',
  })

  // The account can't be deleted while a packet holds its money, even if the wallet is empty.
  const wallets = vi.spyOn(server.service.chains, 'holdings').mockResolvedValue([])
  const deletion = await server.call('DELETE', '/auth/account', { token: ann.token })
  expect(deletion.body.code).toBe('HOLDS_MONEY')
  wallets.mockRestore()

  expect(await grab(dan)).toMatchObject({ errKey: 'rp.err.notInScope' })
  const states = async ({ call }: Person) =>
    (await call('POST', '/packets/states', { ids: [packet.id] })).states
  // Outsiders get an empty list instead of an error, so one request can ask for packets of mixed
  // visibility.
  expect([await states(dan), (await states(bob)).length]).toEqual([[], 1])
  // Each of the two taps twice at once and gets one share, which leaves the third share unclaimed.
  const answers = await Promise.all([bob, bob, carla, carla].map(grab))
  expect(answers.filter(({ errKey }) => errKey === 'rp.err.already')).toHaveLength(2)
  // The third share may be larger than both.
  server.service.db.exec('update packet_shares set isBest = 1')
  const { claims } = await bob.call('GET', `/packets/${packet.id}`)
  // The flag is set on every share, but `isBestLuck` needs a finished packet, and this one still
  // has a free share.
  expect(claims).toMatchObject([{ best: false }, { best: false }])

  // The rest returns to the sender, also after a restart.
  await ann.call('POST', `/packets/${packet.id}/end`, {})
  // Ending the packet stored the unclaimed amount in `refund`. With that erased, the restarted
  // service has to work it out again, or the sum below would miss the third share.
  server.service.db.exec('update packets set refund = null') // state of an earlier version
  server = await server.restart()
  const held = await Promise.all([ann, bob, carla].map(available))
  expect(held.every((amount) => amount >= parseUnits('0.01', 18))).toBe(true)
  // The random shares differ between runs, but the two claimed ones and the returned rest must add
  // up to exactly what was paid.
  expect(held.reduce((sum, amount) => sum + amount)).toBe(parseUnits('10', 18))

  const start = (address: string) => bob.call('POST', '/claims', { tokenId: USDT, address })
  expect(await start(ann.address)).toMatchObject({ errKey: 'rp.err.notYourAddress' })
  // Two simultaneous starts get the same claim, so the balance can't be paid out twice.
  const [{ claim }, again] = await Promise.all([start(bob.address), start(bob.address)])
  expect(again.claim.id).toBe(claim.id)
  // The signed claim locks the money: it leaves the available balance before the payout is on the
  // chain.
  expect(await available(bob)).toBe(0n)
  // One decimal place tolerates a difference below 0.05, since the locked value is in dollars and
  // the claim in USDT.
  expect((await bob.call('GET', '/me/balances')).lockedUsd).toBeCloseTo(
    Number(claim.amount) / 1e18,
    1,
  )
  // Somebody else's claim looks as if it didn't exist.
  expect(await ann.call('GET', `/claims/${claim.id}`)).toMatchObject({ errKey: 'rp.err.notFound' })
  const { to, data } = claim.voucher.call
  const preflight = `/claims/preflight?tokenId=${USDT}&address=${bob.address}`
  expect(await bob.call('GET', preflight)).toMatchObject({ enough: true, nativeSymbol: 'BNB' })

  const sent = await bob.client().sendTransaction({ to, data })
  // The first payout must be mined before the second attempt, which is expected to fail because
  // the voucher was already used.
  await bob.client().waitForTransactionReceipt({ hash: sent })
  await expect(bob.client().sendTransaction({ to, data })).rejects.toThrow('paid already')
  const reported = await bob.call('POST', `/claims/${claim.id}/tx`, { txHash: sent })
  expect(reported.claim.status).toBe('confirmed')
  // Converting units to a Number loses the last digits, hence the comparison to nine decimal
  // places.
  expect(await bob.usdt()).toBeCloseTo(200 + Number(claim.amount) / 1e18, 9)
  expect((await bob.call('GET', '/me/balances')).items).toEqual([])
}, 60_000)

test('a payment with the wrong amount opens no packet and is credited to its sender', async () => {
  const [eve, fred] = await Promise.all([person('eve'), person('fred')])
  const sceneId = await groupOf(eve, fred)
  const create = async ({ call }: Person) =>
    call('POST', '/packets', { ...draft, sceneId, count: 2 })
  const fund = ({ call }: Person, id: number, txHash: Hex) =>
    call('POST', `/packets/${id}/fund`, { txHash })
  const [evesPacket, fredsPacket] = [await create(eve), await create(fred)]

  // One cent short of the 10 USDT ordered. The packet fails, but the 9.99 goes to the payer's
  // balance.
  const tooLittle = await eve.pay(evesPacket.pay, '9.99')
  expect(await fund(eve, evesPacket.packet.id, tooLittle)).toMatchObject({ state: 'failed' })
  expect(await available(eve)).toBe(parseUnits('9.99', 18))

  const twice = await create(eve)
  const units = parseUnits('10', 18)
  // Two payments under one hash. One opens the packet and the other is credited: 9.99 + 10 =
  // 19.99.
  const both = await payTwice(eve.client(), { ...twice.pay, units })
  expect(await fund(eve, twice.packet.id, both)).toMatchObject({ state: 'active' })
  expect(await available(eve)).toBe(parseUnits('19.99', 18))

  // A thief reports somebody else's payment before its sender does.
  const next = await create(eve)
  const txHash = await eve.pay(next.pay, '10')
  // Fred's report costs him his own packet, but it must not use up the hash: Eve's report of it
  // still succeeds.
  expect(await fund(fred, fredsPacket.packet.id, txHash)).toMatchObject({ state: 'failed' })
  expect(await fund(eve, next.packet.id, txHash)).toMatchObject({ state: 'active' })

  const { body: chat } = await server.call('POST', '/api/im/v1/im/conversations', {
    token: eve.token,
    body: { type: 'single', peerUserId: fred.userId },
  })
  // One random share is the whole total, so Fred's claim takes all 10 USDT.
  const direct = { ...draft, scene: 'dm', sceneId: chat.convId, count: 1 }
  const gift = await eve.call('POST', '/packets', direct)
  await fund(eve, gift.packet.id, await eve.pay(gift.pay, '10'))
  const grab = ({ call }: Person) => call('POST', `/packets/${gift.packet.id}/grab`, {})
  // The sender is out of scope for her own packet in a direct chat.
  expect(await grab(eve)).toMatchObject({ errKey: 'rp.err.notInScope' })
  expect(await grab(fred)).toMatchObject({ symbol: 'USDT' })

  // A thief with her session creates packets with the same amount and claims her payment for them.
  const third = await create(eve)
  const args = [third.pay.to, parseUnits('10', 18)] as const
  const data = encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args })
  const request = await eve.client().prepareTransactionRequest({ to: third.pay.token, data })
  const serializedTransaction = await eve.client().signTransaction(request)
  // The hash of a signed transaction is known before it is sent, so it can be reported while the
  // chain doesn't have it yet.
  const payment = keccak256(serializedTransaction)
  // Not awaited, because the answer comes only after the transaction is sent further down.
  const report = fund(eve, third.packet.id, payment)
  await waitFor(async () => {
    const { packet } = await eve.call('GET', `/packets/${third.packet.id}`)
    expect(packet.status).toBe('funding')
  })
  const thiefPacket = await eve.call('POST', '/packets', direct)
  // The pending report already holds the hash, so a second packet can't take it even though
  // nothing is on the chain.
  expect(await fund(eve, thiefPacket.packet.id, payment)).toMatchObject({ errKey: 'rp.err.txUsed' })
  await eve.client().sendRawTransaction({ serializedTransaction })
  expect(await report).toMatchObject({ state: 'active' })
  // Her payment is still hers if the thief had her packet dropped.
  const fourth = await create(eve)
  // A user keeps at most five unpaid packets, so five more orders push out the fourth one.
  for (let order = 0; order < 5; order += 1) await eve.call('POST', '/packets', direct)
  const last = await eve.pay(fourth.pay, '10')
  // Earlier credits are still in the balance, so only the difference shows that this payment
  // arrived.
  const before = await available(eve)
  expect(await fund(eve, fourth.packet.id, last)).toMatchObject({ errKey: 'rp.err.notFound' })
  // Tries the newest of the five orders. Both reports are refused, and the money still reaches her
  // balance a little later.
  expect(await fund(eve, unpaid(eve)[0] ?? 0, last)).toMatchObject({ errKey: 'rp.err.txUsed' })
  await waitFor(async () => expect((await available(eve)) - before).toBe(parseUnits('10', 18)))

  // Signing out her phone during the payment, so that it can't report it, doesn't help the thief either.
  const { token: phone } = server.signIn('eve@example.com')
  const order = { token: phone, body: { ...draft, sceneId, count: 2 } }
  const { body: fifth } = await server.call('POST', '/api/rp/v1/rp/packets', order)
  // Five orders again push out the one from the phone. The last and newest asks for the same 10
  // USDT, and it is the one reported below.
  const decoys = ['9', '9', '9', '9', '10'].map((amount) => String(parseUnits(amount, 18)))
  for (const totalAmount of decoys) await eve.call('POST', '/packets', { ...direct, totalAmount })
  const { list } = (await server.call('GET', '/devices', { token: phone })).body
  // The list is requested with the phone's token, so `current` marks the phone. Her other session
  // then signs it out.
  const { id: device } = list.find(({ current }: { current: boolean }) => current)
  await server.call('DELETE', `/devices/${device}`, { token: eve.token })
  const unreported = await eve.pay(fifth.pay, '10')
  // The amount fits this order, but the payment was meant for the one that was pushed out, so it
  // must not open this packet.
  expect(await fund(eve, unpaid(eve)[0] ?? 0, unreported)).toMatchObject({ state: 'failed' })

  // Cancelled payments neither accumulate nor block the next one.
  for (let order = 0; order < 7; order += 1) {
    expect(await create(fred)).toMatchObject({ packet: { status: 'funding' } })
  }
  // Of the seven orders, the two oldest are gone.
  expect(unpaid(fred)).toHaveLength(5)
  // They don't appear in the list of sent packets either.
  expect((await fred.call('GET', '/me/sent')).items).toMatchObject([{ id: fredsPacket.packet.id }])
}, 60_000)

test("a cancelled payment doesn't block the next packet after signing out and in", async () => {
  const [nora, omar] = await Promise.all([person('nora'), person('omar')])
  const sceneId = await groupOf(nora, omar)
  const order = { ...draft, sceneId, count: 2 }
  // Stays unpaid on purpose, as if the user had cancelled in the wallet.
  await nora.call('POST', '/packets', order)
  const logout = { token: nora.token }
  expect((await server.call('POST', '/api/consumer/v1/consumer/auth/logout', logout)).status).toBe(
    200,
  )

  // The old token is signed out, so requests from here on need the new one. Only the wallet of
  // `nora` is used again.
  const { token } = server.signIn('nora@example.com')
  const ask = async (path: string, body: object) =>
    (await server.call('POST', `/api/rp/v1/rp${path}`, { token, body })).body
  const { packet, pay } = await ask('/packets', { ...order, blessing: 'Again' })
  const txHash = await nora.pay(pay, '10')
  // The payment has the right amount for both orders and must open the new one.
  expect(await ask(`/packets/${packet.id}/fund`, { txHash })).toMatchObject({ state: 'active' })
}, 60_000)

test('a new wallet can receive only a few dollars at first', async () => {
  const quinn = await person('quinn')
  const rita = await person('rita')
  const sceneId = await groupOf(quinn, rita)
  // Fills the balance by paying a wrong amount, which is credited instead of opening the packet.
  // The amount must differ from the 10 USDT ordered, and the balance has to be empty before,
  // because the check expects exactly this amount.
  async function payIntoBalance(amount: string) {
    const { packet, pay } = await quinn.call('POST', '/packets', { ...draft, sceneId, count: 2 })
    const txHash = await quinn.pay(pay, amount)
    await quinn.call('POST', `/packets/${packet.id}/fund`, { txHash })
    expect(await available(quinn)).toBe(parseUnits(amount, 18))
  }
  const start = (address: string) => quinn.call('POST', '/claims', { tokenId: USDT, address })
  // Counts the addresses that are too new to receive the current balance.
  const waiting = async () =>
    (await quinn.call('GET', `/me/addresses?tokenId=${USDT}`)).tooNew.length as number
  // A thief with her session could create any number of them.
  const [one, other] = [1, 2].map(() => privateKeyToAccount(generatePrivateKey()))
  if (!one || !other) throw new Error()
  // These two skip the update of `proven` that `person` makes for the first wallet.
  for (const { address } of [one, other]) {
    await server.addWallet(quinn.token, [{ family: 'EVM', address }])
  }

  await payIntoBalance('30')
  expect(await waiting()).toBe(0)
  // Exactly 30 USDT still goes to a new wallet, while 30.01 is refused below.
  expect(await start(one.address)).toMatchObject({ claim: { status: 'signed' } })
  // Closes the claim without a payout. A claim that is still open would be returned again instead
  // of a new one.
  server.service.db.exec(`update packet_claims set status = 'confirmed' where status = 'signed'`)
  await payIntoBalance('30.01')
  // The address that received the first claim counts as new, too.
  expect(await waiting()).toBe(2)
  expect(await start(other.address)).toMatchObject({ errKey: 'rp.err.newWallet' })
  // The proven address from `person` isn't subject to the limit, so the same balance can go there.
  expect(await start(quinn.address)).toMatchObject({ claim: { status: 'signed' } })
}, 60_000)

test("requirements such as following the sender are fulfilled only with the user's consent", async () => {
  const [gina, hugo] = await Promise.all([person('gina'), person('hugo')])
  const sceneId = await groupOf(gina)
  // The order matters below: joining is asked for first, then following.
  const requirements = [
    { type: 'join_group', convId: sceneId },
    { type: 'follow', userId: gina.userId },
  ]
  const { packet, pay } = await gina.call('POST', '/packets', { ...draft, sceneId, requirements })
  // Without a report, the service finds the payment by itself.
  await gina.pay(pay, '10')
  // Moves only the date 90 seconds ahead, so the service looks for the payment now. Timers stay
  // real, since `waitFor` and the service need them to run.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 90_000 })
  await waitFor(async () => {
    expect(await gina.call('GET', `/packets/${packet.id}`)).toMatchObject({
      packet: { status: 'active' },
    })
  })
  vi.useRealTimers()

  // Iterating over the IDs reveals nothing. The link shows the packet to new users, too.
  const notForHim = { errKey: 'rp.err.notInScope' }
  expect(await hugo.call('GET', `/packets/${packet.id}`)).toMatchObject(notForHim)
  // Sent without a token, so the answer can't contain a share of the reader.
  const link = await server.call('GET', `/api/rp/v1/rp/by-code/${packet.code}`)
  expect(link.body).toMatchObject({ packet: { id: packet.id, mine: null, isMine: false } })

  const grab = (autoComplete: boolean) =>
    hugo.call('POST', `/packets/${packet.id}/grab`, { autoComplete })
  // Consent alone doesn't help as long as he knows just the ID. Opening the link in the next
  // request changes the refusal to `needJoin`.
  expect(await grab(true)).toMatchObject(notForHim)
  const opened = await hugo.call('GET', `/by-code/${packet.code}`)
  expect(opened).toMatchObject({ canGrab: false, reason: { errKey: 'rp.err.needJoin' } })
  // The claims of the group stay hidden from him.
  expect(await hugo.call('GET', `/packets/${packet.id}`)).toMatchObject(notForHim)
  expect(await grab(false)).toMatchObject({ errKey: 'rp.err.needJoin', needApproval: false })
  // Without consent, the refused tap must not have made him a member.
  expect(server.service.chat.role(sceneId, hugo.userId)).toBeNull()
  // The first tap with consent joins the group and stops at the next requirement. The second one
  // follows the sender and gets the share.
  expect(await grab(true)).toMatchObject({ errKey: 'rp.err.needFollow' })
  expect(await grab(true)).toMatchObject({ symbol: 'USDT' })
  expect(server.service.people.follows(hugo.userId, gina.userId)).toBe(true)

  // Two taps while the user is joining the group give one share.
  const ida = server.signIn('ida@example.com')
  // Following is done in advance, so joining is the only thing left and a single tap can succeed.
  server.service.people.follow(ida.userId, gina.userId)
  const tap = async (path: string, body?: object) =>
    (await server.call(body ? 'POST' : 'GET', `/api/rp/v1/rp${path}`, { ...ida, body })).body
  await tap(`/by-code/${packet.code}`)
  const { join } = server.service.chat
  const letIn = vi.spyOn(server.service.chat, 'join')
  // Delays the original `join` by 50 ms, so that both taps pass the first check in `grab` before
  // either takes a share. The transaction in `takeShare` then has to refuse one.
  letIn.mockImplementation(async (...who) => {
    await wait(50)
    return join(...who)
  })
  const path = `/packets/${packet.id}/grab`
  const taps = await Promise.all([1, 2].map(() => tap(path, { autoComplete: true })))
  letIn.mockRestore()
  // Either tap may win. Sorting makes the order fixed, as capitals come before small letters.
  expect(taps.map(({ symbol, errKey }) => symbol ?? errKey).sort()).toEqual([
    'USDT',
    'rp.err.already',
  ])
}, 60_000)

test.each([0, 0.5, 0.999999])('random shares add up, none too small (%d)', (randomValue) => {
  // Not a multiple of the step, so the remaining 3 units have to end up in a share as well.
  const total = 1_000_003n
  // Fixed in place of chance, to reach the lowest, a middle and the highest result: for a limit of
  // 10 these are 0, 5 and 9.
  const random = (limit: number) => Math.floor(randomValue * limit)
  const shares = splitPacket({ total, count: 7, least: 10_000n, step: 10_000n }, random)
  expect(shares).toHaveLength(7)
  expect(shares.reduce((sum, share) => sum + share)).toBe(total)
  expect(shares.every((share) => share >= 10_000n)).toBe(true)
})

test('only users in the live room can claim its packet', async () => {
  const [ivy, jack] = await Promise.all([person('ivy'), person('jack')])
  const { db, rooms } = server.service
  const live = (token: string, path: string, body?: object) =>
    server.call('POST', `/api/live/v1/live${path}`, { token, body })
  const plan = { title: 'Tonight', micMode: 'approval', joinMode: 'public', autoPost: false }
  const { id: sceneId, code } = (await live(ivy.token, '/rooms', plan)).body.room
  // The test itself decides who is present, and starts with the sender alone.
  const present = vi.spyOn(rooms, 'members').mockReturnValue([ivy.userId])

  const { packet, pay } = await ivy.call('POST', '/packets', { ...draft, scene: 'live', sceneId })
  const txHash = await ivy.pay(pay, '10')
  await ivy.call('POST', `/packets/${packet.id}/fund`, { txHash })
  const { content } = db
    .prepare(`select content from live_lines where roomId = ? and kind = 'redpacket'`)
    .get(sceneId) as { content: string }
  // Cards in live rooms are JSON text in a chat line and carry `rp`, which cards in chats don't
  // have.
  expect(JSON.parse(content)).toMatchObject({ rp: 1, packetId: packet.id, count: 3 })

  const grab = () => jack.call('POST', `/packets/${packet.id}/grab`, {})
  const states = async () =>
    (await jack.call('POST', '/packets/states', { ids: [packet.id] })).states.length
  // The claim names the reason, while the list of states just leaves the packet out.
  expect([await grab(), await states()]).toMatchObject([{ errKey: 'rp.err.notInRoom' }, 0])
  // Only the presence changes, so it alone must make the difference.
  present.mockReturnValue([ivy.userId, jack.userId])
  expect([await grab(), await states()]).toMatchObject([{ symbol: 'USDT' }, 1])

  // The greeting of the packet would appear in the room's chat.
  await live(jack.token, `/rooms/${code}/join`, {})
  const sendGreeting = () => jack.call('POST', '/packets', { ...draft, scene: 'live', sceneId })
  // Ordered while he may still write, but paid after he is muted.
  const before = await sendGreeting()
  await live(ivy.token, `/rooms/${code}/chatmute/${jack.userId}`, { mute: true })
  expect(await sendGreeting()).toMatchObject({ errKey: 'rp.err.muted' })
  const lateReport = { txHash: await jack.pay(before.pay, '10') }
  // `show` checks again whether the sender may post. It fails now, so the packet ends at once and
  // the full amount is refunded.
  expect(await jack.call('POST', `/packets/${before.packet.id}/fund`, lateReport)).toMatchObject({
    packet: { status: 'ended', refundedAmount: before.pay.amount },
  })

  // After the end of the room, nobody can claim.
  await live(ivy.token, `/rooms/${code}/end`, {})
  // Jack has his share and his refund of 10, Ivy gets back the rest of her 10. The sum is 20
  // whatever the random share was.
  await waitFor(async () => {
    expect((await available(ivy)) + (await available(jack))).toBe(parseUnits('20', 18))
  })
}, 60_000)

test('a packet in a chat ends when its message is deleted, and the money returns', async () => {
  const [kim, lee] = await Promise.all([person('kim'), person('lee')])
  const { chat, db } = server.service
  const sceneId = chat.directChat(kim.userId, lee.userId)
  const im = (path: string, { token }: Person, body: object) =>
    server.call('POST', `/api/im/v1/im${path}`, { token, body })
  await im(`/conversations/${sceneId}/retention`, kim, { burn: true, burnScope: 'all' })
  // In equal mode the service multiplies `shareAmount` by the count, here 10 × 1, and ignores the
  // `totalAmount` that comes with `draft`.
  const { packet, pay } = await kim.call('POST', '/packets', {
    ...draft,
    scene: 'dm',
    sceneId,
    mode: 'equal',
    shareAmount: draft.totalAmount,
    count: 1,
  })
  const txHash = await kim.pay(pay, '10')
  await kim.call('POST', `/packets/${packet.id}/fund`, { txHash })

  // Reading a chat with disappearing messages doesn't remove the packet before the next day.
  await im('/burn', lee, { convId: sceneId, upToSeq: 99 })
  const card = db.prepare(`select id from messages where type = 'redpacket' and convId = ?`)
  // Destructuring throws if there is no row, so this also proves that reading left the card in
  // place.
  const { id: messageId } = card.get(sceneId) as { id: number }
  // Reports that hide the card don't return the money either.
  db.prepare('update messages set moderated = 1 where id = ?').run(messageId)
  // Gives the background work time to return the money by mistake, because an immediate check
  // would prove nothing.
  await wait(1500)
  expect(await available(kim)).toBe(0n)
  db.prepare('update messages set moderated = 0 where id = ?').run(messageId)

  // Recalling the message closes the packet for claims, and `age` then ends it and refunds all 10
  // USDT, since nobody had claimed.
  await im('/recall', kim, { convId: sceneId, messageId })
  await waitFor(async () => expect(await available(kim)).toBe(parseUnits('10', 18)))
}, 60_000)
