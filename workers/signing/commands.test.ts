/*
 * Runs the signing commands against test chains and checks what is signed, sent and refused. Most
 * tests replace `fetch` or spy on `signer` and `device`: a mocked node lies, loses responses or
 * withholds payments, and the spies show whether a key or a prompt was used. The tests share one
 * wallet and its balances, so funds and nonces carry over from one test to the next. The later
 * tests concentrate on payments whose fate is unknown, which must not be paid twice.
 */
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

/**
 * Shared by all tests below. Balances left by one test are the starting point of the next.
 */
let env: Awaited<ReturnType<typeof testWallet>>
beforeAll(async () => {
  env = await testWallet()
  await env.chains.fund({ chain: 'ETH', address: own.EVM, amount: '1' })
})
afterAll(() => env.chains.end())
// Without this, a lying node or a shifted clock would leak into the next test. `mockNode` also
// relies on it, because it keeps the current `fetch` for the requests that it doesn't answer.
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const USDC = { tokenAddress: evmChains.ETH?.tokens[1]?.address }
const balance = (address: string, symbol = 'ETH') => env.chains.amount(address, 'ETH', symbol)

test('an EVM payment transfers the exact amount, down to one wei', async () => {
  await env.payAndSettle('ETH', 'ETH', friend.EVM, '0.123456789012345678')
  expect(await balance(friend.EVM)).toBe('0.123456789012345678')
})

test("a signature for a custom network isn't valid on a known one", async () => {
  // The number at the end of the name is the chain ID. 1 is Ethereum's own ID, so a custom network
  // that claims it could collect signatures that are valid there.
  expect(await evmChainId('CUSTOM_SONIC_146')).toBe(146)
  await expect(evmChainId('CUSTOM_SONIC_1')).rejects.toThrow()
})

test('an EVM token is paid with its own decimals', async () => {
  await env.chains.fund({ chain: 'ETH', address: own.EVM, token: 'USDC', amount: '3' })
  // USDC has 6 decimals, so the seventh digit of 2.5000019 is cut off instead of rounded up to
  // 2.500002. The address in lower case has no checksum and is accepted.
  await env.payAndSettle('ETH', 'USDC', friend.EVM.toLowerCase(), '2.5000019', USDC)
  expect(await balance(friend.EVM, 'USDC')).toBe('2.500001')
})

test('wrong addresses and insufficient balances are refused', async () => {
  const before = await balance(own.EVM)
  // Changing the case of one letter breaks the checksum of a mixed-case address.
  const wrongLetter = friend.EVM.replace('E', 'e')
  // Without its contract, a token payment would be sent as native coins.
  await expect(env.pay('ETH', 'USDC', friend.EVM, '0.1')).rejects.toThrow()
  await expect(env.pay('ETH', 'ETH', wrongLetter, '0.1')).rejects.toThrow('收款地址有误')
  await expect(env.pay('ETH', 'ETH', friend.EVM, '5')).rejects.toThrow('余额不足')
  // Of the 3 USDC funded in the previous test, 2.500001 are gone, so 3 is too much.
  await expect(env.pay('ETH', 'USDC', friend.EVM, '3', USDC)).rejects.toThrow('余额不足')
  await expect(env.pay('BSC', 'BNB', friend.EVM, '0.1')).rejects.toThrow('余额不足')
  // Exact equality also shows that no refused attempt has cost a network fee.
  expect(await balance(own.EVM)).toBe(before)
})

/**
 * Used in `catch`, it turns the refusal into the fee that the command asks for. If a payment
 * unexpectedly succeeds, the caller gets a hash instead and its comparison fails.
 */
const neededFee = (failure: unknown) => keyPageFailure(failure).facts.fee
const paidBefore = { code: 'PAID_BEFORE' }

/** Replaces the node's response to requests that contain `word`. */
function mockNode(pattern: string | RegExp, answer: unknown) {
  // Kept before the spy is installed, so that other requests still reach the test chain. URL and
  // body are joined for the match, so a pattern can name a path as well as an RPC method.
  const realFetch = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) =>
    `${url} ${init?.body}`.match(pattern) ? Response.json(answer) : realFetch(url, init),
  )
}

/**
 * In satoshis per vbyte. A payment of about 140 vbytes would cost 98,000,000 satoshis, almost a
 * whole bitcoin.
 */
const highFees = { halfHourFee: 700_000, economyFee: 1 }
// Each row gives the coin, the request to falsify, the false answer and the expected refusal. 0x38
// is chain ID 56 instead of 1. The priority fee is 50,000 gwei, which makes 1.05 ETH for the
// 21,000 gas of a plain transfer. 0x313ce567 is the selector of `decimals()`, which here returns 7
// instead of 6.
test.each([
  ['belongs to another chain', 'ETH', 'eth_chainId', { result: '0x38' }, '另一个网络'],
  [
    'asks for a whole coin as the fee',
    'ETH',
    'PriorityFee',
    { result: '0x2d79883d2000' },
    '网络费异常高',
  ],
  ['asks for a bitcoin as the fee', 'BTC', 'fees/recommended', highFees, '网络费异常高'],
  ['returns other decimals for a token', 'USDC', '0x313ce567', { result: '0x7' }, '前后不一致'],
])('nothing is signed if the node %s', async (_, coin, word, answer, refusal) => {
  await env.chains.fund({ chain: 'BTC', address: own.BTC, amount: '1' })
  const sign = vi.spyOn(signer, 'ecdsa')
  mockNode(word, answer)
  const chain = coin === 'USDC' ? 'ETH' : coin
  const to = chain === 'BTC' ? friend.BTC : friend.EVM
  // The token list may come from the same, dishonest source.
  for (const decimals of coin === 'USDC' ? [6, 7, undefined] : [undefined]) {
    const token = coin === 'USDC' ? { ...USDC, decimals } : {}
    await expect(env.pay(chain, coin, to, '0.001', token)).rejects.toThrow(refusal)
  }
  expect(sign).not.toHaveBeenCalled()
})

