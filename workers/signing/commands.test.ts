import { Transaction } from '@mysten/sui/transactions'
import { bytesToHex } from '@noble/hashes/utils.js'
import {
  address,
  appendTransactionMessageInstructions,
  type Blockhash,
  compileTransaction,
  createNoopSigner,
  createTransactionMessage,
  getBase64EncodedWireTransaction,
  pipe,
  setTransactionMessageFeePayer,
  setTransactionMessageLifetimeUsingBlockhash,
} from '@solana/kit'
import { getTransferSolInstruction } from '@solana-program/system'
import {
  encodeFunctionData,
  erc20Abi,
  formatEther,
  type Hex,
  parseEther,
  parseGwei,
  parseTransaction,
  recoverMessageAddress,
  recoverTypedDataAddress,
  toEventSelector,
  toHex,
} from 'viem'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { evmChains } from '../../service/chains/catalogue'
import { USDC_SOLANA, USDT_TRON } from '../../src/chains/stablecoins'
import { evmChainId } from '../chains/nativeCoin'
import { getJson, postJson, postText, rpc } from '../chains/node'
import { encodeMessage } from '../chains/protobuf'
import { MAY_DO_MORE, UNKNOWN_RESULT } from '../chains/simulationResult'
import { type Terms, termsOf } from '../chains/terms'
import { tronAddress, tronRawData } from '../chains/tron'
import { keyPageFailure } from '../failures'
import { startRun } from '../host'
import { device, friend, own, signer, testWallet, wallet } from './testWallet'

let on: Awaited<ReturnType<typeof testWallet>>
beforeAll(async () => {
  on = await testWallet()
  await on.chains.fund({ chain: 'ETH', address: own.EVM, amount: '1' })
})
afterAll(() => on.chains.end())
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const USDC = { tokenAddress: evmChains.ETH?.tokens[1]?.address }
const held = (address: string, symbol = 'ETH') => on.chains.amount(address, 'ETH', symbol)

test('an EVM payment arrives to the last wei', async () => {
  await on.payAndSettle('ETH', 'ETH', friend.EVM, '0.123456789012345678')
  expect(await held(friend.EVM)).toBe('0.123456789012345678')
})

test("a signature for a custom network isn't valid on a known one", async () => {
  expect(await evmChainId('CUSTOM_SONIC_146')).toBe(146)
  await expect(evmChainId('CUSTOM_SONIC_1')).rejects.toThrow()
})

test('an EVM token is paid with its own decimals', async () => {
  await on.chains.fund({ chain: 'ETH', address: own.EVM, token: 'USDC', amount: '3' })
  await on.payAndSettle('ETH', 'USDC', friend.EVM.toLowerCase(), '2.5000019', USDC)
  expect(await held(friend.EVM, 'USDC')).toBe('2.500001')
})

test('wrong addresses and insufficient balances are refused', async () => {
  const before = await held(own.EVM)
  const wrongLetter = friend.EVM.replace('E', 'e')
  // Without its contract, a token payment would be sent as native coins.
  await expect(on.pay('ETH', 'USDC', friend.EVM, '0.1')).rejects.toThrow()
  await expect(on.pay('ETH', 'ETH', wrongLetter, '0.1')).rejects.toThrow('收款地址有误')
  await expect(on.pay('ETH', 'ETH', friend.EVM, '5')).rejects.toThrow('余额不足')
  await expect(on.pay('ETH', 'USDC', friend.EVM, '3', USDC)).rejects.toThrow('余额不足')
  await expect(on.pay('BSC', 'BNB', friend.EVM, '0.1')).rejects.toThrow('余额不足')
  expect(await held(own.EVM)).toBe(before)
})

const neededFee = (failure: unknown) => keyPageFailure(failure).facts.fee
const paidBefore = { code: 'PAID_BEFORE' }

/** Replaces the node's response to requests that contain `word`. */
function nodeAnswers(word: string | RegExp, answer: unknown) {
  const reach = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) =>
    `${url} ${init?.body}`.match(word) ? Response.json(answer) : reach(url, init),
  )
}

