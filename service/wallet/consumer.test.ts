/*
 * Runs the consumer API against a started service with local chains, from the phone's point of
 * view: signed transactions go to the chain endpoint, and their effects are read back over HTTP
 * and a socket. The tests share one service and its database, so each signs in under its own email
 * addresses. Where waiting would take minutes or a day, they change rows in the database instead.
 * They cover payments with their histories and notices, the inbox, prepaid gas, forged tokens,
 * recipient checks and the refusal of private hosts.
 */
import { promisify } from 'node:util'
import {
  createWalletClient,
  erc20Abi,
  getContractAddress,
  type Hex,
  http,
  parseEther,
  parseUnits,
  size,
  toHex,
} from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { mainnet } from 'viem/chains'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { balanceSlot, tokenCode, tokenStorage } from '../chains/evm/token'
import { payTwice } from '../chains/payTwice'
import { startService, type TestService } from '../testClient'
import { isPrivateAddress, publicLookup } from './rpcDetect'

const USDT = '0xdAC17F958D2ee523a2206206994597C13D831ec7'

let running: TestService
beforeAll(async () => {
  running = await startService()
})
afterAll(() => running.end())

const until = vi.waitUntil
const polling = { timeout: 20_000, interval: 50 }

/** Creates an account with an EVM wallet that has its starter balance. */
async function person(email: string) {
  const { userId, token } = running.signIn(email)
  const account = privateKeyToAccount(generatePrivateKey())
  const wallet = await running.addWallet(token, [{ family: 'EVM', address: account.address }])
  // Marks the address as proven directly in the database. Gas payments from an unproven address
  // are refused, as the gas test shows.
  running.service.db
    .prepare('update wallet_addresses set proven = 1 where wallet_id = ?')
    .run(wallet.id)
  const get = async (path: string) => (await running.call('GET', path, { token })).body
  const post = async (path: string, body: object) =>
    (await running.call('POST', path, { token, body })).body
  // The starter balance arrives after the wallet is added. Without this wait the first transaction
  // could lack the money for its fee.
  await until(async () => (await get('/wallet/balance')).balances.length > 0, polling)
  const chain = createWalletClient({
    account,
    chain: mainnet,
    transport: http(`${running.service.origin}/chain/evm/ETH`),
  })
  return { userId, token, wallet, address: account.address, get, post, chain }
}

/**
 * Opens a balance subscription with the given query. Frames are collected from the start, so a
 * test can look at the last one without having missed any. The promise opened resolves to false on
 * an error instead of rejecting, which lets a refused connection be an expected result.
 */
function openSocket(query: string) {
  const address = `${running.service.origin.replace('http', 'ws')}/api/consumer/v1/consumer/balance/subscribe`
  const socket = new WebSocket(`${address}?${query}`)
  const frames: { chain: string; symbol: string; balanceRaw: string; balanceUsd: number }[] = []
  socket.on('message', (text) => frames.push(JSON.parse(String(text))))
  const opened = new Promise<boolean>((resolve) => {
    socket.on('open', () => resolve(true))
    socket.on('error', () => resolve(false))
  })
  return { socket, frames, opened }
}

