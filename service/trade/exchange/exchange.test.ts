/*
 * Drives the app's own exchange client against a running local service, from login and deposit
 * through orders to withdrawal. The mocks replace the key page, session token, random source and
 * secure storage, while requests and the stream go over the network to the service. `beforeAll`
 * starts it and then fills the shared `user` object that the mocks read. All tests use the same
 * service and database, and the steps of the long last test build on the balances that earlier
 * steps left.
 */
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { callEvm } from '../../../workers/chains/evm'
import { signEvmMessage, signEvmTypedData } from '../../../workers/chains/evmMessages'
import { keysOfPhrase } from '../../../workers/privatekey/derive'
import { keySigner } from '../../../workers/privatekey/keySigner'
import { payTwice } from '../../chains/payTwice'
import { startService, type TestService } from '../../testClient'
import { evmWriter } from '../../wallet/evmContract'
import { usdc, vaultAddress } from './vault'

/** The user's session and key page. */
const user = vi.hoisted(() => ({
  token: '',
  // Does nothing until `beforeAll` puts the signing function here. The object is hoisted because
  // the mock factories, which are moved above the imports, refer to it.
  run: async (_command: string, _args: Record<string, string>): Promise<unknown> => null,
}))
vi.mock('../../../src/account/keys/bridge', async (original) => ({
  ...(await original<object>()),
  // `user.run` is read when `signMpc` is called, not when the module is mocked, so the function
  // assigned later is the one used. The rest of the module stays real.
  signMpc: () => ({ call: user.run }),
}))
vi.mock('../../../src/api/sessionToken', () => ({ getToken: async () => user.token }))
vi.mock('expo-crypto', () => ({
  getRandomValues: (bytes: Uint8Array<ArrayBuffer>) => crypto.getRandomValues(bytes),
  randomUUID: () => crypto.randomUUID(),
}))
vi.mock('../../../src/platform/secureStore', () => {
  const items = new Map<string, string>()
  return {
    secureStore: {
      // A missing name gives null instead of the map's undefined.
      get: async (name: string) => items.get(name) ?? null,
      set: async (name: string, value: string) => void items.set(name, value),
      remove: async (name: string) => void items.delete(name),
    },
  }
})

/**
 * A widely known test phrase, so the address is the same in every run.
 */
const signer = keySigner(keysOfPhrase(`${'test '.repeat(11)}junk`))
const address = signer.addresses.EVM ?? ''
const ctx = { address, user: { id: 1 }, wallet: { id: 1, addresses: signer.addresses } }

/**
 * Kept from before the test spies on `fetch`, so that the replacement can send real requests
 * without calling itself.
 */
const realFetch = globalThis.fetch
/** Enough for a busy machine. */
const SOON = { timeout: 20_000 }

let online: TestService
beforeAll(async () => {
  online = await startService()
  user.token = online.signIn('ann@mail.example').token
  // Has to be set before the app's modules are loaded. That is why the last test gets them with
  // `import()` in its body and not at the top.
  vi.stubEnv('EXPO_PUBLIC_WEB_HOST', online.service.origin)
  vi.resetModules() // modules that the service has loaded contain another address
  vi.stubGlobal('WebSocket', WebSocket)
  const job = {
    userId: 1,
    signer,
    node: `${online.service.origin}/chain/evm/ARBITRUM`,
    shownFee: 100,
    // The job has no time limit here.
    ensureInTime() {},
  }
  // Plays the key page. The two signing commands return a signature; anything else is sent as a
  // transaction that carries no native coin, only call data, and returns its hash.
  user.run = async (command, { message = '', typedData = '', to = '', data }) => {
    if (command === 'personalSign') return { signature: await signEvmMessage(signer, message) }
    if (command === 'signTypedData') return { signature: await signEvmTypedData(signer, typedData) }
    return { txHash: await callEvm(job, 'ARBITRUM', { to, data: data as '0x', value: 0n }) }
  }
})
afterAll(() => online.end())

/**
 * Returns the amount as decimal text, or undefined if no USDC is listed for the wallet.
 */
async function walletUsdc() {
  const held = await online.service.chains.holdings({
    addresses: signer.addresses,
    addressList: [],
  })
  return held.find(({ chain, symbol }) => chain === 'ARBITRUM' && symbol === 'USDC')?.amount
}

