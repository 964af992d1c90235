/*
 * Tests how swaps are quoted, checked and signed, with a fake service and a fake bridge to the
 * keys. An order from `orderOf` and a built transaction go through `run` to `executeSwap`, and
 * what reaches the mocked `mpc2.call` for signing lands in `signed`, in order. `simulation`, the
 * routers and the allowance answers are shared, so a test must set them before it starts the swap.
 * The clock is fake, so the wait for an approval ends when `run` moves it.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import {
  type SimulationResult,
  UNKNOWN_RESULT,
  unknownResult,
} from '../../../workers/chains/simulationResult'
import { isWithinTerms, type Terms } from '../../../workers/chains/terms'
import { mpc2 } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/session'
import { Gas, Swap, SwapAgg, type SwapBuild } from '../../api/wallet'
import { addressWord } from '../../chains/addressWord'
import { loadChainCodecs } from '../../chains/chainCodecs'
import { swapChains } from '../../chains/swapChains'
import { Alert } from '../../platform/alert'
import { padUint } from '../../wallet/padUint'
import { executeSwap, findSafeRoute, quoteSwap, type SwapOrder } from './engine'

// The fourth argument of the first router's method points to the recipient, which is the second word there.
const ROUTERS = `
  EVM=0xb0/abcdef01/chain:0/token:1/least:2/to:3.1
  BSC=0xbb
  TRX=T/abcdef01/token:1/least:2/to:6
  SOL=Bridge/01/to:9.20`
/**
 * `vi.mock` is moved above the imports, so the object that its factory uses must be hoisted too.
 */
const build = vi.hoisted(() => ({ swapRouters: '' }))
vi.mock('../../platform/settings', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  // A getter reads the setting at each access, so a test can change the routers after the modules
  // are loaded.
  get swapRouters() {
    return build.swapRouters
  },
}))

/**
 * The 6 decimals agree with the mocked `tokenDecimals`, so the order's 2.5 counts 2500000 units,
 * which is 2625a0 in hex.
 */
const CAKE = { symbol: 'CAKE', address: '0xA1', decimals: 6 }
const wallet = {
  id: 7,
  hasLocalShare: true,
  addresses: { EVM: '0x01', SOL: 'So1', TRX: 'Tr1' },
  keyAddresses: ['0x01', 'So1', 'Tr1'],
} as unknown as WalletRecord
const route = { route_id: 'r', kind: 'evm_tx', provider: 'x' }
/**
 * Word 3 holds the offset 5 * 32 = 160, which leads to word 5, and the second word there is word
 * 6, the recipient. That fits both `to:3.1` and `to:6` above. The minimum, 1n << 200n, is far
 * above the amounts expected here.
 */
const callFor = (recipient: bigint | string, chain = 56, token = '0xDa1') =>
  `0xabcdef01${[chain, token, 1n << 200n, 5 * 32, '0x01', 7, recipient].map(padUint).join('')}`
const data = callFor('0x01')
const evmBuild = { kind: 'evm_tx', to: '0xb0', data, gas: 100_000, routerAddress: '0xbb' }

/** The result of the simulation, or undefined if there is none. */
let simulation: SimulationResult | undefined
/**
 * Holds approvals as well as swaps. Its length numbers the hashes, so a swap after one approval
 * returns `hash2`.
 */
let signed: { command: string; args: Record<string, unknown> }[]
let steps: string[]