test('a transfer updates sockets, histories and inboxes of both parties', async () => {
  const [ann, bob] = [await person('ann@example.test'), await person('bob@example.test')]
  const socket = openSocket(`walletId=${bob.wallet.id}&token=${bob.token}`)
  expect(await socket.opened).toBe(true)
  expect(await openSocket(`walletId=${bob.wallet.id}&token=${ann.token}`).opened).toBe(false)
  expect(await openSocket(`walletId=${bob.wallet.id}`).opened).toBe(false)
  const held = await bob.get('/wallet/balance')
  const before = held.balances.find(
    (row: { chain: string; tokenAddress: string }) => row.chain === 'ETH' && !row.tokenAddress,
  )
  expect((await bob.get('/notifications')).unreadBy.tx).toBe(0)
  // Plain objects inherit a property of this name. Ann's notice below must still show it as the
  // contact's name.
  await ann.post('/contacts', { address: bob.address, name: 'constructor' })

  const hash = await ann.chain.sendTransaction({ to: bob.address, value: parseEther('0.0123') })
  const approval = await ann.chain.writeContract({
    address: USDT,
    abi: erc20Abi,
    functionName: 'approve',
    args: [bob.address, 2n ** 256n - 1n],
  })
  await ann.post('/tx/record', {
    chain: 'ETH',
    txHash: hash,
    category: 'out',
    fromAddress: ann.address,
    toAddress: bob.address,
    tokenSymbol: 'ETH',
    amountRaw: '0.0123',
  })

  await until(async () => (await bob.get('/notifications')).unreadBy.tx === 1, polling)
  const total = (Number(before.amount) + 0.0123).toFixed(4)
  expect(socket.frames.at(-1)).toMatchObject({ chain: 'ETH', symbol: 'ETH', balanceRaw: total })
  expect(socket.frames.at(-1)?.balanceUsd).toBeGreaterThan(before.usd)

  const notice = (await bob.get('/notifications?lang=en')).list[0]
  expect(notice).toMatchObject({
    title: 'Received 0.0123 ETH',
    data: { chain: 'ETH', txHash: hash, direction: 'in' },
  })
  expect((await ann.get('/notifications?lang=en')).list[0]).toMatchObject({
    body: 'To constructor',
    data: { txHash: hash },
  })
  await until(async () => (await ann.get(`/tx/status?chain=ETH&hash=${hash}`)).confirmations > 0)
  const rows = (await ann.get('/tx?category=out')).list
  // Arrays must match in length, so this also checks that the payment has just one row, although
  // Ann recorded it and the chain has it too.
  expect(rows.filter((row: { tx_hash: string }) => row.tx_hash === hash)).toMatchObject([
    { direction: 'out', amount_raw: '0.0123', token_symbol: 'ETH', status: 'confirmed' },
  ])
  const contracts = (await ann.get('/tx?category=contract')).list
  expect(contracts).toMatchObject([
    {
      tx_hash: approval,
      token_symbol: 'APPROVE',
      approve_token: 'USDT',
      approve_amount: 'unlimited',
    },
  ])

  // A payment that no node received is reported as failed, once its phone has stopped resending it.
  const lost = `0x${'5'.repeat(64)}`
  const sent = { chain: 'ETH', txHash: lost, fromAddress: ann.address }
  await ann.post('/tx/record', { ...sent, toAddress: bob.address })
  await ann.post('/tx/record', { ...sent, toAddress: USDT }) // from a stolen session
  await ann.post('/tx/record', { ...sent, chain: 'NOWHERE' }) // which must not break the history
  // The second report must not replace the recipient of the first.
  expect((await ann.get('/tx')).list[0]).toMatchObject({ tx_hash: lost, to_address: bob.address })
  const statusOfLost = async () => [
    (await ann.get(`/tx/status?chain=ETH&hash=${lost}`)).status,
    (await ann.get('/tx')).list.find((row: { tx_hash: string }) => row.tx_hash === lost).status,
  ]
  expect(await statusOfLost()).toEqual(['pending', 'pending'])
  // Sixteen minutes back is long enough for the payment to count as lost.
  const earlier = new Date(Date.now() - 16 * 60_000).toISOString()
  const isLost = 'update recorded_transactions set created_at = ? where tx_hash = ?'
  running.service.db.prepare(isLost).run(earlier, lost)
  expect(await statusOfLost()).toEqual(['failed', 'failed'])

  await running.call('POST', '/auth/logout', { token: bob.token })
  const closed = new Promise((resolve) => socket.socket.on('close', resolve))
  // A payment of one wei is enough to reach Bob's subscription. As his session has ended, the
  // socket must close with code 4401.
  await ann.chain.sendTransaction({ to: bob.address, value: 1n })
  expect(await closed).toBe(4401)
})

