/*
 * Tests the payouts of the service against a running instance with its local chains. The first
 * test triggers payments from five features at once, hides their confirmation from the service,
 * restarts it and checks that balances and transactions stay the same. The second makes two
 * identical Solana payments together. The helpers each cause one payment to the same wallet, and
 * they share the variable server, which the first test replaces.
 */
import { getAddress, type Hex, parseUnits } from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { callEvm } from '../../workers/chains/evm'
import { keySigner } from '../../workers/privatekey/keySigner'
import { potAddress } from '../redpacket/campaign/pots'
import { seasonsAt } from '../redpacket/rewards/seasons'
import { startService, type TestService } from '../testClient'
import { vaultAddress } from '../trade/exchange/vault'
import { TREASURY } from './purse'

let server: TestService
beforeAll(async () => {
  server = await startService()
})
// Reads the variable at the end, so it stops the restarted service and not the one from beforeAll.
afterAll(() => server.end())

/**
 * A new key for each run gives an address without earlier payments.
 */
const privateKey = generatePrivateKey()
const account = privateKeyToAccount(privateKey)
const { address } = account
const polling = { timeout: 30_000, interval: 200 }

/**
 * Returns 0 for a coin that isn't among the holdings, so a balance can be compared before the
 * first payment arrives.
 */
const held = async (chain: string, symbol: string) => {
  const wallet = { addresses: { EVM: address }, addressList: [] }
  const holdings = await server.service.chains.holdings(wallet)
  return Number(holdings.find((one) => one.chain === chain && one.symbol === symbol)?.amount ?? 0)
}

/**
 * The campaign has a single slot, so one claim receives the whole 7 USDT. The pot is funded
 * directly and the payer is written into the database, which takes the place of a transfer by the
 * creator.
 */
async function campaignShare(token: string) {
  const { db, chains } = server.service
  const creator = server.signIn('host@example.com')
  await server.addWallet(creator.token, [{ family: 'EVM', address: vaultAddress }])
  const campaign = { totalAmount: 7, slots: 1, mode: 'equal', ttlHours: 1 }
  const { body } = await server.call('POST', '/hongbao', { token: creator.token, body: campaign })
  const pot = { chain: 'BSC', address: potAddress(body.code), token: 'USDT', amount: '7' }
  await chains.fund(pot)
  db.prepare(`update campaigns set payer = 'x' where code = ?`).run(body.code)
  await server.call('POST', `/hongbao/${body.code}/claim`, { token })
}

/** Swaps from Optimism to Polygon. */
async function swapAcross() {
  const native = '0xEeeeeEeeeEeEeeEeEeEeeEEEeeeeEeeeeeeeEEeE'
  const pair = { fromChain: 'OPTIMISM', fromToken: native, toChain: 'POLYGON', toToken: native }
  // 0.01 coins with 18 decimals are 10^16 units. They travel as a string, because JSON can't hold
  // a bigint.
  const amountIn = String(parseUnits('0.01', 18))
  const quote = await server.call('POST', '/api/swap/quote', { body: { ...pair, amountIn } })
  const [route] = quote.body.routes
  const order = { route_id: route.route_id, sender: address, recipient: address }
  const { built } = (await server.call('POST', '/api/swap/build', { body: order })).body
  const job = {
    userId: 1,
    signer: keySigner([{ family: 'EVM', address, privateKey: privateKey.slice(2) }]),
    node: `${server.service.origin}/chain/evm/OPTIMISM`,
    shownFee: 100,
    ensureInTime() {},
  }
  // This is the user's half of the swap, sent on Optimism. The MATIC that the test counts on
  // Polygon is the half the service pays.
  const { to, data, value } = built
  await callEvm(job, 'OPTIMISM', { to, data, value: BigInt(value), gas: 300_000n })
}