const dear = { halfHourFee: 700_000, economyFee: 1 }
test.each([
  ['belongs to another chain', 'ETH', 'eth_chainId', { result: '0x38' }, '另一个网络'],
  [
    'asks for a whole coin as the fee',
    'ETH',
    'PriorityFee',
    { result: '0x2d79883d2000' },
    '网络费异常高',
  ],
  ['asks for a bitcoin as the fee', 'BTC', 'fees/recommended', dear, '网络费异常高'],
  ['returns other decimals for a token', 'USDC', '0x313ce567', { result: '0x7' }, '前后不一致'],
])('nothing is signed if the node %s', async (_, coin, word, answer, refusal) => {
  await on.chains.fund({ chain: 'BTC', address: own.BTC, amount: '1' })
  const sign = vi.spyOn(signer, 'ecdsa')
  nodeAnswers(word, answer)
  const chain = coin === 'USDC' ? 'ETH' : coin
  const to = chain === 'BTC' ? friend.BTC : friend.EVM
  // The token list may come from the same, dishonest source.
  for (const decimals of coin === 'USDC' ? [6, 7, undefined] : [undefined]) {
    const token = coin === 'USDC' ? { ...USDC, decimals } : {}
    await expect(on.pay(chain, coin, to, '0.001', token)).rejects.toThrow(refusal)
  }
  expect(sign).not.toHaveBeenCalled()
})

test.each([
  ['ETH', 'ETH', friend.EVM, 0.0000001],
  ['BTC', 'BTC', friend.BTC, 0.0000001],
  ['TRX', 'TRX', friend.TRX, 0.01],
  ['SOL', 'USDC', friend.SOL, 0.000005],
  ['SUI', 'SUI', friend.SUI, 0.00001],
])(
  'on %s a fee far above the one that was shown is not paid, but told',
  async (chain, token, to, fee) => {
    const address = own[chain === 'ETH' ? 'EVM' : (chain as 'BTC')]
    const tokenAddress = token === 'USDC' ? USDC_SOLANA : undefined
    await on.chains.fund({ chain, address, amount: '2' })
    if (tokenAddress) await on.chains.fund({ chain, address, token, amount: '2' })
    const sign = [vi.spyOn(signer, 'ecdsa'), vi.spyOn(signer, 'eddsa')]
    const paid = on.pay(chain, token, to, '0.5', { tokenAddress, fee })
    const told = await paid.catch(neededFee)
    expect(told).toBeGreaterThan(2 * fee)
    for (const spy of sign) expect(spy).not.toHaveBeenCalled()
    await on.pay(chain, token, to, '0.5', { tokenAddress, fee: Number(told) })
  },
)

test('a call without a confirmed fee returns the fee instead of signing', async () => {
  const sign = vi.spyOn(signer, 'ecdsa')
  const terms = { pays: [{ units: '1' }] }
  const call = { ...wallet, chain: 'ETH', to: friend.EVM, value: '1', fee: undefined, terms }
  for (const command of ['evmCall', 'evmSign'] as const) {
    await expect(on.commands[command](call, startRun(command))).rejects.toMatchObject({
      code: 'FEE_ROSE',
      facts: { fee: expect.any(Number) },
    })
  }
  expect(sign).not.toHaveBeenCalled()
})

const usdc = String(USDC.tokenAddress)
const erc20 = (functionName: 'approve' | 'transfer', to: string, units: bigint) =>
  encodeFunctionData({ abi: erc20Abi, functionName, args: [to as Hex, units] })
const spends = { to: usdc, data: erc20('transfer', friend.EVM, 50n) }
const allows = { to: usdc, data: erc20('approve', friend.EVM, 50n) }
const swaps = { to: friend.EVM, data: '0x12345678', value: '50' }
const pays = [{ token: usdc, units: '50' }]
const noTrial = { error: { code: -32601, message: 'the method does not exist' } }