// The last column is a displayed fee far below the real one, in the native coin of the chain. The
// USDC row shows that a token payment is also measured by its fee in SOL.
test.each([
  ['ETH', 'ETH', friend.EVM, 0.0000001],
  ['BTC', 'BTC', friend.BTC, 0.0000001],
  ['TRX', 'TRX', friend.TRX, 0.01],
  ['SOL', 'USDC', friend.SOL, 0.000005],
  ['SUI', 'SUI', friend.SUI, 0.00001],
])(
  'a payment on %s fails with the current fee if that is far above the displayed one',
  async (chain, token, to, fee) => {
    // `own` is keyed by family, so ETH becomes EVM. The cast only satisfies the type checker; the
    // other chains use their own name as the key.
    const address = own[chain === 'ETH' ? 'EVM' : (chain as 'BTC')]
    const tokenAddress = token === 'USDC' ? USDC_SOLANA : undefined
    await env.chains.fund({ chain, address, amount: '2' })
    if (tokenAddress) await env.chains.fund({ chain, address, token, amount: '2' })
    const sign = [vi.spyOn(signer, 'ecdsa'), vi.spyOn(signer, 'eddsa')]
    const payment = env.pay(chain, token, to, '0.5', { tokenAddress, fee })
    const currentFee = await payment.catch(neededFee)
    // A fee of up to twice the displayed one is tolerated, as a later test shows, so the refusal
    // needs a larger gap.
    expect(currentFee).toBeGreaterThan(2 * fee)
    for (const spy of sign) expect(spy).not.toHaveBeenCalled()
    // The fee from the refusal must be usable as it is: confirming it lets the same payment pass.
    await env.pay(chain, token, to, '0.5', { tokenAddress, fee: Number(currentFee) })
  },
)

test('a call without a confirmed fee returns the fee instead of signing', async () => {
  const sign = vi.spyOn(signer, 'ecdsa')
  const terms = { pays: [{ units: '1' }] }
  // The terms allow the payment of 1 wei, so the missing fee is the only reason to stop. The error
  // carries the number that the app shows next.
  const call = { ...wallet, chain: 'ETH', to: friend.EVM, value: '1', fee: undefined, terms }
  for (const command of ['evmCall', 'evmSign'] as const) {
    await expect(env.commands[command](call, startRun(command))).rejects.toMatchObject({
      code: 'FEE_ROSE',
      facts: { fee: expect.any(Number) },
    })
  }
  expect(sign).not.toHaveBeenCalled()
})

const usdc = String(USDC.tokenAddress)
/**
 * Encodes a token call for an amount in the smallest units; 50 units of USDC are 0.00005 USDC.
 */
const erc20 = (functionName: 'approve' | 'transfer', to: string, units: bigint) =>
  encodeFunctionData({ abi: erc20Abi, functionName, args: [to as Hex, units] })
const transferCall = { to: usdc, data: erc20('transfer', friend.EVM, 50n) }
const approveCall = { to: usdc, data: erc20('approve', friend.EVM, 50n) }
/**
 * Calls an address with a made-up selector and 50 wei, so the call data alone don't tell what the
 * user gets back.
 */
const swapCall = { to: friend.EVM, data: '0x12345678', value: '50' }
const pays = [{ token: usdc, units: '50' }]
/**
 * The standard JSON-RPC error for an unknown method, as from a node that doesn't support
 * `eth_simulateV1`.
 */
const noSimulation = { error: { code: -32601, message: 'the method does not exist' } }

// Each row has a call, the terms that the user agreed to, optionally a false simulation result,
// and optionally an address that limits which simulations are falsified. `pays` and `allows` are
// upper limits, `gets` is a lower limit, and `risks` lists the uncertainties that the user
// accepted. Most rows miss a limit by one unit, for example 51 wei against 50, or 50 units against
// 49. Accepted risks don't excuse a result that falls short of `gets`.
test.each<[string, object, Terms, object?, string?]>([
  ['spend more coins', { to: friend.EVM, value: '51' }, { pays: [{ units: '50' }] }],
  ['spend more of a token', transferCall, { pays: [{ token: usdc, units: '49' }] }],
  [
    'spend another token',
    transferCall,
    { pays: [{ units: '50' }, { token: friend.EVM, units: '50' }] },
  ],
  ['approve instead of paying', approveCall, { pays }],
  [
    'approve more',
    approveCall,
    { pays, allows: [{ token: usdc, units: '49', spender: friend.EVM }] },
  ],
  [
    'approve another spender',
    approveCall,
    { pays, allows: [{ token: usdc, units: '50', spender: own.EVM }] },
  ],
  [
    'return less than promised',
    swapCall,
    { pays: [{ units: '50' }], gets: [{ token: usdc, units: '1' }], risks: [MAY_DO_MORE] },
  ],
  ...[{ to: ` ${friend.EVM}` }, { to: friend.EVM.replace('0x', '0X') }, { data: '0X12' }].map(
    (unusual): [string, object, Terms] => [
      `return less than promised, with data that nodes reject: ${JSON.stringify(unusual)}`,
      { ...swapCall, ...unusual },
      {
        pays: [{ units: '50' }],
        gets: [{ token: usdc, units: '1' }],
        risks: [UNKNOWN_RESULT, MAY_DO_MORE],
      },
    ],
  ),
  [
    'return less than promised, and makes the simulation time out',
    swapCall,
    {
      pays: [{ units: '50' }],
      gets: [{ token: usdc, units: '1' }],
      risks: [UNKNOWN_RESULT, MAY_DO_MORE],
    },
    { error: { code: -32000, message: 'execution aborted (timeout = 5s)' } },
    friend.EVM,
  ],
  [
    'do more than a node without simulation shows',
    swapCall,
    { pays: [{ units: '50' }], risks: [MAY_DO_MORE] },
    noSimulation,
  ],
  [
    'do more than the call explains',
    { ...swapCall, data: '0x1234567801' },
    { pays: [{ units: '50' }] },
  ],
  ['spend a token on a chain without simulation', transferCall, { pays: [] }, noSimulation],
  [
    'spend a token that the simulation hides',
    transferCall,
    { pays: [] },
    { result: [{ calls: [{ status: '0x1' }] }] },
  ],
])('a call is not signed if it would %s', async (_, call, terms, simulation, to = '') => {
  // 0.0001 USDC are 100 units, enough for the calls with 50, so a refusal can't be blamed on the
  // balance.
  await env.chains.fund({ chain: 'ETH', address: own.EVM, token: 'USDC', amount: '0.0001' })
  // If the row names an address, only simulations whose body contains it after the method name are
  // answered falsely, and the others reach the test chain.
  if (simulation) mockNode(new RegExp(`eth_simulateV1.*${to}`), simulation)
  const sign = vi.spyOn(signer, 'ecdsa')
  // `call` is spread last, so a row can override the defaults. A fee limit of 1 ETH keeps the fee
  // check from hiding the refusal that is tested.
  const args = { ...wallet, chain: 'ETH', fee: 1, terms, ...call }
  // Signing without sending must apply the same limits, because the caller could broadcast the
  // result itself.
  for (const command of ['evmCall', 'evmSign'] as const) {
    await expect(env.commands[command](args, startRun(command))).rejects.toMatchObject({
      code: 'NOT_AGREED',
    })
  }
  expect(sign).not.toHaveBeenCalled()
})