async function exchangeWithdrawal() {
  const { db } = server.service
  const call = async (method: string, path: string, body?: object, token?: string) =>
    (
      await server.call(method, `/api/../exchange/v1${path}`, {
        body,
        headers: token ? { authorization: token } : {},
      })
    ).body
  const { message } = await call('POST', '/auth/nonce', { address })
  const signature = await account.signMessage({ message })
  const { token } = await call('POST', '/auth/verify', { address, signature })
  // Gives the account 50 USDC to withdraw from: the amounts have six decimals, as the 9,000,000 in
  // the signed message for a withdrawal of 9 shows.
  db.prepare(
    `insert or replace into exchange_accounts (address, balance) values (?, 50000000)`,
  ).run(address.toLowerCase())
  db.prepare(`insert into exchange_deposits values ('x', ?, 50000000)`).run(address.toLowerCase())
  const deadline = Math.floor(Date.now() / 1000) + 600
  const userSig = await account.signTypedData({
    domain: {
      name: 'OstrivaneVault',
      version: '1',
      chainId: 42161,
      verifyingContract: getAddress(vaultAddress),
    },
    types: {
      Withdraw: [
        { name: 'user', type: 'address' },
        { name: 'amount', type: 'uint256' },
        { name: 'nonce', type: 'uint256' },
        { name: 'deadline', type: 'uint256' },
      ],
    },
    primaryType: 'Withdraw',
    message: { user: address, amount: 9_000_000n, nonce: 5n, deadline: BigInt(deadline) },
  })
  // Amount, nonce and deadline repeat the values in the signed message, only in the units and
  // types of the request. Change them in both places.
  const withdrawal = { amount: 9, nonce: '5', deadline, userSig }
  expect(await call('POST', '/withdraw-submit', withdrawal, token)).toMatchObject({ ok: true })
}

/**
 * Enters the user in a season that has already ended and then requests the list of seasons. The
 * reward is 1000 USDC, the larger part of the 1000.01 expected below.
 */
async function seasonReward(token: string, userId: number) {
  const ended = seasonsAt(new Date()).find(({ phase }) => phase === 'ended')
  server.service.db
    .prepare('insert or ignore into airdrop_participants (season, user_id) values (?, ?)')
    .run(ended?.code ?? '', userId)
  await server.call('GET', '/airdrop/seasons', { token })
}

/**
 * Two shares of a gift of 0.02 are 0.01 each. After the first claim one share is left, so the
 * refusal of the second account can't come from an empty gift.
 */
async function roomGift(token: string) {
  const host = server.signIn('host@example.com').token
  const live = async (path: string, user: string, body: object = {}) =>
    (await server.call('POST', `/api/live/v1/live${path}`, { token: user, body })).body
  const plan = { title: 'Tonight', micMode: 'approval', joinMode: 'public' }
  const { room } = await live('/rooms', host, plan)
  await live(`/rooms/${room.code}/join`, token)
  const gift = { code: room.code, amount: '0.02', count: 2 }
  const { packetId } = (await server.call('POST', '/dev/live-gift', { body: gift })).body
  expect(await live(`/redpackets/${packetId}/claim`, token)).toMatchObject({
    ok: true,
    amount: 0.01,
  })
  // A wallet gets one share, even if several accounts have it.
  const again = server.signIn('ann+2@example.com').token
  await server.addWallet(again, [{ family: 'EVM', address }])
  server.proveWallets()
  await live(`/rooms/${room.code}/join`, again)
  expect(await live(`/redpackets/${packetId}/claim`, again)).toEqual({ ok: false })
}