beforeAll(loadChainCodecs) // loading them needs the real clock
beforeEach(() => {
  vi.useFakeTimers()
  signed = []
  steps = []
  simulation = undefined
  build.swapRouters = ROUTERS
  vi.spyOn(mpc2, 'call').mockImplementation((async (
    command: string,
    args: Record<string, unknown>,
  ) => {
    if (command === 'tokenDecimals') return { decimals: 6 }
    if (command === 'evmSimulate') {
      if (!simulation) throw new Error('cut off')
      return simulation
    }
    // Any other command counts as a signature. The answer has both `txHash` and `txid`, since a
    // Tron swap returns the latter as its hash.
    signed.push({ command, args })
    return { txHash: `hash${signed.length}`, txid: 'tron' }
  }) as never)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const orderOf = (changed: Partial<SwapOrder>): SwapOrder => ({
  route,
  fromTok: CAKE,
  toTok: { symbol: 'DAI', address: '0xDa1' },
  slippageBps: 100,
  fromChain: 'BSC',
  toChain: 'BSC',
  amountIn: '2.5',
  wallet,
  user: { id: 1, email: '' },
  fromAddress: '0x01',
  solAddr: 'So1',
  ...changed,
})

/**
 * Executes an order for which the service builds `built`. A failed swap rejects here too, so tests
 * can expect its error from `run`.
 */
async function run(built: SwapBuild, order: Partial<SwapOrder> = {}) {
  const build = vi.spyOn(SwapAgg, 'build').mockResolvedValue({ built })
  const done = executeSwap(orderOf(order), {
    t: (text) => text,
    onStatus: (text) => steps.push(text),
  })
  done.catch(() => {}) // checked below
  // Longer than the 12 polls of 5 seconds, 60 in total, after which an approval is given up.
  await vi.advanceTimersByTimeAsync(90_000)
  return { answer: await done, recipient: build.mock.calls[0]?.[0].recipient }
}

/**
 * Gives the answers one after another and then repeats the last, so a single '0' means an
 * allowance that never rises.
 */
const allowances = (...answers: string[]) =>
  vi.spyOn(Swap, 'allowance').mockImplementation(async () => ({
    allowance: answers.length > 1 ? answers.shift() : answers[0],
  }))

test('exactly the paid amount is approved, and the swap waits for the approval', async () => {
  // The first answer is one unit short of 2500000, so an approval is sent. The first poll still
  // sees 0 and the second sees enough, which makes three questions.
  const asked = allowances('2499999', '0', '2500000')
  const { answer } = await run(evmBuild)
  expect(answer.txHash).toBe('hash2')
  expect(asked).toHaveBeenCalledTimes(3)
  const allows = [{ token: '0xA1', spender: '0xbb', units: '2500000' }]
  const terms = { pays: [], allows }
  expect(signed[0]?.args).toMatchObject({ to: '0xA1', value: '0', chain: 'BSC', terms })
  expect(String(signed[0]?.args.data)).toMatch(/^0x095ea7b3.*bb0+2625a0$/)
  expect(signed[1]?.args).toMatchObject({ to: '0xb0', data, value: '0', gas: '120000' })
  // One confirmation covers both.
  expect(signed[0]?.args.next).toMatchObject({ to: '0xb0', data })
  expect(steps.at(-1)).toBe('授权已广播,等待上链(约 30s)…')
})

test('for USDT on Ethereum, the old allowance is set to 0 first', async () => {
  // The old allowance of 1 forces a reset, whose polls see 1 and then 0. The last answer confirms
  // the real amount.
  allowances('1', '1', '0', '2500000')
  const fromTok = { ...CAKE, symbol: 'USDT', address: '0xdAC17F958D2ee523a2206206994597C13D831ec7' }
  const built = { ...evmBuild, data: callFor('0x01', 1), routerAddress: undefined }
  await run(built, { fromTok, fromChain: 'ETH', toChain: 'ETH' })
  // Skips `0x`, 8 characters of the selector and 64 of the spender, 74 in total, to reach the
  // amount. A zero amount loses all its digits. The last entry is the swap itself.
  const amounts = signed.map(({ args }) => String(args.data).slice(74).replace(/^0+/, ''))
  expect(amounts.slice(0, -1)).toEqual(['', '2625a0'])
})

const COIN = { symbol: 'BNB', address: '', isNative: true, decimals: 18 }
const paid = { units: '2500000', token: '0xA1' }
/**
 * An offer of 100 with 1% slippage leaves 99, and the minimum lies a billionth below that:
 * 98.999999901. Cut to 6 decimals, it is 98999999 units.
 */
const dai = { units: '98999999', token: '0xDa1' }
const bnb = { units: '98999999901000000000', token: undefined }
const coins = { units: '2500000000000000000', token: undefined }
// For a bridge, `gets` must be empty, since nothing arrives on the paying chain.
test.each<[string, Partial<SwapOrder>, object]>([
  ['a token', {}, { pays: [paid], gets: [dai] }],
  ['a token for a bridge', { toChain: 'ETH' }, { pays: [paid], gets: [] }],
  ['coins', { fromTok: COIN }, { pays: [coins], gets: [dai] }],
  ['a token for coins', { toTok: COIN }, { gets: [bnb] }],
  ['coins for a bridge', { fromTok: COIN, toChain: 'ETH' }, { pays: [coins], gets: [] }],
])('the terms of a swap that pays %s match the review', async (_, order, terms) => {
  allowances('2500000')
  // The call must agree with the order: chain 1 for ETH, otherwise 56, and 0x0 for coins. An
  // undefined third argument selects the default token.
  const built = { ...evmBuild, data: callFor('0x01', order.toChain ? 1 : 56, order.toTok && '0x0') }
  await run(built, { route: { ...route, amountOutReadable: 100 }, ...order })
  expect(signed[0]?.args.terms).toMatchObject(terms)
})

test("a bridge's own fee is paid, but an unusual one needs a confirmation", async () => {
  allowances('2500000')
  let button = 0
  const ask = vi.spyOn(Alert, 'alert').mockImplementation((_title, _question, buttons) => {
    buttons?.[button]?.onPress?.()
  })
  // The default value of 0.03 BNB leads to a question. A tenth of it, 0.003, is paid without one.
  const swap = (value = '30000000000000000') =>
    run({ ...evmBuild, data: callFor('0x01', 1), value }, { toChain: 'ETH' })
  await expect(swap()).rejects.toMatchObject({ code: 'NOT_CONFIRMED' })
  expect(signed).toEqual([])
  button = 1
  await swap()
  expect(ask.mock.calls[0]?.[0]).toMatch(/0\.03\sBNB$/)
  expect(signed[0]?.args.terms).toMatchObject({ pays: [paid, { units: '30000000000000000' }] })
  ask.mockClear()
  await swap('3000000000000000')
  expect(ask).not.toHaveBeenCalled()
})

// A recipient must belong to the wallet's keys, so it doesn't help if `fromAddress` names the same
// stranger. 0xbb is listed for BSC without a method, so it shows no recipient, and on ETH it is
// unknown.
test.each<[string, Partial<SwapBuild>, Partial<SwapOrder>?]>([
  ['calls an unknown contract', { to: '0xbad' }],
  ['calls the token itself', { to: CAKE.address }],
  ['lets an unknown contract take the token', { routerAddress: '0xbad' }],
  ['buys another token', { data: callFor('0x01', 56, '0xbad') }],
  ['pays somebody else', { data: callFor('0xbad') }],
  [
    'pays somebody else who is named as the sender',
    { data: callFor('0xbad') },
    { fromAddress: '0xbad' },
  ],
  ['pays somebody else on another chain', { data: callFor('0xbad', 1) }, { toChain: 'ETH' }],
  ['names no recipient on another chain', { to: '0xbb' }, { toChain: 'ETH' }],
  [
    'calls a contract of another chain',
    { to: '0xbb', routerAddress: '0xb0' },
    { fromChain: 'ETH', toChain: 'ETH' },
  ],
  [
    'calls an unknown contract on Tron',
    { kind: 'trx_trigger', to: 'TBad', routerAddress: 'T' },
    { fromChain: 'TRX', toChain: 'TRX' },
  ],
])("a swap isn't signed if it %s", async (_, built, order) => {
  // With no allowance, an approval would come first, so an empty `signed` also shows that the
  // check precedes it.
  allowances('0')
  await expect(run({ ...evmBuild, ...built }, order)).rejects.toThrow(/不认识的合约|没有跨链桥/)
  expect(signed).toEqual([])
})

test('the review shows the first route whose call guarantees what arrives', async () => {
  const builds: Record<string, SwapBuild | undefined> = {
    silent: { ...evmBuild, to: '0xbb' },
    thief: { ...evmBuild, data: callFor('0xbad', 1) },
    safe: { ...evmBuild, data: callFor('0x01', 1) },
  }
  const build = vi.spyOn(SwapAgg, 'build').mockImplementation(async ({ route_id }) => {
    if (!builds[route_id]) throw new Error('no connection')
    return { built: builds[route_id] }
  })
  const find = (...ids: string[]) =>
    findSafeRoute(ids.map((route_id) => orderOf({ toChain: 'ETH', route: { ...route, route_id } })))
  const order = await find('lost', 'silent', 'thief', 'safe')
  expect(order.route.route_id).toBe('safe')
  // If every route is unsafe, the first failure is thrown. A lost connection takes precedence,
  // even if it comes from a later route.
  await expect(find('silent', 'thief')).rejects.toThrow('没有跨链桥能保证到账的币')
  await expect(find('silent', 'lost')).rejects.toThrow('no connection')

  // The reviewed transaction is signed, not a new one.
  allowances('2500000')
  build.mockClear()
  await executeSwap(order, { t: (text) => text })
  expect(signed[0]?.args.data).toBe(builds.safe?.data)
  expect(build).not.toHaveBeenCalled()
})

test('a build without routers offers no routes', async () => {
  const routes = [{ ...route, amountOutReadable: 1 }]
  vi.spyOn(SwapAgg, 'quote').mockResolvedValue({ ok: true, routes })
  const pair = { fromChain: 'BSC', toChain: 'SOL', fromTok: CAKE, toTok: CAKE }
  const request = { ...pair, amountIn: '1', fromAddress: '0x01', slippageBps: 100 }
  expect(await quoteSwap(request)).toEqual(routes)
  build.swapRouters = ''
  expect(await quoteSwap(request)).toEqual([])
})

test('a swap that brings too little is refused before the approval', async () => {
  allowances('0')
  // One unit below the minimum of 98999999 that an offer of 100 allows at 1% slippage.
  simulation = { changes: [{ units: '98999998', token: '0xDa1' }], recipients: [], risks: [] }
  const order = { route: { ...route, amountOutReadable: 100 } }
  await expect(run(evmBuild, order)).rejects.toThrow('没有签名')
  expect(signed).toEqual([])
})

test('without a simulation, a call that guarantees nothing needs a confirmation', async () => {
  allowances('2500000')
  const ask = vi.spyOn(Alert, 'alert').mockImplementation((_title, _question, buttons) => {
    buttons?.[0]?.onPress?.()
  })
  // An unknown result and a failed simulation must lead to the same question. With two kinds of
  // payment, that makes the 4 alerts counted below.
  for (const answer of [{ changes: [], recipients: [], risks: [UNKNOWN_RESULT] }, undefined]) {
    simulation = answer
    for (const fromTok of [CAKE, COIN]) {
      await expect(run({ ...evmBuild, to: '0xbb' }, { fromTok })).rejects.toThrow('取消')
    }
  }
  expect(signed).toEqual([])
  // `simulation` is still undefined here, but this call states its own minimum, so it is signed
  // without a fifth question.
  await run(evmBuild)
  expect(signed).toHaveLength(1)
  expect(ask).toHaveBeenCalledTimes(4)
})

test('a result that only a simulation showed must be simulated again before signing', async () => {
  allowances('2500000')
  simulation = { changes: [{ units: '98999999', token: '0xDa1' }], recipients: [], risks: [] }
  const order = { route: { ...route, amountOutReadable: 100 } }
  // No method is listed for 0xbb, so the terms of this swap must not accept an unknown result at
  // signing. The next call carries its minimum, so its terms do.
  await run({ ...evmBuild, to: '0xbb' }, order)
  await run(evmBuild, order)
  const areAgreed = signed.map(({ args }) => isWithinTerms(args.terms as Terms, unknownResult))
  expect(areAgreed).toEqual([false, true])
})

test.each([
  ['gives it other decimals', { decimals: 8 }],
  ['presents it as a coin', { address: '', isNative: true, decimals: 18 }],
  [
    'gives it the address of a stablecoin',
    { address: '0x55d398326f99059fF775485246999027B3197955', decimals: 6 },
  ],
  ['gives it the name of a stablecoin', { symbol: 'USDT' }],
])("a token isn't paid if the list %s", async (_, listed) => {
  await expect(run(evmBuild, { fromTok: { ...CAKE, ...listed } })).rejects.toThrow('前后不一致')
  expect(signed).toEqual([])
})

test("a token with the name of a known stablecoin isn't bought", async () => {
  const toTok = { symbol: 'USDT', address: '0xFa15e' }
  await expect(run(evmBuild, { toTok })).rejects.toThrow('前后不一致')
  expect(signed).toEqual([])
})

test("a transaction for another chain isn't signed", async () => {
  // The route still says `evm_tx`, so it passes `canExec`. It is the kind of the built transaction
  // that doesn't fit BSC.
  await expect(run({ ...evmBuild, kind: 'trx_trigger' })).rejects.toThrow('build 返回异常')
  expect(signed).toEqual([])
})

test("no swap is sent if the approval isn't confirmed", async () => {
  allowances('0')
  await expect(run(evmBuild)).rejects.toThrow('代币授权没完成,请重试')
  // The one signature is the approval. After 12 polls without success, the swap is given up.
  expect(signed).toHaveLength(1)
})

test('coins and tokens with an allowance need no approval', async () => {
  const asked = allowances('2500000')
  await run(evmBuild)
  // Has no `isNative` flag, yet counts as a coin, so the second run asks for no allowance.
  const native = {
    symbol: 'BNB',
    address: '0xeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeee',
    decimals: 18,
  }
  await run(evmBuild, { fromTok: native })
  expect(asked).toHaveBeenCalledTimes(1)
  expect(signed.map(({ args }) => args.to)).toEqual(['0xb0', '0xb0'])
})

test("the user pays the fee if the service doesn't sponsor it", async () => {
  allowances('2500000')
  const settle = vi.spyOn(Gas, 'settle').mockResolvedValue({})
  vi.spyOn(Gas, 'authorize')
    .mockRejectedValueOnce(new Error('busy'))
    .mockResolvedValueOnce({ ok: true, authorizeId: 'a' })
  const sponsor = { estGasNative: '0.1' }
  expect((await run(evmBuild, { sponsor })).answer.txHash).toBe('hash1')
  expect(settle).not.toHaveBeenCalled()
  await run(evmBuild, { sponsor, fee: 0.001 })
  // The settled hash is the second one because `signed` grows over both runs.
  expect(settle).toHaveBeenCalledWith('a', 'hash2')
  expect(signed[1]?.args.fee).toBe(0.1) // the granted fee, so that the user isn't asked about a free one
})

test('after a promised sponsorship fails, every fee needs a confirmation', async () => {
  allowances('0', '2500000')
  vi.spyOn(Gas, 'authorize').mockRejectedValue(new Error('busy'))
  const fromTok = { ...CAKE, address: '0xA3' }
  await run(evmBuild, { fromTok, fee: 1, sponsor: { estGasNative: '0.1' } })
  // The order shows a fee of 1, but both the approval and the swap are handed 0 instead.
  expect(signed.map(({ args }) => args.fee)).toEqual([0, 0])
})

test('the kind of the built transaction decides who signs, and a bridge needs a recipient', async () => {
  const solana = await run(
    { kind: 'sol_versioned', swapTransaction: 'AQ==' },
    { fromChain: 'SOL', toChain: 'BSC' },
  )
  expect(solana).toEqual({
    answer: expect.objectContaining({ txHash: 'hash1' }),
    recipient: '0x01',
  })
  expect(signed[0]?.args.terms).toMatchObject({ pays: [paid], gets: [] })
  const tron = await run(
    { kind: 'trx_trigger', to: 'T', data: callFor(addressWord('Tr1')) },
    { fromChain: 'TRX', toChain: 'TRX' },
  )
  expect(tron.answer).toEqual({ txHash: 'tron' })
  expect(signed[1]).toMatchObject({
    command: 'tronSwap',
    args: { amountInRaw: '2500000', fromContract: '0xA1' },
  })
  const without = { toChain: 'TRX', wallet: { ...wallet, keyAddresses: [] } }
  await expect(run(evmBuild, without)).rejects.toThrow()
  await expect(run({ kind: 'btc_psbt' })).rejects.toThrow('build 返回异常')
  expect(signed).toHaveLength(2)
})

test("chains that have ended can't be swapped to", () => {
  // Shows that the list isn't just empty, which would satisfy the next line as well.
  expect(swapChains()).toContain('AVALANCHE')
  expect(swapChains()).not.toContain('FANTOM')
})