test.each<[string, object, Terms, object?, string?]>([
  ['more coins', { to: friend.EVM, value: '51' }, { pays: [{ units: '50' }] }],
  ['more of a token', spends, { pays: [{ token: usdc, units: '49' }] }],
  ['another token', spends, { pays: [{ units: '50' }, { token: friend.EVM, units: '50' }] }],
  ['an approval instead of a payment', allows, { pays }],
  [
    'a right to more',
    allows,
    { pays, allows: [{ token: usdc, units: '49', spender: friend.EVM }] },
  ],
  [
    'a right for another',
    allows,
    { pays, allows: [{ token: usdc, units: '50', spender: own.EVM }] },
  ],
  [
    'less than was promised',
    swaps,
    { pays: [{ units: '50' }], gets: [{ token: usdc, units: '1' }], risks: [MAY_DO_MORE] },
  ],
  ...[{ to: ` ${friend.EVM}` }, { to: friend.EVM.replace('0x', '0X') }, { data: '0X12' }].map(
    (written): [string, object, Terms] => [
      `less than was promised, written so that no node reads it: ${JSON.stringify(written)}`,
      { ...swaps, ...written },
      {
        pays: [{ units: '50' }],
        gets: [{ token: usdc, units: '1' }],
        risks: [UNKNOWN_RESULT, MAY_DO_MORE],
      },
    ],
  ),
  [
    'less than was promised, and keeps its trial from ending',
    swaps,
    {
      pays: [{ units: '50' }],
      gets: [{ token: usdc, units: '1' }],
      risks: [UNKNOWN_RESULT, MAY_DO_MORE],
    },
    { error: { code: -32000, message: 'execution aborted (timeout = 5s)' } },
    friend.EVM,
  ],
  [
    'more than its node can tell',
    swaps,
    { pays: [{ units: '50' }], risks: [MAY_DO_MORE] },
    noTrial,
  ],
  [
    'more than anybody can account for',
    { ...swaps, data: '0x1234567801' },
    { pays: [{ units: '50' }] },
  ],
  ['more of a token, where nothing is tried out', spends, { pays: [] }, noTrial],
  ['what only a trial hides', spends, { pays: [] }, { result: [{ calls: [{ status: '0x1' }] }] }],
])('a call is not signed if it does %s', async (_, call, terms, trial, to = '') => {
  await on.chains.fund({ chain: 'ETH', address: own.EVM, token: 'USDC', amount: '0.0001' })
  if (trial) nodeAnswers(new RegExp(`eth_simulateV1.*${to}`), trial)
  const sign = vi.spyOn(signer, 'ecdsa')
  const args = { ...wallet, chain: 'ETH', fee: 1, terms, ...call }
  for (const command of ['evmCall', 'evmSign'] as const) {
    await expect(on.commands[command](args, startRun(command))).rejects.toMatchObject({
      code: 'NOT_AGREED',
    })
  }
  expect(sign).not.toHaveBeenCalled()
})

test('revoking an approval never approves an NFT', async () => {
  const topics = [
    toEventSelector('Approval(address,address,uint256)'),
    ...[own.EVM, friend.EVM, '0x'].map((word) => `0x${word.slice(2).padStart(64, '0')}`),
  ]
  const logs = [{ address: usdc, topics, data: '0x' }]
  nodeAnswers('eth_simulateV1', { result: [{ calls: [{ status: '0x1', logs }] }] })
  const sign = vi.spyOn(signer, 'ecdsa')
  const approval = { ...wallet, chain: 'ETH', fee: 1, tokenAddress: usdc, spender: friend.EVM }
  await expect(on.commands.revoke(approval, startRun('revoke'))).rejects.toMatchObject({
    code: 'NOT_AGREED',
  })
  expect(sign).not.toHaveBeenCalled()
  vi.restoreAllMocks()
  await on.commands.revoke(approval, startRun('revoke'))
})

test.each<[string, object, Terms, object?]>([
  ['a payment', spends, { pays }],
  ['a right', allows, { pays: [], allows: [{ token: usdc, units: '50', spender: friend.EVM }] }],
  [
    'a swap that no node can try out',
    swaps,
    { pays: [{ units: '50' }], gets: pays, risks: [UNKNOWN_RESULT] },
    noTrial,
  ],
])('%s within the terms is signed', async (_, call, terms, trial) => {
  if (trial) nodeAnswers('eth_simulateV1', trial)
  const args = { ...wallet, chain: 'ETH', fee: 1, terms, ...call }
  const { signedTransaction } = await on.commands.evmSign(args, startRun('evmSign'))
  expect(parseTransaction(signedTransaction)).toMatchObject({ chainId: 1 })
})

test('one confirmation covers an approval and, once, the call that needs it', async () => {
  await on.chains.fund({ chain: 'ETH', address: own.EVM, token: 'USDC', amount: '1' })
  const asked = vi.spyOn(device, 'authenticate')
  const common = { ...wallet, chain: 'ETH', fee: 1 }
  const spending = { ...common, ...spends, order: 'swap', terms: { pays } }
  const approval = { pays: [], allows: [{ token: usdc, units: '50', spender: friend.EVM }] }
  const approving = { ...common, ...allows, terms: approval, next: spending }
  const fingersFor = async (call: Parameters<typeof on.commands.evmCall>[0]) => {
    asked.mockClear()
    await on.commands.evmCall({ ...call, again: true }, startRun('evmCall'))
    return asked.mock.calls.length
  }
  expect(await fingersFor(approving)).toBe(1)
  const more = { ...spending, data: erc20('transfer', friend.EVM, 49n) }
  expect(await fingersFor(more)).toBe(1)
  expect(await fingersFor(spending)).toBe(0)
  expect(await fingersFor(spending)).toBe(1)
  // A payment can't include another one.
  expect(await fingersFor({ ...spending, next: more })).toBe(1)
  expect(await fingersFor(more)).toBe(1)
  // It can't be delayed until the user has forgotten it.
  await fingersFor(approving)
  const late = Date.now() + 121_000
  vi.spyOn(Date, 'now').mockReturnValue(late)
  expect(await fingersFor(spending)).toBe(1)
})