test('a crash between a payment and its record never pays twice', async () => {
  const { token, userId } = server.signIn('ann@example.com')
  const wallet = await server.addWallet(token, [{ family: 'EVM', address }])
  server.proveWallets()
  // The 200 USDT must arrive before the first snapshot of the balances, or they would count as
  // part of the campaign's payment.
  await vi.waitFor(async () => expect(await held('BSC', 'USDT')).toBe(200), polling)

  // Each coin tells where the payment should arrive. The last two share USDC on Base, so both
  // entries measure the sum of the two.
  const payments = [
    { ask: campaignShare, coin: ['BSC', 'USDT'] },
    { ask: swapAcross, coin: ['POLYGON', 'MATIC'] },
    { ask: exchangeWithdrawal, coin: ['ARBITRUM', 'USDC'] },
    { ask: seasonReward, coin: ['BASE', 'USDC'] },
    { ask: roomGift, coin: ['BASE', 'USDC'] },
  ] as const
  const amounts = () =>
    Promise.all(payments.map(({ coin: [chain, symbol] }) => held(chain, symbol)))
  const before = await amounts()
  // The payment is confirmed, but the service doesn't learn about it and sends the same transaction again.
  const requestedHashes = new Set<string>()
  // The first question about a hash gets pending, and later ones get unknown. For unknown, the
  // service sends the stored transaction again. It can't mark a payout as paid, because that needs
  // the answer confirmed. The method status isn't replaced, so the test can still see the real
  // state.
  vi.spyOn(server.service.chains, 'outcome').mockImplementation((_, hash) => {
    if (requestedHashes.has(hash)) return 'unknown'
    requestedHashes.add(hash)
    return 'pending'
  })
  vi.spyOn(console, 'error').mockImplementation(() => undefined) // "already imported"
  await Promise.all(payments.map(({ ask }) => ask(token, userId)))
  const open = () =>
    server.service.db.prepare(`select * from payouts where status = 'open'`).all() as {
      chain: string
      hash: Hex
    }[]
  // Waits for the state that a crash would leave behind: the chains have confirmed all five
  // transactions, but their rows are still open.
  await vi.waitFor(async () => {
    expect(open()).toHaveLength(5)
    for (const { chain, hash } of open()) {
      expect((await server.service.chains.status(chain, hash)).status).toBe('confirmed')
    }
  }, polling)
  const paid = await amounts()
  const sent = () => server.service.db.prepare('select reason, hash from payouts').all()
  const transactions = sent()
  // Rounding removes the floating-point noise of the subtraction, so that a gain such as 1000.01
  // can be compared exactly.
  const gained = paid.map((amount, index) => Number((amount - (before[index] ?? 0)).toFixed(2)))
  expect(gained).toEqual([7, expect.any(Number), 9, 1000.01, 1000.01])
  // The proceeds of the swap aren't a fixed amount, so only a lower limit is checked.
  expect(gained[1]).toBeGreaterThan(1)

  const history = (await server.call('GET', `/tx?walletId=${wallet.id}`, { token })).body.list
  const payers = new Set(history.map((row: { peer_name?: string }) => row.peer_name))
  expect(payers).toEqual(new Set(['红包', '兑换', '合约账户', '空投', undefined]))

  // From here on outcome gives real answers again, so the restarted service can find the
  // transactions confirmed and close their rows.
  vi.restoreAllMocks()
  // The helpers open, sent and held read this variable when they are called, so they now ask the
  // new instance.
  server = await server.restart()
  await vi.waitFor(() => expect(open()).toEqual([]), polling)
  expect(sent()).toEqual(transactions) // a second payment would be another transaction
  expect(await amounts()).toEqual(paid)
}, 120_000)

test('equal payments at the same time are all confirmed', async () => {
  const { db, chains, payouts } = server.service
  const to = '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTuXwCFLtV'
  const payment = { purse: TREASURY, chain: 'SOL', to, token: '', units: 10n ** 9n }
  // Both rows appear at once and differ only in the reason, which must be unique, or the second
  // insert would be ignored. Signed against the same recent block, they would be one and the same
  // transaction, so the second has to wait for another block.
  db.transaction(() => {
    for (const reason of ['swap one', 'swap two']) payouts.pay({ ...payment, reason })
  })()
  const arrived = async () => {
    const [coins] = await chains.holdings({ addresses: { SOL: to }, addressList: [] })
    return coins?.amount
  }
  // Each payment is 10^9 units, or 1 SOL. A balance of 2 therefore needs both, while a lost
  // duplicate would leave it at 1.
  await expect.poll(arrived, polling).toBe('2')
})