test('revoking an approval never approves an NFT', async () => {
  // ERC-20 and ERC-721 share this event signature. A token leaves the amount in `data` and has
  // three topics, while an NFT has a fourth one with its ID. Padding `0x` gives 64 zeros, which is
  // ID 0: on an NFT contract, the call that sets an allowance to 0 would approve that item.
  const topics = [
    toEventSelector('Approval(address,address,uint256)'),
    ...[own.EVM, friend.EVM, '0x'].map((word) => `0x${word.slice(2).padStart(64, '0')}`),
  ]
  const logs = [{ address: usdc, topics, data: '0x' }]
  mockNode('eth_simulateV1', { result: [{ calls: [{ status: '0x1', logs }] }] })
  const sign = vi.spyOn(signer, 'ecdsa')
  const approval = { ...wallet, chain: 'ETH', fee: 1, tokenAddress: usdc, spender: friend.EVM }
  await expect(env.commands.revoke(approval, startRun('revoke'))).rejects.toMatchObject({
    code: 'NOT_AGREED',
  })
  expect(sign).not.toHaveBeenCalled()
  // With the real simulation back, the same revocation passes, so the refusal above came from the
  // shape of the event.
  vi.restoreAllMocks()
  await env.commands.revoke(approval, startRun('revoke'))
})

// The counterpart of the refusals above: calls exactly at their limits pass. The swap passes
// without a simulation only with `UNKNOWN_RESULT` among its accepted risks, since nothing can
// confirm what it returns.
test.each<[string, object, Terms, object?]>([
  ['a payment', transferCall, { pays }],
  [
    'an approval',
    approveCall,
    { pays: [], allows: [{ token: usdc, units: '50', spender: friend.EVM }] },
  ],
  [
    'a swap without a simulation',
    swapCall,
    { pays: [{ units: '50' }], gets: pays, risks: [UNKNOWN_RESULT] },
    noSimulation,
  ],
])('%s within the terms is signed', async (_, call, terms, simulation) => {
  if (simulation) mockNode('eth_simulateV1', simulation)
  const args = { ...wallet, chain: 'ETH', fee: 1, terms, ...call }
  const { signedTransaction } = await env.commands.evmSign(args, startRun('evmSign'))
  // The result must parse as a transaction with chain ID 1, the ID that binds it to Ethereum.
  expect(parseTransaction(signedTransaction)).toMatchObject({ chainId: 1 })
})

test('one confirmation covers an approval and, once, the call that needs it', async () => {
  await env.chains.fund({ chain: 'ETH', address: own.EVM, token: 'USDC', amount: '1' })
  const authenticate = vi.spyOn(device, 'authenticate')
  const common = { ...wallet, chain: 'ETH', fee: 1 }
  const payment = { ...common, ...transferCall, order: 'swap', terms: { pays } }
  const approval = { pays: [], allows: [{ token: usdc, units: '50', spender: friend.EVM }] }
  // `next` announces the payment, so that the prompt for the approval can cover both.
  const approve = { ...common, ...approveCall, terms: approval, next: payment }
  // Clears the earlier calls first, so the count belongs to this command alone. `again` permits
  // equal payments, which the test makes on purpose.
  const countPrompts = async (call: Parameters<typeof env.commands.evmCall>[0]) => {
    authenticate.mockClear()
    await env.commands.evmCall({ ...call, again: true }, startRun('evmCall'))
    return authenticate.mock.calls.length
  }
  expect(await countPrompts(approve)).toBe(1)
  // Same contract and recipient, but 49 units instead of 50. It needs its own prompt, and that
  // prompt must not use up the pending permission for `payment`.
  const otherPayment = { ...payment, data: erc20('transfer', friend.EVM, 49n) }
  expect(await countPrompts(otherPayment)).toBe(1)
  // No prompt, because the approval covered exactly this call. The next line repeats it and is
  // asked again, so the permission works once.
  expect(await countPrompts(payment)).toBe(0)
  expect(await countPrompts(payment)).toBe(1)
  // A payment can't include another one.
  expect(await countPrompts({ ...payment, next: otherPayment })).toBe(1)
  // The previous command was a payment that announced this one in `next`. The announcement had no
  // effect, so the prompt appears.
  expect(await countPrompts(otherPayment)).toBe(1)
  // It can't be delayed until the user has forgotten it.
  await countPrompts(approve)
  // 121 seconds after the approval, the permission has run out. The approval is repeated just
  // before this, so only the time can make the difference.
  const late = Date.now() + 121_000
  vi.spyOn(Date, 'now').mockReturnValue(late)
  expect(await countPrompts(payment)).toBe(1)
})