const words = (...args: (string | bigint)[]) =>
  args
    .map((arg) =>
      typeof arg === 'bigint' ? arg.toString(16) : bytesToHex(tronAddress(arg)).slice(2),
    )
    .map((arg) => arg.padStart(64, '0'))
    .join('')
test.each<[string, { to?: string; data: string; value?: string }, object?]>([
  ['more coins', { data: '12345678', value: '301' }],
  // Its last byte would become part of the next field, and the call would then send 100 TRX.
  [
    'more coins behind a negative sum',
    { data: `80c2d72f2212${'00'.repeat(18)}`, value: '-5' },
    { message: '交易数据无法识别' },
  ],
  ['more tokens', { to: USDT_TRON, data: `a9059cbb${words(friend.TRX, 51n)}` }],
  ['other tokens', { data: `a9059cbb${words(friend.TRX, 1n)}` }],
  ['an approval', { to: USDT_TRON, data: `095ea7b3${words(friend.TRX, 50n)}` }],
])(
  'a swap on Tron is not signed if it takes %s',
  async (_, call, failure = { code: 'NOT_AGREED' }) => {
    for (const token of ['TRX', 'USDT']) {
      await on.chains.fund({ chain: 'TRX', address: own.TRX, token, amount: '100' })
    }
    const paid = { token: USDT_TRON, units: '50' }
    const sign = vi.spyOn(signer, 'ecdsa')
    const order = {
      built: { to: friend.TRX, ...call },
      fromContract: USDT_TRON,
      amountInRaw: '50',
      into: 'TRX',
      terms: { pays: [paid, { units: '300' }], risks: [UNKNOWN_RESULT] },
      fee: 100,
    }
    const swap = on.commands.tronSwap({ ...wallet, ...order }, startRun('tronSwap'))
    await expect(swap).rejects.toMatchObject(failure)
    expect(sign).not.toHaveBeenCalled()
  },
)

test('a swap on Tron that transfers the token itself needs no approval', async () => {
  const order = {
    built: {
      to: USDT_TRON,
      data: `a9059cbb${words(friend.TRX, 50n)}`,
      routerAddress: friend.TRX,
    },
    fromContract: USDT_TRON,
    amountInRaw: '50',
    into: 'TRX',
    terms: { pays: [{ token: USDT_TRON, units: '50' }] },
    fee: 100,
  }
  const sign = vi.spyOn(signer, 'ecdsa')
  await on.commands.tronSwap({ ...wallet, ...order }, startRun('tronSwap'))
  expect(sign).toHaveBeenCalledTimes(1)
})

test("a lost swap on Tron isn't reused for a swap into another token", async () => {
  await on.chains.fund({ chain: 'TRX', address: own.TRX, token: 'USDT', amount: '1' })
  const swap = (into: string) => {
    const built = { to: USDT_TRON, data: `a9059cbb${words(friend.TRX, 60n)}` }
    const terms = { pays: [{ token: USDT_TRON, units: '60' }] }
    const order = { built, fromContract: USDT_TRON, amountInRaw: '60', into, terms, fee: 100 }
    return on.commands.tronSwap({ ...wallet, ...order }, startRun('tronSwap'))
  }
  const reach = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (/broadcasthex|gettransactionbyid/.test(String(url))) throw new Error('cut off')
    return reach(url, init)
  })
  const lost = await swap('TRX')
  expect(await swap('TRX')).toEqual(lost)
  expect(await swap('JST')).not.toEqual(lost)
})

/** Interrupts the connection during this response. */
function loseOneAnswer(request: RegExp) {
  const reach = globalThis.fetch
  let isLost = false
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (isLost || !request.test(String(init?.body))) return reach(url, init)
    isLost = true
    throw new Error('cut off')
  })
}