test('the inbox has pages and counts, and separates social entries', async () => {
  const { token } = running.signIn('cat@example.test')
  const notice = { box: 'tx', kind: 'tx.inflow', title: '收到 {amount} {symbol}' }
  const send = (body: object) =>
    running.call('POST', '/dev/notice', { body: { to: 'cat@example.test', ...body } })
  await send({ notice, times: 5 })
  await send({ notice: { ...notice, box: 'social', category: 'social' }, times: 2 })
  const list = async (query = '') =>
    (await running.call('GET', `/notifications?${query}`, { token })).body
  const ids = (page: { list: { id: number }[] }) => page.list.map(({ id }) => id)

  const first = await list('limit=4')
  // The counts cover the whole inbox, not just this page of four. The entry under notice exists
  // without a call of send.
  expect(first).toMatchObject({ hasMore: true, unreadBy: { tx: 5, notice: 1, social: 2 } })
  const rest = await list(`limit=4&before=${ids(first).at(-1)}`)
  expect(rest.hasMore).toBe(false)
  // Five payments and one notice. The two social entries are counted above but are missing from
  // this list.
  expect(new Set([...ids(first), ...ids(rest)]).size).toBe(6)

  await running.call('POST', `/notifications/read/${ids(first)[0]}`, { token })
  expect((await list()).unreadBy.tx).toBe(4)
  await running.call('POST', '/notifications/read/all?box=all', { token })
  expect((await list()).unreadBy).toEqual({ tx: 0, security: 0, notice: 0, social: 2 })

  // Each phone has its own read state for warnings.
  await send({ notice: { ...notice, box: 'security' } })
  await running.call('POST', '/notifications/read/all?box=all&reader=thief', { token })
  const security = async (reader: string) => {
    const page = await list(`box=security&reader=${reader}`)
    return [page.unreadBy.security, page.list[0].is_read]
  }
  expect(await security('thief')).toEqual([0, 1])
  expect(await security('owner')).toEqual([1, 0])

  await running.call('PUT', '/pref', { token, body: { pushPrefs: { social: false } } })
  // This request names only chat. The social setting from the request before must survive it, so
  // preferences are merged and not replaced.
  await running.call('PUT', '/pref', { token, body: { pushPrefs: { chat: true } } })
  expect((await running.call('GET', '/pref', { token })).body.pushPrefs).toEqual({
    social: false,
    chat: true,
  })
  await send({ notice: { ...notice, box: 'social', category: 'social' } })
  // Still the two entries from the start: with social switched off, the third one is not added.
  expect((await list('box=social')).list).toHaveLength(2)
})