test("requests by others don't invalidate the message that a user is signing", async () => {
  const ask = async (path: string, body: object) =>
    (await online.call('POST', `/exchange/v1/auth/${path}`, { body })).body
  const { message } = await ask('nonce', { address })
  // None of these further nonces for the same address may replace the message above.
  for (let count = 0; count < 10; count++) await ask('nonce', { address })
  const signature = await signEvmMessage(signer, message)
  expect(await ask('verify', { address, signature })).toHaveProperty('token')
  // The first login has used up the message, so the same signature doesn't work again.
  expect(await ask('verify', { address, signature })).not.toHaveProperty('token')
})

test('all deposits of one transaction are credited', async () => {
  const { chains, exchange } = online.service
  const account = privateKeyToAccount(generatePrivateKey())
  const funded = { chain: 'ARBITRUM', address: account.address }
  // The native coin pays the network fees of the transfers.
  await chains.fund({ ...funded, amount: '0.1' })
  await chains.fund({ ...funded, token: 'USDC', amount: '20' })
  const client = evmWriter(online.service, 'ARBITRUM', account)
  // USDC has six decimals, so each of the two payments is 7 and the expected total is 14.
  // Crediting only one per transaction hash would give 7.
  await payTwice(client, { token: usdc, to: vaultAddress, units: 7_000_000n })
  await expect.poll(() => exchange.heldUsd(account.address), SOON).toBe(14)
})