/** Requests of a site to send 1,000,000 units on each chain. */
const pageRequests = {
  async SOL() {
    const source = createNoopSigner(address(own.SOL))
    const lifetime = { blockhash: USDC_SOLANA as Blockhash, lastValidBlockHeight: 1n }
    const payment = { source, destination: address(friend.SOL), amount: 1_000_000n }
    const message = pipe(
      createTransactionMessage({ version: 0 }),
      (draft) => setTransactionMessageFeePayer(source.address, draft),
      (draft) => setTransactionMessageLifetimeUsingBlockhash(lifetime, draft),
      (draft) => appendTransactionMessageInstructions([getTransferSolInstruction(payment)], draft),
    )
    const transaction = getBase64EncodedWireTransaction(compileTransaction(message))
    return {
      simulation: await on.commands.solSimulate({ transaction, address: own.SOL }),
      sign: (terms: Terms) =>
        on.commands.solSignTransaction({ ...wallet, transaction, terms }, startRun('send')),
    }
  },
  async SUI() {
    const plan = new Transaction()
    plan.transferObjects([plan.splitCoins(plan.gas, [1_000_000])], friend.SUI)
    const transaction = btoa(await plan.toJSON())
    const shown = await on.commands.suiSimulate({ transaction, address: own.SUI })
    const request = { ...wallet, transaction, complete: shown.transaction }
    return {
      simulation: shown.simulation,
      sign: (terms: Terms) =>
        on.commands.suiSignTransaction({ ...request, terms }, startRun('send')),
    }
  },
  async TRX() {
    const block = await postJson<Parameters<typeof tronRawData>[0]>(
      `${on.nodes.tron}/wallet/getnowblock`,
      {},
    )
    const transfer = encodeMessage([
      [1, tronAddress(own.TRX)],
      [2, tronAddress(friend.TRX)],
      [3, 1_000_000],
    ])
    const bytes = tronRawData(block, { type: 1, name: 'TransferContract' }, transfer)
    const unsignedTx = { raw_data_hex: bytesToHex(bytes) }
    return {
      simulation: await on.commands.tronSimulate({ rawDataHex: unsignedTx.raw_data_hex }),
      sign: (terms: Terms) =>
        on.commands.tronSignTx({ ...wallet, unsignedTx, terms }, startRun('send')),
    }
  },
}
test.each(['SOL', 'SUI', 'TRX'] as const)(
  "a page's transaction on %s is signed as it was shown, or not at all",
  async (chain) => {
    await on.chains.fund({ chain, address: own[chain], amount: '3' })
    const { simulation, sign } = await pageRequests[chain]()
    expect(simulation.recipients).toEqual([friend[chain]])
    const terms = termsOf(simulation)
    const keys = [vi.spyOn(signer, 'eddsa'), vi.spyOn(signer, 'ecdsa')]
    for (const other of [{ pays: [{ units: '500000' }] }, { ...terms, gets: [{ units: '1' }] }]) {
      await expect(sign(other)).rejects.toMatchObject({ code: 'NOT_AGREED', facts: { simulation } })
    }
    for (const key of keys) expect(key).not.toHaveBeenCalled()
    loseOneAnswer(/simulateTransaction|dryRunTransaction/)
    await sign(terms)
  },
)

test('an EVM payment costs at most twice the displayed fee', async () => {
  const pay = (fee: number) => on.pay('ETH', 'ETH', friend.EVM, '0.016', { fee })
  const told = await pay(0).catch(neededFee)
  const shown = Number(told) * 0.51
  const hash = await pay(shown)
  const sent = await rpc<Record<string, string>>(
    `${on.chains.url}/chain/evm/ETH`,
    'eth_getTransactionByHash',
    [hash],
  )
  expect(Number(sent.gas) * Number(sent.maxFeePerGas)).toBeLessThanOrEqual(2 * shown * 1e18)
  await on.chains.settled('ETH', hash)
})

test("a Bitcoin node can't understate the value of a coin", async () => {
  await on.chains.fund({ chain: 'BTC', address: own.BTC, amount: '0.5' })
  const address = `${on.chains.url}/chain/btc/address/${own.BTC}/utxo`
  const coins = (await (await fetch(address)).json()) as { value: number }[]
  nodeAnswers(
    '/utxo',
    coins.map((coin) => ({ ...coin, value: 2_000_000 })),
  )
  await expect(on.pay('BTC', 'BTC', friend.BTC, '0.01')).rejects.toThrow('different')
  vi.restoreAllMocks()
  // Strings would be concatenated to NaN, which no limit exceeds.
  nodeAnswers(
    '/utxo',
    coins.map((coin) => ({ ...coin, value: ` ${coin.value} ` })),
  )
  const paid = on.pay('BTC', 'BTC', friend.BTC, '0.01', { fee: 0.0000001 })
  await expect(paid).rejects.toMatchObject({ code: 'FEE_ROSE' })
})