test('three payments a day are free, the next ones use the gas balance', async () => {
  const dan = await person('dan@example.test')
  const quoteRequest = { chain: 'ETH', biz: 'transfer', estGasNative: '0.0002' }
  const payer = { walletId: dan.wallet.id, fromAddress: dan.address }
  // At the average price of 3,300 dollars in coins.ts, 0.004 ETH is about 13 dollars, too much for
  // a free payment. Dan has no gas balance yet, so it is refused although none of his three free
  // payments is used.
  const expensive = { ...quoteRequest, ...payer, estGasNative: '0.004' }
  expect(await dan.post('/gas/authorize', expensive)).toMatchObject({
    code: 'INSUFFICIENT_BALANCE',
  })
  const wrongChain = { ...quoteRequest, ...payer, chain: 'SOL' } // the address belongs to another family
  expect(await dan.post('/gas/authorize', wrongChain)).toMatchObject({ code: 'BAD_PAYER' })
  for (let used = 0; used < 3; used += 1) {
    // A quote uses up nothing; it is the authorization that counts as one of the three.
    expect(await dan.post('/gas/quote', quoteRequest)).toEqual({ ok: true, mode: 'free' })
    const { authorizeId } = await dan.post('/gas/authorize', { ...quoteRequest, ...payer })
    if (used) continue
    const settle = (name: string) =>
      dan.post('/gas/settle', { authorizeId: name, userTxHash: '0x1' })
    // Somebody with a stolen session can read the list, and must not be able to settle the order.
    const [order] = (await dan.get('/gas/ledger')).orders
    expect(await settle(String(order.id))).toMatchObject({ code: 'NO_ORDER' })
    expect(await settle(authorizeId)).toEqual({ ok: true })
  }
  // Moves the orders to one millisecond after today's midnight, where they must still count. This
  // ties the limit to the calendar day.
  running.service.db
    .prepare('update gas_orders set created_at = ? where user_id = ?')
    .run(new Date().setHours(0, 0, 0, 1), dan.userId)
  expect(await dan.post('/gas/authorize', { ...quoteRequest, ...payer })).toEqual({
    ok: false,
    code: 'OVER_DAILY_CAP',
  })

  const { depositAddress } = await dan.get('/gas/status')
  const halfDeposit = {
    token: USDT as Hex,
    to: depositAddress.EVM as Hex,
    units: parseUnits('15', 6),
  }
  const txHash = await payTwice(dan.chain, halfDeposit)
  const report = () => dan.post('/gas/deposit/record', { chain: 'ETH', txHash })
  await until(async () => (await report()).ok, polling)
  const thief = running.signIn('thief@example.test')
  // Dan's address can be added to another account too. Until it is proven there, it must give no
  // claim to his deposit and no free gas.
  const { id: walletId } = await running.addWallet(thief.token, [
    { family: 'EVM', address: dan.address },
  ])
  const claim = { token: thief.token, body: { chain: 'ETH', txHash } }
  expect((await running.call('POST', '/gas/deposit/record', claim)).body.ok).toBe(false)
  const unproven = { token: thief.token, body: { ...quoteRequest, ...payer, walletId } }
  expect((await running.call('POST', '/gas/authorize', unproven)).body).toEqual({
    ok: false,
    code: 'UNAVAILABLE',
  })
  // Reported again after a success: both halves are counted, 2 * 15, and the repetition adds
  // nothing.
  const { balanceUsd } = await report()
  expect(balanceUsd).toBeCloseTo(30, 1)
  const quote = await dan.post('/gas/quote', quoteRequest)
  expect(quote).toMatchObject({ ok: true, mode: 'charge' })
  const order = { ...quoteRequest, ...payer, orderId: 'asked for again after a lost answer' }
  const authorized = await dan.post('/gas/authorize', order)
  expect(authorized).toMatchObject({ ok: true, mode: 'charge' })
  expect(authorized.chargeUsd).toBeCloseTo(quote.chargeUsd, 2) // the price changes in between
  // The same order id returns the first answer, and the balance below drops by one charge, not
  // two.
  expect(await dan.post('/gas/authorize', order)).toEqual(authorized)
  expect((await dan.get('/gas/status')).balanceUsd).toBeCloseTo(balanceUsd - quote.chargeUsd, 2)

  // A low estimate gets a low credit. Free payments count per wallet, also across accounts.
  const low = await dan.post('/gas/authorize', { ...quoteRequest, ...payer, estGasNative: '0' })
  const feeCredit = running.service.db.prepare('select units from fee_credits where name = ?')
  expect(feeCredit.get(`gas ${dan.userId} ${low.authorizeId}`)).toEqual({ units: '0' })
  const again = running.signIn('dan+2@example.test')
  await running.addWallet(again.token, [{ family: 'EVM', address: dan.address }])
  const ask = async () =>
    (await running.call('POST', '/gas/quote', { ...again, body: quoteRequest })).body
  // The address is unproven in the second account, so its quote ignores Dan's payments. Once it is
  // proven, they count here too.
  expect(await ask()).toMatchObject({ mode: 'free' })
  running.service.db.exec('update wallet_addresses set proven = 1')
  expect(await ask()).toMatchObject({ code: 'OVER_DAILY_CAP' })
  running.service.db.prepare('delete from wallets where user_id = ?').run(again.userId)

  // A thief can spend only little per day, and nothing through a new wallet.
  const expensiveEstimate = String((25 / quote.chargeUsd) * Number(quoteRequest.estGasNative))
  expect(
    await dan.post('/gas/quote', { ...quoteRequest, estGasNative: expensiveEstimate }),
  ).toEqual({
    ok: false,
    code: 'OVER_DAILY_CAP',
  })
  const eli = await person('eli@example.test')
  const added = await running.addWallet(dan.token, [{ family: 'EVM', address: eli.address }])
  const through = { ...quoteRequest, walletId: added.id, fromAddress: eli.address }
  expect(await dan.post('/gas/authorize', through)).toEqual({ ok: false, code: 'UNAVAILABLE' })
  running.service.db.exec('update wallet_addresses set proven = 1')
  // Proof of the address is not enough: the wallet was added to Dan's account just now, and his
  // balance must not pay for it.
  expect(await dan.post('/gas/authorize', through)).toEqual({ ok: false, code: 'UNAVAILABLE' })

  // Order ids count per user. Eli's request with Dan's id is a new free payment, not a repetition.
  const same = { ...order, walletId: eli.wallet.id, fromAddress: eli.address }
  expect(await eli.post('/gas/authorize', same)).toMatchObject({ ok: true, mode: 'free' })

  // The unused part of the fee is refunded: half of it, then all.
  const end = (used: string) =>
    running.service.db.prepare("update fee_credits set until = 1, units = '0', used = ?").run(used)
  end(String(parseUnits(quoteRequest.estGasNative, 18) / 2n))
  const left = balanceUsd - quote.chargeUsd / 2
  expect((await dan.get('/gas/status')).balanceUsd).toBeCloseTo(left, 2)
  await dan.post('/gas/authorize', { ...order, orderId: 'never signed' })
  end('0')
  expect((await dan.get('/gas/status')).balanceUsd).toBeCloseTo(left, 2)

  const stranger = { walletId: dan.wallet.id, fromAddress: depositAddress.EVM }
  expect(await dan.post('/gas/authorize', { ...quoteRequest, ...stranger })).toMatchObject({
    code: 'BAD_PAYER',
  })

  // A deposit counts once, also after the account was deleted and created again.
  for (const [table, column] of [['wallets', 'user_id'] as const, ['users', 'id'] as const]) {
    // SQL parameters cannot stand for table or column names, so these are inserted from the fixed
    // list above. Wallets go before the user they belong to.
    running.service.db.prepare(`delete from ${table} where ${column} = ?`).run(dan.userId)
  }
  const { token } = running.signIn('dan@example.test')
  await running.addWallet(token, [{ family: 'EVM', address: dan.address }])
  running.proveWallets()
  const body = { chain: 'ETH', txHash }
  const reported = await running.call('POST', '/gas/deposit/record', { token, body })
  expect(reported.body).toMatchObject({ balanceUsd: 0 })
})