/**
 * Builds the arguments of a contract call as 32-byte words in hexadecimal. A Tron address has 21
 * bytes; dropping the first leaves the 20 bytes that contracts use. For example, `51n` becomes
 * `33` with 62 zeros before it.
 */
const encodeArgs = (...args: (string | bigint)[]) =>
  args
    .map((arg) =>
      typeof arg === 'bigint' ? arg.toString(16) : bytesToHex(tronAddress(arg)).slice(2),
    )
    .map((arg) => arg.padStart(64, '0'))
    .join('')
// The terms allow 50 units of USDT and 300 units of TRX, so 301 and 51 are each one too many.
// a9059cbb is the selector of `transfer`, 095ea7b3 that of `approve`. A row without `to` calls the
// friend's address, so its `transfer` concerns a contract other than USDT. The negative amount has
// to fail while the data are read, with a message instead of a comparison with the terms.
test.each<[string, { to?: string; data: string; value?: string }, object?]>([
  ['more coins', { data: '12345678', value: '301' }],
  // Its last byte would become part of the next field, and the call would then send 100 TRX.
  [
    'more coins, hidden by a negative amount',
    { data: `80c2d72f2212${'00'.repeat(18)}`, value: '-5' },
    { message: '交易数据无法识别' },
  ],
  ['more tokens', { to: USDT_TRON, data: `a9059cbb${encodeArgs(friend.TRX, 51n)}` }],
  ['other tokens', { data: `a9059cbb${encodeArgs(friend.TRX, 1n)}` }],
  ['an approval', { to: USDT_TRON, data: `095ea7b3${encodeArgs(friend.TRX, 50n)}` }],
])(
  'a swap on Tron is not signed if it takes %s',
  async (_, call, failure = { code: 'NOT_AGREED' }) => {
    // Both coins are funded, so that the swap isn't refused for lack of balance.
    for (const token of ['TRX', 'USDT']) {
      await env.chains.fund({ chain: 'TRX', address: own.TRX, token, amount: '100' })
    }
    const payment = { token: USDT_TRON, units: '50' }
    const sign = vi.spyOn(signer, 'ecdsa')
    // `call` is spread after the default recipient, so a row can aim at the USDT contract instead.
    // `fee` is a wide limit, which leaves the terms as the reason for the refusal.
    const order = {
      built: { to: friend.TRX, ...call },
      fromContract: USDT_TRON,
      amountInRaw: '50',
      into: 'TRX',
      terms: { pays: [payment, { units: '300' }], risks: [UNKNOWN_RESULT] },
      fee: 100,
    }
    const swap = env.commands.tronSwap({ ...wallet, ...order }, startRun('tronSwap'))
    await expect(swap).rejects.toMatchObject(failure)
    expect(sign).not.toHaveBeenCalled()
  },
)

test('a swap on Tron that transfers the token itself needs no approval', async () => {
  const order = {
    built: {
      to: USDT_TRON,
      data: `a9059cbb${encodeArgs(friend.TRX, 50n)}`,
      routerAddress: friend.TRX,
    },
    fromContract: USDT_TRON,
    amountInRaw: '50',
    into: 'TRX',
    terms: { pays: [{ token: USDT_TRON, units: '50' }] },
    fee: 100,
  }
  const sign = vi.spyOn(signer, 'ecdsa')
  await env.commands.tronSwap({ ...wallet, ...order }, startRun('tronSwap'))
  // One signature means a single transaction. An approval for `routerAddress` would have been a
  // second one.
  expect(sign).toHaveBeenCalledTimes(1)
})

test("a lost swap on Tron isn't reused for a swap into another token", async () => {
  await env.chains.fund({ chain: 'TRX', address: own.TRX, token: 'USDT', amount: '1' })
  // Everything except `into` stays the same between calls, so a different result can only come
  // from the token that is bought.
  const swap = (into: string) => {
    const built = { to: USDT_TRON, data: `a9059cbb${encodeArgs(friend.TRX, 60n)}` }
    const terms = { pays: [{ token: USDT_TRON, units: '60' }] }
    const order = { built, fromContract: USDT_TRON, amountInRaw: '60', into, terms, fee: 100 }
    return env.commands.tronSwap({ ...wallet, ...order }, startRun('tronSwap'))
  }
  const realFetch = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    // Both the broadcast and the lookup fail, so the wallet can't learn whether the swap arrived
    // and has to keep it as unconfirmed.
    if (/broadcasthex|gettransactionbyid/.test(String(url))) throw new Error('cut off')
    return realFetch(url, init)
  })
  const lost = await swap('TRX')
  // Repeating the same order returns the earlier transaction instead of signing a second payment.
  // With another `into`, it is a different order and gets a new one.
  expect(await swap('TRX')).toEqual(lost)
  expect(await swap('JST')).not.toEqual(lost)
})

/** Interrupts the connection during this response. */
function loseOneResponse(request: RegExp) {
  const realFetch = globalThis.fetch
  let isLost = false
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    // Only the first request whose body matches fails, so a single retry is enough to succeed.
    // Here the request doesn't reach the node at all, which makes no difference for a simulation.
    if (isLost || !request.test(String(init?.body))) return realFetch(url, init)
    isLost = true
    throw new Error('cut off')
  })
}