test('no key is loaded without a confirmation or after a timeout', async () => {
  const sign = vi.spyOn(signer, 'ecdsa')
  const prompt = vi.spyOn(device, 'authenticate')
  prompt.mockRejectedValueOnce(new Error('user_cancel'))
  await expect(on.pay('ETH', 'ETH', friend.EVM, '0.1')).rejects.toMatchObject({
    code: 'NOT_CONFIRMED',
    facts: { reason: 'user_cancel' },
  })

  vi.useFakeTimers({ toFake: ['Date'] })
  prompt.mockImplementationOnce(async () => {
    vi.setSystemTime(Date.now() + 180_000)
    return 'ok'
  })
  await expect(on.pay('ETH', 'ETH', friend.EVM, '0.1')).rejects.toThrow('等待太久')
  expect(sign).not.toHaveBeenCalled()
})

test('a payment without a response counts as sent', async () => {
  const reach = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const response = await reach(url, init)
    const isPayment = String(init?.body).includes('eth_sendRawTransaction')
    if (isPayment && String(url).startsWith(on.chains.url)) throw new Error('cut off')
    return response
  })
  await on.payAndSettle('ETH', 'ETH', friend.EVM, '0.01')
})

test('an unconfirmed payment returns its hash, and a retry sends the same one', async () => {
  const reach = globalThis.fetch
  const cut = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const isAboutIt = /eth_sendRawTransaction|eth_getTransactionByHash/.test(String(init?.body))
    if (isAboutIt && String(url).startsWith(on.chains.url)) throw new Error('cut off')
    return reach(url, init)
  })
  const before = Number(await held(friend.EVM))
  const hash = await on.pay('ETH', 'ETH', friend.EVM, '0.02')
  cut.mockRestore()
  // The app may know more about the coin by now, or write its address differently.
  const again = on.pay('ETH', 'ETH', friend.EVM.toLowerCase(), '0.02', { decimals: 18 })
  expect(await again).toBe(hash)
  expect((await on.chains.settled('ETH', hash)).status).toBe('confirmed')
  expect(Number(await held(friend.EVM)) - before).toBeCloseTo(0.02)
  // After a confirmation, the same order is a new payment.
  const another = await on.pay('ETH', 'ETH', friend.EVM, '0.02', { again: true })
  expect(another).not.toBe(hash)
  await on.chains.settled('ETH', another)
})

test("a second payment is confirmed even if the node's nonce is outdated", async () => {
  const node = `${on.chains.url}/chain/evm/ETH`
  const result = await rpc(node, 'eth_getTransactionCount', [own.EVM, 'latest'])
  nodeAnswers('eth_getTransactionCount', { result })
  const hashes = [await on.pay('ETH', 'ETH', friend.EVM, '0.0021')]
  hashes.push(await on.pay('ETH', 'ETH', friend.EVM, '0.0022'))
  for (const hash of hashes) {
    expect((await on.chains.settled('ETH', hash)).status).toBe('confirmed')
  }
})

/**
 * A node that keeps payments to itself and claims that they were sent. Only the service knows the
 * truth.
 */
function nodeKeeps(ahead: number, status = 'pending', coins?: unknown[]) {
  const reach = globalThis.fetch
  const kept: string[] = []
  const spy = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const path = String(url)
    if (path.includes('/tx/status')) return Response.json({ status, confirmations: 0 })
    if (!path.startsWith(on.chains.url)) return reach(url, init)
    if (path.endsWith('/btc/tx')) return new Response(`${kept.push(String(init?.body))}`)
    if (path.endsWith('/utxo') && coins) return Response.json(coins)
    if (path.endsWith('broadcasthex')) {
      return Response.json({
        result: Boolean(kept.push(JSON.parse(String(init?.body)).transaction)),
      })
    }
    if (!/evm|sol|sui/.test(path)) return reach(url, init)
    const { method, params, query, variables } = JSON.parse(String(init?.body))
    if (/^(eth_sendRaw|send)Transaction/.test(method)) {
      return Response.json({ result: kept.push(params[0]) })
    }
    if (/^\s*mutation/.test(query)) {
      kept.push(JSON.stringify(variables))
      const transaction = { signatures: [], effects: { status: 'SUCCESS' } }
      return Response.json({ data: { executeTransaction: { effects: { transaction } } } })
    }
    if (/^\s*query getCoins/.test(query) && coins) {
      return Response.json({ data: { address: { objects: { nodes: coins, pageInfo: {} } } } })
    }
    const response = await reach(url, init)
    if (method !== 'eth_getTransactionCount') return response
    return Response.json({ result: toHex(Number((await response.json()).result) + ahead) })
  })
  return { kept, end: () => spy.mockRestore() }
}