test('a deposit can be traded and withdrawn without losing a cent', async () => {
  const { osdexLogin } = await import('../../../src/trade/exchange/login')
  const { osdexDeposit, osdexWithdraw } = await import('../../../src/trade/exchange/funding')
  const client = await import('../../../src/trade/exchange/account')
  const { osdexOrder } = await import('../../../src/trade/exchange/orders')
  const { placeOrder } = await import('../../../src/trade/perp/order')
  const promotions = await import('../../../src/trade/exchange/promotions')
  const { openOsdexWs } = await import('../../../src/trade/exchange/stream')
  const { req } = await import('../../../src/trade/exchange/request')
  const { fund } = online.service.chains
  await fund({ chain: 'ARBITRUM', address, amount: '0.1' })
  await fund({ chain: 'ARBITRUM', address, token: 'USDC', amount: '500' })

  const token = await osdexLogin(ctx)
  expect(await client.osdexAccountMe()).toMatchObject({ equity: 0, available: 0 })
  await osdexDeposit(ctx, '300.25', { t: (text) => text })
  await expect.poll(async () => (await client.osdexAccountMe()).withdrawable, SOON).toBe(300.25)
  // A new phone without a login also learns about the money.
  await online.addWallet(user.token, [{ family: 'EVM', address }])
  // The wallet was added with an empty list of proofs, and exchange money is counted only for
  // proven wallets.
  online.service.db.exec('update wallet_addresses set proven = 1')
  const { list } = (await online.call('GET', '/wallet/list', { token: user.token })).body
  expect(list).toMatchObject([{ perpsUsd: 300.25 }])
  const bonus = await promotions.osdexClaimableBonus()
  expect(await promotions.osdexClaimBonus(bonus?.key ?? '')).toEqual({ granted: true, amount: 20 })
  expect(await promotions.osdexClaimableBonus()).toBeNull()

  const streamedFills: string[] = []
  const stream = openOsdexWs(token, {
    onFill: ({ side, qty }) => streamedFills.push(`${side} ${qty}`),
  })
  // Orders placed before the stream is connected could produce fills that it never receives.
  await expect.poll(() => stream.connected(), SOON).toBe(true)
  const previewRequest = { symbol: 'BTC', leverage: 20, side: 'buy' } as const
  const { maxQty } = await client.osdexOrderPreview(previewRequest)
  const order = { ...previewRequest, type: 'market', reduceOnly: false } as const
  // The preview holds back half a percent, so 2% more is still about 1.5% above what the account
  // can pay for: 1.02 × 0.995 = 1.0149.
  const tooMuch = osdexOrder({ ...order, qty: (maxQty ?? 0) * 1.02 })
  await expect(tooMuch).rejects.toMatchObject({ status: 400, message: /保证金不足/ })
  await Promise.all([client.osdexOrdersMe(), client.osdexFillsMe()]) // like the screen
  // The responses to all orders are lost, and the browser repeats each request.
  const answering = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const answer = await realFetch(url, init)
    if (!String(url).endsWith('/order')) return answer
    // Each order thus reaches the service twice with the same headers and body. Without the
    // idempotency key the position would be twice as large as expected below.
    await realFetch(url, init)
    return new Response('', { status: 502 })
  })
  // Half of the maximum, cut to six decimals so that two halves never exceed it: 0.123457 gives
  // 0.061728, and twice that is 0.123456.
  const halfQty = Math.floor((maxQty ?? 0) * 5e5) / 1e6
  const guarded = { ...order, qty: halfQty * 2, minutes: 0, slices: 0, price: 0, takeProfit: 0 }
  expect(await placeOrder({ ...guarded, side: 'long', stopLoss: 1000 })).toBe(true)
  const [position] = await client.osdexPositionsMe()
  expect(position).toMatchObject({ symbol: 'BTC', side: 'long', qty: halfQty * 2, leverage: 20 })
  // A `takeProfit` of 0 creates no trigger, so the stop loss is the only one.
  expect(await client.osdexTriggersMe()).toMatchObject([{ kind: 'sl', triggerPx: 1000 }])
  const sale = { ...order, side: 'sell', qty: halfQty, reduceOnly: true } as const
  await osdexOrder(sale)
  await osdexOrder(sale) // a new order with the same content
  // If the second sale were taken for a repetition of the first, half of the position would still
  // be open.
  expect(await client.osdexPositionsMe()).toEqual([])
  answering.mockRestore()
  // Exactly three fills, in this order: a repeated request must not produce a fill of its own.
  await expect
    .poll(() => streamedFills, SOON)
    .toEqual([`buy ${halfQty * 2}`, `sell ${halfQty}`, `sell ${halfQty}`])
  stream.close()

  const fills = await client.osdexFillsMe()
  // What trading changed: the realised profit or loss of each fill minus its fee.
  const result = fills.reduce((sum, { realizedPnl = 0, fee = 0 }) => sum + realizedPnl - fee, 0)
  const { equity, withdrawable } = await client.osdexAccountMe()
  // The claimed bonus of 20 counts towards equity, 300.25 + 20 = 320.25, but can't be withdrawn.
  expect(equity).toBeCloseTo(320.25 + result, 6)
  expect(withdrawable).toBeCloseTo(300.25 + result, 6)

  await expect(osdexWithdraw(ctx, String(withdrawable))).rejects.toThrow('可提现') // too little for the fee
  const submitted = vi.spyOn(globalThis, 'fetch')
  await osdexWithdraw(ctx, '100.5')
  // Picks the signed request out of the recorded calls, so that it can be sent again unchanged or
  // with single fields altered.
  const [, sent] = submitted.mock.calls.find(([url]) => String(url).endsWith('-submit')) ?? []
  const body = JSON.parse(String(sent?.body))
  const submit = (changed: object) =>
    req('POST', '/withdraw-submit', { auth: true, body: { ...body, ...changed } })
  await submit({}) // a repeated request is charged only once
  // The signature covers the amount, so another amount no longer matches it.
  await expect(submit({ amount: 101 })).rejects.toThrow('签名')
  await expect(submit({ nonce: `0${body.nonce}` })).rejects.toThrow('invalid')
  // The deposit left 500 - 300.25 = 199.75 in the wallet, and 100.5 more makes 300.25. The full
  // amount arrives, because the fee of 1 is taken from the exchange balance.
  await expect.poll(walletUsdc, SOON).toBe('300.25')
  expect((await client.osdexAccountMe()).equity).toBeCloseTo(equity - 101.5, 6)

  // Anybody can submit the signed request to the contract. An expired withdrawal that was paid isn't refunded.
  const { db } = online.service
  // Makes the books look as if the payout had failed and its deadline had passed, although the
  // money has arrived. The service has to notice the payment and set the status to paid.
  db.exec(`update payouts set status = 'failed' where reason like 'exchange %';
    update exchange_withdrawals set status = 'pending', deadline = 0`)
  const status = () => db.value<string>`select status from exchange_withdrawals`
  await expect.poll(status, SOON).toBe('paid')
  expect((await client.osdexAccountMe()).equity).toBeCloseTo(equity - 101.5, 6)
}, 90_000)