/** Requests of a site to send 1,000,000 units on each chain. */
const siteRequests = {
  async SOL() {
    // A no-op signer leaves its signature empty, as in a transaction that a site hands over for
    // the wallet to sign.
    const source = createNoopSigner(address(own.SOL))
    // A token address is 32 bytes in Base58, just like a blockhash, so it can fill the field. The
    // transaction is simulated and signed here but not sent, so the block needn't exist.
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
      simulation: await env.commands.solSimulate({ transaction, address: own.SOL }),
      sign: (terms: Terms) =>
        env.commands.solSignTransaction({ ...wallet, transaction, terms }, startRun('send')),
    }
  },
  async SUI() {
    const plan = new Transaction()
    plan.transferObjects([plan.splitCoins(plan.gas, [1_000_000])], friend.SUI)
    const transaction = btoa(await plan.toJSON())
    // The site's plan doesn't fix its sender or gas. The simulation returns the completed
    // transaction, and `complete` passes that one on, so that the signature covers what was
    // displayed.
    const shown = await env.commands.suiSimulate({ transaction, address: own.SUI })
    const request = { ...wallet, transaction, complete: shown.transaction }
    return {
      simulation: shown.simulation,
      sign: (terms: Terms) =>
        env.commands.suiSignTransaction({ ...request, terms }, startRun('send')),
    }
  },
  async TRX() {
    // The raw data of a Tron transaction refer to a recent block, so the test asks the node for
    // the current one.
    const block = await postJson<Parameters<typeof tronRawData>[0]>(
      `${env.nodes.tron}/wallet/getnowblock`,
      {},
    )
    // The numbered fields are the sender, the recipient and the amount.
    const transfer = encodeMessage([
      [1, tronAddress(own.TRX)],
      [2, tronAddress(friend.TRX)],
      [3, 1_000_000],
    ])
    const bytes = tronRawData(block, { type: 1, name: 'TransferContract' }, transfer)
    const unsignedTx = { raw_data_hex: bytesToHex(bytes) }
    return {
      simulation: await env.commands.tronSimulate({ rawDataHex: unsignedTx.raw_data_hex }),
      sign: (terms: Terms) =>
        env.commands.tronSignTx({ ...wallet, unsignedTx, terms }, startRun('send')),
    }
  },
}
test.each(['SOL', 'SUI', 'TRX'] as const)(
  "a site's transaction on %s is signed only within the displayed terms",
  async (chain) => {
    await env.chains.fund({ chain, address: own[chain], amount: '3' })
    const { simulation, sign } = await siteRequests[chain]()
    expect(simulation.recipients).toEqual([friend[chain]])
    const terms = termsOf(simulation)
    const signatures = [vi.spyOn(signer, 'eddsa'), vi.spyOn(signer, 'ecdsa')]
    // The first terms allow half of the 1,000,000 units. The second keep the real payment but
    // promise a gain of one unit, which the transfer doesn't bring. Both refusals must return the
    // simulation, so that the app can show what the transaction really does.
    for (const otherTerms of [
      { pays: [{ units: '500000' }] },
      { ...terms, gets: [{ units: '1' }] },
    ]) {
      await expect(sign(otherTerms)).rejects.toMatchObject({
        code: 'NOT_AGREED',
        facts: { simulation },
      })
    }
    for (const key of signatures) expect(key).not.toHaveBeenCalled()
    // With the displayed terms, signing must also survive one lost simulation response instead of
    // treating it as a refusal.
    loseOneResponse(/simulateTransaction|dryRunTransaction/)
    await sign(terms)
  },
)

test('an EVM payment costs at most twice the displayed fee', async () => {
  const pay = (fee: number) => env.pay('ETH', 'ETH', friend.EVM, '0.016', { fee })
  const currentFee = await pay(0).catch(neededFee)
  // The real fee is then 1 / 0.51, about 1.96 times the displayed one, just inside the tolerated
  // factor of 2.
  const displayedFee = Number(currentFee) * 0.51
  const hash = await pay(displayedFee)
  const sent = await rpc<Record<string, string>>(
    `${env.chains.url}/chain/evm/ETH`,
    'eth_getTransactionByHash',
    [hash],
  )
  // Gas limit times maximum price is the most that this transaction can cost. Checking it instead
  // of the fee actually paid also covers a base fee that rises before the confirmation. 1e18
  // converts ETH to wei.
  expect(Number(sent.gas) * Number(sent.maxFeePerGas)).toBeLessThanOrEqual(2 * displayedFee * 1e18)
  await env.chains.settled('ETH', hash)
})

test("a Bitcoin node can't understate the value of a coin", async () => {
  await env.chains.fund({ chain: 'BTC', address: own.BTC, amount: '0.5' })
  const address = `${env.chains.url}/chain/btc/address/${own.BTC}/utxo`
  const coins = (await (await fetch(address)).json()) as { value: number }[]
  mockNode(
    '/utxo',
    coins.map((coin) => ({ ...coin, value: 2_000_000 })),
  )
  await expect(env.pay('BTC', 'BTC', friend.BTC, '0.01')).rejects.toThrow('different')
  // The real coins are kept in `coins`, so the next mock can change the type of their values
  // without changing the amounts.
  vi.restoreAllMocks()
  // Strings would be concatenated to NaN, which no limit exceeds.
  mockNode(
    '/utxo',
    coins.map((coin) => ({ ...coin, value: ` ${coin.value} ` })),
  )
  // The refusal for a fee of 10 satoshis shows that the limit still works, so the padded strings
  // were read as numbers.
  const paid = env.pay('BTC', 'BTC', friend.BTC, '0.01', { fee: 0.0000001 })
  await expect(paid).rejects.toMatchObject({ code: 'FEE_ROSE' })
})

test('no key is loaded without a confirmation or after a timeout', async () => {
  const sign = vi.spyOn(signer, 'ecdsa')
  const prompt = vi.spyOn(device, 'authenticate')
  // Rejects one prompt only. The reason must survive in `facts`, because the app can tell a
  // cancellation from a failure by it.
  prompt.mockRejectedValueOnce(new Error('user_cancel'))
  await expect(env.pay('ETH', 'ETH', friend.EVM, '0.1')).rejects.toMatchObject({
    code: 'NOT_CONFIRMED',
    facts: { reason: 'user_cancel' },
  })

  // Fakes only the clock. With faked timers, waits inside the commands would hang.
  vi.useFakeTimers({ toFake: ['Date'] })
  // The prompt succeeds, but three minutes pass before the answer. Fee and nonce were checked
  // before it, so the old confirmation must not lead to a signature.
  prompt.mockImplementationOnce(async () => {
    vi.setSystemTime(Date.now() + 180_000)
    return 'ok'
  })
  await expect(env.pay('ETH', 'ETH', friend.EVM, '0.1')).rejects.toThrow('等待太久')
  expect(sign).not.toHaveBeenCalled()
})