test('a node that holds a payment back gets no second one', async () => {
  const node = `${on.chains.url}/chain/evm/ETH`
  const release = (transaction = '') => rpc(node, 'eth_sendRawTransaction', [transaction])
  const before = Number(await held(friend.EVM))
  const first = nodeKeeps(0)
  await on.pay('ETH', 'ETH', friend.EVM, '0.011')
  first.end()
  for (const status of ['pending', 'failed']) {
    const claims = nodeKeeps(1, status)
    await expect(on.pay('ETH', 'ETH', friend.EVM, '0.011')).rejects.toMatchObject(paidBefore)
    claims.end()
  }
  const again = nodeKeeps(0, 'failed')
  await on.pay('ETH', 'ETH', friend.EVM, '0.011')
  again.end()
  const hash = await release(first.kept[0])
  await expect(release(again.kept[0])).rejects.toThrow()
  await on.chains.settled('ETH', String(hash))

  // A payment with a higher nonce waits for any other one.
  const result = await rpc(node, 'eth_getTransactionCount', [own.EVM, 'latest'])
  const early = nodeKeeps(1)
  await on.pay('ETH', 'ETH', friend.EVM, '0.012')
  early.end()
  await expect(on.pay('ETH', 'ETH', friend.EVM, '0.012')).rejects.toMatchObject({
    code: 'WAITS_FOR_THIS',
    facts: { paid: { to: friend.EVM, amount: '0.012', became: 'waiting' } },
  })
  expect(Number(await held(friend.EVM)) - before).toBeCloseTo(0.011)
  await on.payAndSettle('ETH', 'ETH', friend.EVM, '0.013', { again: true })
  await on.chains.settled('ETH', String(await release(early.kept[0])))

  // If another payment used its nonce, it can never be confirmed, so a new one needs no question.
  const lost = nodeKeeps(0)
  await on.pay('ETH', 'ETH', friend.EVM, '0.014')
  lost.end()
  await on.payAndSettle('ETH', 'ETH', friend.EVM, '0.015')
  await on.payAndSettle('ETH', 'ETH', friend.EVM, '0.014')

  // Accepting that another payment gets confirmed, too, doesn't mean paying this one twice.
  const [same, other] = ['0.0151', '0.0152']
  const kept: (string | undefined)[] = []
  for (const [ahead, amount] of [
    [0, same],
    [2, other],
  ] as const) {
    const keeps = nodeKeeps(ahead)
    await on.pay('ETH', 'ETH', friend.EVM, amount)
    keeps.end()
    kept.push(keeps.kept[0])
  }
  const claims = nodeKeeps(1)
  await expect(on.pay('ETH', 'ETH', friend.EVM, same)).rejects.toMatchObject(paidBefore)
  claims.end()
  await on.chains.settled('ETH', String(await release(kept[0])))
  await on.payAndSettle('ETH', 'ETH', friend.EVM, '0.0153', { again: true })
  await on.chains.settled('ETH', String(await release(kept[1])))

  // They were signed in another order than their nonces, which can happen with an outdated node.
  nodeAnswers('eth_getTransactionCount', { result })
  await on.payAndSettle('ETH', 'ETH', friend.EVM, '0.0161')
})

test.each(['BTC_TR', 'SUI'] as const)(
  'nor does one that hides the coin which the first payment on %s has spent',
  async (chain) => {
    const [address, to] = [own[chain], chain === 'SUI' ? friend.SUI : friend.BTC]
    for (const amount of ['0.3', '0.4']) await on.chains.fund({ chain, address, amount })
    const coins: unknown[] =
      chain === 'SUI'
        ? await on.suiCoins(address)
        : await getJson(`${on.nodes.bitcoin}/address/${address}/utxo`)
    const send = (transaction: string) =>
      chain === 'SUI'
        ? on.askSui('executeTransaction', JSON.parse(transaction))
        : postText(`${on.nodes.bitcoin}/tx`, transaction)
    const pay = async (shown: unknown[], status?: string) => {
      const { kept, end } = nodeKeeps(0, status, shown)
      await on.pay(chain, chain.slice(0, 3), to, '0.2').finally(end)
      return kept[0] ?? ''
    }
    const first = await pay(coins.slice(0, 1))
    await expect(pay(coins.slice(1), 'failed')).rejects.toMatchObject(paidBefore)
    const again = await pay(coins, 'failed')
    await send(first)
    await expect(send(again)).rejects.toThrow(/txn-|not available/)
  },
)