test('a fake USDT adds nothing to the gas balance', async () => {
  const { chain, address, get, post } = await person('mallory@example.test')
  // Uses the code of the local tokens, with its symbol, decimals and balance in storage.
  const storage = [
    ...tokenStorage({ symbol: 'USDT', address: '', decimals: 6 }),
    [balanceSlot(address), toHex(10n ** 12n, { size: 32 })],
  ]
  // Builds the constructor by hand. For each entry it pushes the value, pushes the slot and
  // stores: 1 + 32 + 1 + 32 + 1 = 67 bytes. Values and slots need their full 32 bytes, or the
  // instructions after them would be read as part of the number.
  const writes = storage
    .map(([slot, value]) => `7f${value?.slice(2)}7f${slot?.slice(2)}55`)
    .join('')
  const short = (value: number) => toHex(value, { size: 2 }).slice(2)
  // The token's code starts after the writes and the copy step, which has 13 bytes. Two hex digits
  // are one byte. If copy changes its length, 13 must change with it.
  const start = short(writes.length / 2 + 13)
  // Copies the code that follows into memory and returns it, which makes it the code of the new
  // contract.
  const copy = `61${short(size(tokenCode))}8061${start}6000396000f3`
  const deployed = await chain.sendTransaction({
    data: `0x${writes}${copy}${tokenCode.slice(2)}`,
  })
  const settled = async (hash: string) =>
    (await get(`/tx/status?chain=ETH&hash=${hash}`)).status === 'confirmed'
  await until(() => settled(deployed), polling)

  const { depositAddress } = await get('/gas/status')
  // The deployment was this account's first transaction, so nonce 0 gives the contract's address.
  // With 6 decimals, 10 ** 9 units look like 1,000 USDT.
  const txHash = await chain.writeContract({
    address: getContractAddress({ from: address, nonce: 0n }),
    abi: erc20Abi,
    functionName: 'transfer',
    args: [depositAddress.EVM as Hex, 10n ** 9n],
  })
  await until(() => settled(txHash), polling)
  expect(await post('/gas/deposit/record', { chain: 'ETH', txHash })).toMatchObject({ ok: false })
  const [sent] = (await get('/tx')).list
  expect(sent).toMatchObject({ tx_hash: txHash, token_symbol: 'USDT', token_verified: false })
})