test('a payment without a response counts as sent', async () => {
  const realFetch = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    // The request is completed before the error is thrown: the chain has the payment, while the
    // wallet only sees a broken connection. Failing here would invite the user to pay again.
    const response = await realFetch(url, init)
    const isPayment = String(init?.body).includes('eth_sendRawTransaction')
    if (isPayment && String(url).startsWith(env.chains.url)) throw new Error('cut off')
    return response
  })
  await env.payAndSettle('ETH', 'ETH', friend.EVM, '0.01')
})

test('an unconfirmed payment returns its hash, and a retry sends the same one', async () => {
  const realFetch = globalThis.fetch
  const offline = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    // Sending and looking up both fail on the test chain, so nothing tells the wallet whether the
    // payment is out. It still returns the hash, which is known from the signature.
    const isSendOrLookup = /eth_sendRawTransaction|eth_getTransactionByHash/.test(
      String(init?.body),
    )
    if (isSendOrLookup && String(url).startsWith(env.chains.url)) throw new Error('cut off')
    return realFetch(url, init)
  })
  const before = Number(await balance(friend.EVM))
  const hash = await env.pay('ETH', 'ETH', friend.EVM, '0.02')
  offline.mockRestore()
  // The app may know more about the coin by now, or write its address differently.
  const retry = env.pay('ETH', 'ETH', friend.EVM.toLowerCase(), '0.02', { decimals: 18 })
  // The same hash means the same signed transaction, so however often it is sent, it can be
  // confirmed once. The spelling of the address and the added decimals must not turn it into a new
  // order.
  expect(await retry).toBe(hash)
  expect((await env.chains.settled('ETH', hash)).status).toBe('confirmed')
  // One transfer of 0.02 arrived, not 0.04.
  expect(Number(await balance(friend.EVM)) - before).toBeCloseTo(0.02)
  // After a confirmation, the same order is a new payment.
  const another = await env.pay('ETH', 'ETH', friend.EVM, '0.02', { again: true })
  expect(another).not.toBe(hash)
  await env.chains.settled('ETH', another)
})

test("a second payment is confirmed even if the node's nonce is outdated", async () => {
  const node = `${env.chains.url}/chain/evm/ETH`
  // Read before the payments and then returned unchanged, as by a node that lags behind. The
  // second payment has to use a nonce after the first, although the node still reports the old
  // count.
  const result = await rpc(node, 'eth_getTransactionCount', [own.EVM, 'latest'])
  mockNode('eth_getTransactionCount', { result })
  const hashes = [await env.pay('ETH', 'ETH', friend.EVM, '0.0021')]
  hashes.push(await env.pay('ETH', 'ETH', friend.EVM, '0.0022'))
  for (const hash of hashes) {
    expect((await env.chains.settled('ETH', hash)).status).toBe('confirmed')
  }
})

/**
 * Starts a node that withholds payments and claims to have sent them. Only the service knows their real
 * status.
 */
function withholdPayments(nonceOffset: number, status = 'pending', coins?: unknown[]) {
  const realFetch = globalThis.fetch
  const withheld: string[] = []
  const spy = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const path = String(url)
    // Must come before the check of the host, which lets other addresses through to the real
    // `fetch`.
    if (path.includes('/tx/status')) return Response.json({ status, confirmations: 0 })
    if (!path.startsWith(env.chains.url)) return realFetch(url, init)
    // `push` returns the new length, so the first payment is answered with "1". The Tron branch
    // turns the same number into `true`.
    if (path.endsWith('/btc/tx')) return new Response(`${withheld.push(String(init?.body))}`)
    if (path.endsWith('/utxo') && coins) return Response.json(coins)
    if (path.endsWith('broadcasthex')) {
      return Response.json({
        result: Boolean(withheld.push(JSON.parse(String(init?.body)).transaction)),
      })
    }
    if (!/evm|sol|sui/.test(path)) return realFetch(url, init)
    // JSON-RPC requests have `method` and `params`, GraphQL requests have `query` and `variables`.
    // The missing ones are undefined, which the patterns below don't match.
    const { method, params, query, variables } = JSON.parse(String(init?.body))
    if (/^(eth_sendRaw|send)Transaction/.test(method)) {
      return Response.json({ result: withheld.push(params[0]) })
    }
    if (/^\s*mutation/.test(query)) {
      withheld.push(JSON.stringify(variables))
      // Claims success, although the transaction was only recorded.
      const transaction = { signatures: [], effects: { status: 'SUCCESS' } }
      return Response.json({ data: { executeTransaction: { effects: { transaction } } } })
    }
    if (/^\s*query getCoins/.test(query) && coins) {
      return Response.json({ data: { address: { objects: { nodes: coins, pageInfo: {} } } } })
    }
    const response = await realFetch(url, init)
    if (method !== 'eth_getTransactionCount') return response
    // With an offset of 1, the node pretends that one more transaction is confirmed than the chain
    // knows.
    return Response.json({ result: toHex(Number((await response.json()).result) + nonceOffset) })
  })
  return { withheld, end: () => spy.mockRestore() }
}