test.each(['SOL', 'TRX'] as const)(
  'a held payment on %s is not repeated without a question',
  async (chain) => {
    await on.chains.fund({ chain, address: own[chain], amount: '5' })
    const keeps = nodeKeeps(0, 'failed')
    const pay = (again = false) => on.pay(chain, chain, friend[chain], '1.1', { again })
    await pay()
    await expect(pay()).rejects.toMatchObject(paidBefore)
    expect(keeps.kept.length).toBe(1)
    await pay(true) // the user wants both
    expect(keeps.kept.length).toBe(2)
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 180_000 })
    await expect(pay()).rejects.toMatchObject(paidBefore) // it has expired, or the service says that it was never confirmed
    await pay(true)
    keeps.end()
    const [first, , again] = keeps.kept
    const send = (transaction = '') =>
      chain === 'SOL'
        ? rpc(on.nodes.solana, 'sendTransaction', [transaction, { encoding: 'base64' }])
        : postJson(`${on.nodes.tron}/wallet/broadcasthex`, { transaction })
    const answers = [await send(first).catch(String), await send(again)]
    expect(JSON.stringify(answers[0])).toMatch(/Blockhash|EXPIR/)
    expect(JSON.stringify(answers[1])).not.toMatch(/Error|code/)
  },
)

test('a payment that Bitcoin nodes refuse has failed', async () => {
  await on.chains.fund({ chain: 'BTC', address: own.BTC, amount: '0.001' })
  const reach = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) =>
    String(url).endsWith('/btc/tx')
      ? new Response('min relay fee not met', { status: 400 })
      : reach(url, init),
  )
  await expect(on.pay('BTC', 'BTC', friend.BTC, '0.0005')).rejects.toThrow('min relay fee')
})

test('the signer of EVM messages can be recovered', async () => {
  const run = startRun('personalSign')
  const text = await on.commands.personalSign({ ...wallet, chain: 'ETH', message: '你好' }, run)
  expect(await recoverMessageAddress({ message: '你好', ...text })).toBe(own.EVM)

  const raw = '0x0102ff'
  const bytes = await on.commands.personalSign({ ...wallet, chain: 'ETH', message: raw }, run)
  expect(await recoverMessageAddress({ message: { raw }, ...bytes })).toBe(own.EVM)

  const typedData = {
    domain: { name: 'Exchange', chainId: '42161' },
    types: {
      EIP712Domain: [
        { name: 'name', type: 'string' },
        { name: 'chainId', type: 'uint256' },
      ],
      Withdrawal: [
        { name: 'amount', type: 'uint256' },
        { name: 'to', type: 'address[]' },
      ],
    },
    primaryType: 'Withdrawal',
    // Sites write addresses in any letter case, without a valid checksum.
    message: { amount: String(2n ** 128n), to: [`0x${'aB'.repeat(20)}`] },
  } as const
  const typed = await on.commands.signTypedData(
    { ...wallet, typedData: JSON.stringify(typedData) },
    run,
  )
  const signed = {
    ...typedData,
    domain: { name: 'Exchange', chainId: 42161n },
    message: { amount: 2n ** 128n, to: [`0x${'ab'.repeat(20)}`] },
  } as const
  expect(await recoverTypedDataAddress({ ...signed, ...typed })).toBe(own.EVM)
})

test('old typed data are not signed if they are also a valid payment', async () => {
  const sign = (name: string) => {
    const typedData = JSON.stringify([{ type: 'uint8', name, value: 1 }])
    return on.commands.signTypedData({ ...wallet, typedData }, startRun('signTypedData'))
  }
  expect((await sign('36494')).signature).toMatch(/^0x/)
  await expect(sign('36495')).rejects.toThrow('无法识别')
})

test('a whole EVM balance can be sent, minus the displayed fee', async () => {
  const fee = ((parseGwei('5') * 125n) / 100n + parseGwei('1')) * 21_000n
  const all = parseEther(await held(own.EVM))
  const hash = await on.pay('ETH', 'ETH', friend.EVM, formatEther(all - fee))
  const { value, gas, maxFeePerGas } = await rpc<Record<string, string>>(
    `${on.chains.url}/chain/evm/ETH`,
    'eth_getTransactionByHash',
    [hash],
  )
  // Rollups take a second fee from the same balance.
  const mostSpent = BigInt(value ?? 0) + BigInt(gas ?? 0) * BigInt(maxFeePerGas ?? 0)
  expect(mostSpent).toBeLessThan(all)
  expect((await on.chains.settled('ETH', hash)).status).toBe('confirmed')
})