test('reports recipients that would lose the money', async () => {
  const eve = await person('eve@example.test')
  const risky = '0x00000000000000000000000000000000000000AA'
  const value = { [risky]: { level: 'warn', code: 'reported', message: '该地址曾被举报' } }
  await running.call('POST', '/dev/set', { body: { key: 'riskyAddresses', value } })
  const verdict = async (to: string, tokenContract?: string) => {
    const { level, reasons } = await eve.post('/address/precheck', {
      chain: 'ETH',
      to,
      tokenContract,
    })
    return [level, reasons[0]?.code]
  }
  expect(await verdict(USDT.toLowerCase())).toEqual(['block', 'known_token'])
  // Eve's address is accepted as a recipient at the end of this test. It is blocked here because
  // it is also given as the contract of the token being sent.
  expect(await verdict(eve.address, eve.address)).toEqual(['block', 'token_contract'])
  expect(await verdict('0x000000000000000000000000000000000000dEaD')).toEqual([
    'block',
    'burn_address',
  ])
  // The list has the address with capitals and the question has none, so the comparison must
  // ignore case.
  expect(await verdict(risky.toLowerCase())).toEqual(['warn', 'reported'])
  expect(await verdict(eve.address)).toEqual([undefined, undefined])
})

test('node detection reaches local chains, but no private host', async () => {
  const { token } = running.signIn('fay@example.test')
  const detect = async (rpc: string) =>
    (await running.call('POST', '/rpc-detect', { token, body: { rpc } })).body
  const { origin } = running.service
  expect(await detect(`${origin}/chain/evm/BSC`)).toEqual({ ok: true, result: '0x38' })
  // The service's own host is accepted just for its chains: the first address has the same origin
  // but another path. The others are two loopback hosts and a file address.
  for (const rpc of [`${origin}/dev/mail`, 'http://127.0.0.1:1/', 'http://[::1]/', 'file:///etc']) {
    expect((await detect(rpc)).ok).toBe(false)
  }
})

test.each([
  ['127.0.0.1', true],
  ['10.1.2.3', true],
  ['172.31.0.1', true],
  ['172.32.0.1', false],
  ['169.254.169.254', true],
  ['::1', true],
  ['::ffff:192.168.1.1', true],
  ['fe80::1', true],
  ['1.1.1.1', false],
  ['2606:4700::1111', false],
])('%s is private: %s', (address, expected) => {
  expect(isPrivateAddress(address)).toBe(expected)
})

test('refuses a host name that resolves to this machine', async () => {
  // promisify fits because publicLookup takes a callback last, like dns.lookup. The name alone
  // does not show where it leads, so the check has to look at the resolved address.
  await expect(promisify(publicLookup)('localhost', {})).rejects.toThrow('private address')
})