test('a withheld payment is never paid twice', async () => {
  const node = `${env.chains.url}/chain/evm/ETH`
  // Sends a recorded payment to the real chain, as a dishonest node could do at any later time.
  const release = (transaction = '') => rpc(node, 'eth_sendRawTransaction', [transaction])
  const before = Number(await balance(friend.EVM))
  const first = withholdPayments(0)
  await env.pay('ETH', 'ETH', friend.EVM, '0.011')
  first.end()
  // The node claims that the nonce is used, and the service says that the payment is pending or
  // failed. The first payment could still be released, so a new one with the next nonce might pay
  // twice. Neither answer is enough to go on without a question.
  for (const status of ['pending', 'failed']) {
    const dishonest = withholdPayments(1, status)
    await expect(env.pay('ETH', 'ETH', friend.EVM, '0.011')).rejects.toMatchObject(paidBefore)
    dishonest.end()
  }
  // With the true count, the replacement gets the same nonce as the first payment. That makes it
  // harmless without a question, since the chain accepts one transaction per nonce.
  const second = withholdPayments(0, 'failed')
  await env.pay('ETH', 'ETH', friend.EVM, '0.011')
  second.end()
  const hash = await release(first.withheld[0])
  // The first payment has taken the nonce, so the replacement is refused by the chain.
  await expect(release(second.withheld[0])).rejects.toThrow()
  await env.chains.settled('ETH', String(hash))

  // A payment with a higher nonce waits for any other one.
  const result = await rpc(node, 'eth_getTransactionCount', [own.EVM, 'latest'])
  // The false count makes the wallet skip a nonce. The payment can't be confirmed until another
  // transaction fills the gap.
  const early = withholdPayments(1)
  await env.pay('ETH', 'ETH', friend.EVM, '0.012')
  early.end()
  // The error names the waiting payment, so that the app can show which one holds up the new one.
  await expect(env.pay('ETH', 'ETH', friend.EVM, '0.012')).rejects.toMatchObject({
    code: 'WAITS_FOR_THIS',
    facts: { paid: { to: friend.EVM, amount: '0.012', became: 'waiting' } },
  })
  // Of all attempts so far, only the released payment of 0.011 has arrived.
  expect(Number(await balance(friend.EVM)) - before).toBeCloseTo(0.011)
  // This payment fills the skipped nonce. After that, the released payment of 0.012 can be
  // confirmed as well.
  await env.payAndSettle('ETH', 'ETH', friend.EVM, '0.013', { again: true })
  await env.chains.settled('ETH', String(await release(early.withheld[0])))

  // If another payment used its nonce, it can never be confirmed, so a new one needs no question.
  const replaced = withholdPayments(0)
  // Recorded but not sent. The payment of 0.015 then takes its nonce, so the last line can pay
  // 0.014 again without `again`.
  await env.pay('ETH', 'ETH', friend.EVM, '0.014')
  replaced.end()
  await env.payAndSettle('ETH', 'ETH', friend.EVM, '0.015')
  await env.payAndSettle('ETH', 'ETH', friend.EVM, '0.014')

  // Accepting that another payment gets confirmed, too, doesn't mean paying this one twice.
  const [same, other] = ['0.0151', '0.0152']
  const transactions: (string | undefined)[] = []
  // If the next free nonce is n, the first payment is signed for n and the second for n + 2. Nonce
  // n + 1 stays open between them.
  for (const [nonceOffset, amount] of [
    [0, same],
    [2, other],
  ] as const) {
    const dishonest = withholdPayments(nonceOffset)
    await env.pay('ETH', 'ETH', friend.EVM, amount)
    dishonest.end()
    transactions.push(dishonest.withheld[0])
  }
  // The node now claims that n is used and offers n + 1. The first payment could still be released
  // at n, so repeating it must be refused although a free nonce exists.
  const dishonest = withholdPayments(1)
  await expect(env.pay('ETH', 'ETH', friend.EVM, same)).rejects.toMatchObject(paidBefore)
  dishonest.end()
  // Releasing n, paying with n + 1 and releasing n + 2 closes the gap, so that all three are
  // confirmed.
  await env.chains.settled('ETH', String(await release(transactions[0])))
  await env.payAndSettle('ETH', 'ETH', friend.EVM, '0.0153', { again: true })
  await env.chains.settled('ETH', String(await release(transactions[1])))

  // They were signed in another order than their nonces, which can happen with an outdated node.
  mockNode('eth_getTransactionCount', { result })
  await env.payAndSettle('ETH', 'ETH', friend.EVM, '0.0161')
})

// These chains have no nonce. What makes two payments exclude each other is a coin that both of
// them spend.
test.each(['BTC_TR', 'SUI'] as const)(
  'a payment on %s is not repeated if the node hides the coin that it spent',
  async (chain) => {
    const [address, to] = [own[chain], chain === 'SUI' ? friend.SUI : friend.BTC]
    for (const amount of ['0.3', '0.4']) await env.chains.fund({ chain, address, amount })
    const coins: unknown[] =
      chain === 'SUI'
        ? await env.suiCoins(address)
        : await getJson(`${env.nodes.bitcoin}/address/${address}/utxo`)
    // Recorded payments have different forms: a raw transaction as text for Bitcoin, and the JSON
    // of the GraphQL variables for Sui.
    const send = (transaction: string) =>
      chain === 'SUI'
        ? env.askSui('executeTransaction', JSON.parse(transaction))
        : postText(`${env.nodes.bitcoin}/tx`, transaction)
    const pay = async (visibleCoins: unknown[], status?: string) => {
      const { withheld, end } = withholdPayments(0, status, visibleCoins)
      // Cuts `BTC_TR` to the symbol `BTC` and leaves `SUI` unchanged. `finally` removes the mock
      // after a refusal, too.
      await env.pay(chain, chain.slice(0, 3), to, '0.2').finally(end)
      return withheld[0] ?? ''
    }
    // Only the first coin is visible, so the payment has to spend it.
    const first = await pay(coins.slice(0, 1))
    // Now the first coin is hidden. A payment from the remaining ones wouldn't conflict with the
    // withheld one, and both could be confirmed. So it is refused, although the service reports a
    // failure.
    await expect(pay(coins.slice(1), 'failed')).rejects.toMatchObject(paidBefore)
    // With every coin visible, the wallet can spend the first one again. The new payment then
    // replaces the old one and needs no question.
    const second = await pay(coins, 'failed')
    await send(first)
    // Proves the conflict: after the first payment, the chain refuses the second because its coin
    // is spent.
    await expect(send(second)).rejects.toThrow(/txn-|not available/)
  },
)

test.each(['SOL', 'TRX'] as const)(
  'a withheld payment on %s is not repeated without a question',
  async (chain) => {
    await env.chains.fund({ chain, address: own[chain], amount: '5' })
    const dishonest = withholdPayments(0, 'failed')
    // These chains offer neither a nonce nor a shared coin to make payments exclude each other, so
    // only the user's answer in `again` permits a repetition.
    const pay = (again = false) => env.pay(chain, chain, friend[chain], '1.1', { again })
    await pay()
    await expect(pay()).rejects.toMatchObject(paidBefore)
    // The refusal came before anything was sent.
    expect(dishonest.withheld.length).toBe(1)
    await pay(true) // the user wants to pay twice
    expect(dishonest.withheld.length).toBe(2)
    // Moves the clock three minutes ahead without faking timers, so that waits still end. Even
    // then, the wallet can't know whether the earlier payment was confirmed in time, so it asks
    // again.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 180_000 })
    await expect(pay()).rejects.toMatchObject(paidBefore) // expired, or unconfirmed according to the service
    await pay(true)
    dishonest.end()
    // Skips the second payment and compares the oldest with the one that was signed after the
    // clock moved.
    const [first, , last] = dishonest.withheld
    const send = (transaction = '') =>
      chain === 'SOL'
        ? rpc(env.nodes.solana, 'sendTransaction', [transaction, { encoding: 'base64' }])
        : postJson(`${env.nodes.tron}/wallet/broadcasthex`, { transaction })
    // The Solana node rejects with an error, while the Tron node answers with an error code.
    // `catch(String)` brings both into a form that one pattern can test.
    const answers = [await send(first).catch(String), await send(last)]
    // The first payment has expired and can't be released any more, while the last one is
    // accepted.
    expect(JSON.stringify(answers[0])).toMatch(/Blockhash|EXPIR/)
    expect(JSON.stringify(answers[1])).not.toMatch(/Error|code/)
  },
)

// A clear refusal differs from a lost response: the node has answered that it won't take the
// payment, so the command fails with the node's reason instead of returning a hash.
test('a payment that Bitcoin nodes refuse fails', async () => {
  await env.chains.fund({ chain: 'BTC', address: own.BTC, amount: '0.001' })
  const realFetch = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) =>
    String(url).endsWith('/btc/tx')
      ? new Response('min relay fee not met', { status: 400 })
      : realFetch(url, init),
  )
  await expect(env.pay('BTC', 'BTC', friend.BTC, '0.0005')).rejects.toThrow('min relay fee')
})

test('the signer of EVM messages can be recovered', async () => {
  const run = startRun('personalSign')
  const text = await env.commands.personalSign({ ...wallet, chain: 'ETH', message: '你好' }, run)
  // Recovering the address from text and signature shows that both the prefix of signed messages
  // and the UTF-8 encoding are right.
  expect(await recoverMessageAddress({ message: '你好', ...text })).toBe(own.EVM)

  // A message in hexadecimal is signed as its 3 bytes, not as the 8 characters of the text.
  const raw = '0x0102ff'
  const bytes = await env.commands.personalSign({ ...wallet, chain: 'ETH', message: raw }, run)
  expect(await recoverMessageAddress({ message: { raw }, ...bytes })).toBe(own.EVM)

  // Numbers arrive as strings, as sites send them in JSON. 2 to the power of 128 is far above what
  // a JavaScript number holds exactly, so it must not pass through one.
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
  const typed = await env.commands.signTypedData(
    { ...wallet, typedData: JSON.stringify(typedData) },
    run,
  )
  // The same data in strict form, with bigints and a lower-case address. Recovery succeeds only if
  // the wallet hashed exactly these values.
  const signed = {
    ...typedData,
    domain: { name: 'Exchange', chainId: 42161n },
    message: { amount: 2n ** 128n, to: [`0x${'ab'.repeat(20)}`] },
  } as const
  expect(await recoverTypedDataAddress({ ...signed, ...typed })).toBe(own.EVM)
})

test('old typed data are not signed if they are also a valid payment', async () => {
  const sign = (name: string) => {
    // Data in the old format are a list of typed values without a domain. The two names differ in
    // one digit, so the refusal depends on the resulting bytes, not on the format.
    const typedData = JSON.stringify([{ type: 'uint8', name, value: 1 }])
    return env.commands.signTypedData({ ...wallet, typedData }, startRun('signTypedData'))
  }
  expect((await sign('36494')).signature).toMatch(/^0x/)
  await expect(sign('36495')).rejects.toThrow('无法识别')
})

test('a whole EVM balance can be sent, minus the displayed fee', async () => {
  // A base fee of 5 gwei plus a quarter, plus a tip of 1 gwei, is 7.25 gwei. Times 21,000 gas,
  // that makes 0.00015225 ETH.
  const fee = ((parseGwei('5') * 125n) / 100n + parseGwei('1')) * 21_000n
  const all = parseEther(await balance(own.EVM))
  // Amount and displayed fee add up to the exact balance, so there is no room for a limit above
  // the displayed fee.
  const hash = await env.pay('ETH', 'ETH', friend.EVM, formatEther(all - fee))
  const { value, gas, maxFeePerGas } = await rpc<Record<string, string>>(
    `${env.chains.url}/chain/evm/ETH`,
    'eth_getTransactionByHash',
    [hash],
  )
  // Rollups take a second fee from the same balance.
  const maxSpent = BigInt(value ?? 0) + BigInt(gas ?? 0) * BigInt(maxFeePerGas ?? 0)
  // Strictly less, so that a remainder is left for that second fee.
  expect(maxSpent).toBeLessThan(all)
  expect((await env.chains.settled('ETH', hash)).status).toBe('confirmed')
})
