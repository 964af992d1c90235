/*
 * Runs the wallet's EVM requests against a faked service, node, cache and key store, and checks
 * what the user would see and what would be signed. Single requests go through prepare, which
 * yields the sheet, and calling its run stands for the user's consent. Batches go through
 * sendCalls, which answers the sheets from a list. The last two tests send requests through the
 * dispatcher instead, with a page that records replies. The node's answers and the cache are
 * shared by all tests.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { GIVES_TOKENS } from '../../../workers/chains/simulationResult'
import { useSession } from '../../account/session'
import type { Gas as GasApi } from '../../api/wallet'
import { webHost } from '../../platform/settings'
import { connect } from '../connections'
import { createDispatcher } from './dispatcher'
import { evmRequests } from './evmRequests'
import { PAYS_CONTRACT } from './riskWarnings'
import type { SigningSiteRequest, SignRequest } from './signRequest'

const OWN = '0x2222222222222222222222222222222222222222'
const OTHER = '0x1111111111111111111111111111111111111111'
const TERMS = { pays: [] }
const NOTHING = { changes: [], recipients: [], risks: [] }

/**
 * Hoisted, because vi.mock is moved above the imports and its factory needs this object.
 */
const gas = vi.hoisted(() => ({
  quote: vi.fn<typeof GasApi.quote>(),
  authorize: vi.fn<typeof GasApi.authorize>(),
  settle: vi.fn(async () => ({})),
  status: async () => null,
}))
vi.mock('../../api/wallet', async (original) => ({ ...(await original<object>()), Gas: gas }))

/**
 * Not cleared between tests, so each batch needs an ID of its own.
 */
const cache = vi.hoisted(() => new Map<string, unknown>())
vi.mock('../../platform/cache', () => ({
  readCache: async (key: string) => cache.get(key) ?? null,
  // sendCalls goes on changing the bundle after saving it. The copy keeps a hash that was pushed
  // but not saved out of the cache.
  writeCache: async (key: string, value: unknown) => void cache.set(key, structuredClone(value)),
}))

const node: Record<string, unknown> = {}
/**
 * Receives each key command except evmSimulate, so its call count is the number of things signed
 * or sent. The answer has the fields of both kinds of command.
 */
const call = vi.fn(async (_command: string, _args: object) => ({
  txHash: '0xhash',
  signature: '0xsigned',
}))

beforeEach(() => {
  // Only forgets the calls. The answers below are set again because some tests replace them.
  vi.clearAllMocks()
  // Gas 0x5208 is 21000 and the price 0x3b9aca00 is 1 gwei, so the usual fee is 0.000021. This
  // also restores an entry that a test deleted, but leaves added ones in place.
  Object.assign(node, { eth_estimateGas: '0x5208', eth_gasPrice: '0x3b9aca00' })
  gas.quote.mockResolvedValue({ ok: true, mode: 'charge', chargeUsd: 0.08 })
  gas.authorize.mockResolvedValue({ ok: true, authorizeId: 'paid' })
  vi.stubGlobal('fetch', async (_url: string, { body = '{}' } = {}) => {
    const result = node[JSON.parse(body).method]
    return Response.json(result ? { result } : { error: { message: 'no answer' } })
  })
})

const requestOf = (params: unknown[], method = '') =>
  ({
    method,
    params,
    page: { origin: 'https://site.example', signal: new AbortController().signal },
    isConnected: async () => true,
    chain: 'ETH',
    host: 'site.example',
    address: OWN,
    t: (text: string) => text,
    connect: async () => OWN,
    keys: {
      call: (command: string, args: object) =>
        command === 'evmSimulate' ? Promise.resolve(NOTHING) : call(command, args),
    },
    userId: 1,
    wallet: { id: 7, addresses: { EVM: OWN } },
    gasStatus: Promise.resolve({ enabled: true, chains: { EVM: true } }),
  }) as unknown as SigningSiteRequest

/**
 * Resolves with the sheet before anything is signed, or rejects if the request is refused.
 * Undefined for a method that isn't listed under signing.
 */
const prepare = async (method: string, ...params: unknown[]) =>
  evmRequests.signing[method]?.(requestOf(params, method))

test('the service charges the displayed fee, and nothing if the fee is unknown', async () => {
  const payment = { from: OWN, to: OTHER, value: '0x1' }
  const request = await prepare('eth_sendTransaction', payment)
  expect(await request?.transaction?.fee).toMatchObject({ coins: '0.000021' })
  expect(await request?.run(TERMS)).toBe('0xhash')
  expect(gas.authorize.mock.calls).toMatchObject([[{ biz: 'dapp', estGasNative: '0.000021' }]])

  // If the service refuses after a positive quote, the user is asked before the wallet pays the
  // fee.
  gas.authorize.mockResolvedValueOnce({ ok: false })
  await request?.run(TERMS)
  expect(call).toHaveBeenLastCalledWith('evmCall', expect.objectContaining({ fee: 0 }))

  // No gas estimate means no fee and no quote. The payment is still sent, which makes three
  // commands, but authorize stays at two.
  delete node.eth_estimateGas
  await (await prepare('eth_sendTransaction', payment))?.run(TERMS)
  expect(gas.authorize).toHaveBeenCalledTimes(2)
  expect(call).toHaveBeenCalledTimes(3)
})

const order = (price: unknown) => ({
  types: { Order: [{ name: 'price', type: 'uint8' }] },
  primaryType: 'Order',
  domain: {},
  message: { price },
})

/**
 * The field names go into the type unchecked, so a test can put a comma or a second type into one.
 */
const vote = (field: string, ...more: string[]) => ({
  types: { Vote: [field, ...more].map((name) => ({ name, type: 'uint8' })) },
  primaryType: 'Vote',
  message: { [field]: 1 },
})

const text = (name: string) => ({ type: 'string', name, value: name })

test.each<[string, string, unknown[]]>([
  ['a payment of another account', 'eth_sendTransaction', [{ from: OTHER, to: OTHER }]],
  ['a payment on another network', 'eth_sendTransaction', [{ chainId: '0x38', to: OTHER }]],
  ['a payment to a mistyped address', 'eth_sendTransaction', [{ to: `${OTHER}1` }]],
  ['a message of another account', 'personal_sign', ['0x00', OTHER]],
  [
    'a sign-in of another account',
    'personal_sign',
    [`site.example wants you to sign in with your Ethereum account:\n${OTHER}\n`, OWN],
  ],
  ['typed data of another account', 'eth_signTypedData_v4', [OTHER, order(3)]],
  [
    'a list in the old format without a value',
    'eth_signTypedData',
    [[{ type: 'string', name: 'a' }], OWN],
  ],
  ['a list in the old format for another account', 'eth_signTypedData', [[text('a')], OTHER]],
  ['a list in the old format with two strings', 'eth_signTypedData', [[text('a'), text('b')], OWN]],
  ['a list in the new format', 'eth_signTypedData_v4', [OWN, [text('a')]]],
  ['a transaction that delegates the account', 'eth_sendTransaction', [{ to: OTHER, type: '0x4' }]],
  [
    'call data for the account itself',
    'eth_sendTransaction',
    [{ to: ` ${OWN}`, data: '0x12345678' }],
  ],
  ['a number outside the range of its type', 'eth_signTypedData_v4', [OWN, order(300)]],
  [
    'a field name that contains another field',
    'eth_signTypedData_v4',
    [OWN, vote('choice,address spender')],
  ],
  [
    'a type name that contains fields',
    'eth_signTypedData_v4',
    [
      OWN,
      {
        types: { 'Permit(address spender)X': [] },
        primaryType: 'Permit(address spender)X',
        message: {},
      },
    ],
  ],
  [
    'a list type that contains other fields',
    'eth_signTypedData_v4',
    [
      OWN,
      {
        types: { Vote: [{ name: 'choices', type: 'address spender,uint8[]' }] },
        primaryType: 'Vote',
        message: { choices: [] },
      },
    ],
  ],
  ['a repeated field', 'eth_signTypedData_v4', [OWN, vote('choice', 'choice')]],
  ['an undeclared type', 'eth_signTypedData_v4', [OWN, { ...order(3), types: {} }]],
])('%s is rejected without a sheet', async (_, method, params) => {
  // A Chinese character shows that the rejection is one of the app's own messages and not an
  // accidental exception.
  await expect(prepare(method, ...params)).rejects.toThrow(/[\u4e00-\u9fff]/)
})

test('personal_sign accepts both orders of its parameters', async () => {
  for (const params of [
    ['0x00', OWN],
    [OWN, '0x00'],
  ]) {
    await (await prepare('personal_sign', ...params))?.run(TERMS)
    expect(call).toHaveBeenLastCalledWith(
      'personalSign',
      expect.objectContaining({ message: '0x00' }),
    )
  }
  // The same order that fails with price 300 passes with 3, as uint8 ends at 255.
  expect(await prepare('eth_signTypedData_v4', OWN, order(3))).toBeDefined()
})

test("the displayed fee limits a payment with the site's own gas limit", async () => {
  // 0x1c9c380 is 30000000 gas, at 1 gwei 0.03. The estimate of 21000 is lower, so the site's limit
  // goes to the signer.
  const limit = { from: OWN, to: OTHER, gasLimit: '0x1c9c380' }
  const request = await prepare('eth_sendTransaction', limit)
  expect(await request?.transaction?.fee).toMatchObject({ coins: '0.03' })
  await request?.run(TERMS)
  expect(call).toHaveBeenLastCalledWith(
    'evmCall',
    expect.objectContaining({ gas: '30000000', fee: 0.03 }),
  )
})

test('an unusually high fee needs its own confirmation', async () => {
  // With a sponsor, send uses the estimate directly. Only without one does the fee pass through
  // readFee.
  gas.quote.mockResolvedValue({ ok: false })
  // 0x3938700 is 60000000 gas and costs 0.06, 0x989680 is 10000000 and costs 0.01. readFee tests a
  // tenth of each, 0.006 and 0.001, and gives undefined for the first.
  for (const [gasLimit, fee] of [
    ['0x3938700', undefined],
    ['0x989680', 0.01],
  ]) {
    await (await prepare('eth_sendTransaction', { to: OTHER, gasLimit }))?.run(TERMS)
    expect(call).toHaveBeenLastCalledWith('evmCall', expect.objectContaining({ fee }))
  }
})

/**
 * Has to be an address that spenderName knows, or the warning below can't appear.
 */
const ROUTER = '0x3fC91A3afd70395Cd496C647d5a6CC9D4B2b7FAD'

test('a token transfer to a router gets a warning', async () => {
  const data = `0xa9059cbb${ROUTER.slice(2).padStart(64, '0')}${'5'.padStart(64, '0')}`
  // In the first payment the router is the recipient inside the data. In the second it is the
  // called contract, which is its normal use.
  for (const [payment, risks] of [
    [{ to: OTHER, data }, [PAYS_CONTRACT]],
    [{ to: ROUTER, data: '0x12345678', value: '0x1' }, []],
  ] as const) {
    expect(await prepare('eth_sendTransaction', payment)).toMatchObject({ risks })
  }
})

// A value of 0 withdraws the approval. For a22cb465 that changes the title, because titleOf speaks
// of all NFTs only if the units aren't 0.
test.each([
  ['095ea7b3', 5n, '确认授权额度'],
  ['095ea7b3', 0n, '确认授权额度'],
  ['a22cb465', 1n, '确认授权全部 NFT'],
  ['a22cb465', 0n, '确认授权额度'],
])('the sheet of approval %s with value %s is called %s', async (method, value, title) => {
  const words = [OTHER.slice(2), value.toString(16)].map((word) => word.padStart(64, '0'))
  const data = `0x${method}${words.join('')}`
  expect(await prepare('eth_sendTransaction', { to: OTHER, data })).toMatchObject({ title })
})

test('a permit for an NFT needs the tick, also for known contracts', async () => {
  const permit = {
    types: {
      Permit: [
        { name: 'spender', type: 'address' },
        { name: 'tokenId', type: 'uint256' },
      ],
    },
    primaryType: 'Permit',
    message: { spender: ROUTER, tokenId: '7' },
  }
  const request = await prepare('eth_signTypedData_v4', OWN, permit)
  expect(request?.risks).toContain(GIVES_TOKENS)
})

const CALLS = { from: OWN, chainId: '0x1', calls: [{ to: OTHER }, { to: OTHER }, { to: OTHER }] }

const sendCalls = async (change: object, answers: (boolean | Error)[]) => {
  // Takes one answer for each sheet. False or an exhausted list acts as a rejection.
  const confirm = vi.fn(async ({ run }: SignRequest) => {
    if (answers.shift()) return run(TERMS)
    throw new Error('用户拒绝')
  })
  const signer = requestOf([{ ...CALLS, ...change }])
  const answer = evmRequests.series?.wallet_sendCalls?.(signer, confirm)
  // The error is returned as the answer, so a test can check its code next to the number of
  // sheets.
  return { answer: await answer?.catch((error: Error) => error), sheets: confirm.mock.calls.length }
}

/**
 * Queries as the sending site and account unless change replaces one of them.
 */
const stateOf = (id: string, change: object = {}) =>
  evmRequests.plain.wallet_getCallsStatus?.({ ...requestOf([id]), ...change })
const OTHER_SITE = { origin: 'https://other.example', signal: new AbortController().signal }

test.each<[string, object, number]>([
  ['of another account', { from: OTHER }, 4100],
  ['on an unknown network', { chainId: '0x53a' }, 5710],
  ['that has to be atomic', { atomicRequired: true }, 5760],
  ['with an unsupported capability', { capabilities: { paymasterService: {} } }, 5700],
  ['with a call for another network', { calls: [{ to: OTHER, chainId: '0x38' }] }, -32602],
  ['with an invalid last call', { calls: [{ to: OTHER }, { to: 'me' }] }, -32602],
])('a batch of calls %s is rejected without a sheet', async (_, change, code) => {
  // Each sheet would be confirmed, so zero sheets proves that the checks ran first, including the
  // one of the last call.
  const { answer, sheets } = await sendCalls(change, [true, true, true])
  expect(answer).toMatchObject({ code })
  expect(sheets).toBe(0)
})

// The last two numbers are the commands sent and the status code. Rejecting the second of three
// calls leaves one success, hence 600. A first receipt with 0x0 stops the batch after one command,
// hence 500.
test.each<[string, boolean[], string, number, number]>([
  ['all calls are confirmed', [true, true, true], '0x1', 3, 200],
  ['the second call is rejected', [true, false], '0x1', 1, 600],
  ['the first call fails on chain', [true], '0x0', 1, 500],
])('a batch of calls has the right status if %s', async (id, answers, status, sent, state) => {
  node.eth_getTransactionReceipt = { status, logs: [], transactionHash: '0xhash' }
  const { answer } = await sendCalls({ id }, answers)
  expect(answer).toEqual({ id })
  expect(call).toHaveBeenCalledTimes(sent)
  expect(await stateOf(id)).toMatchObject({ status: state, atomic: false, chainId: '0x1' })
  await expect(stateOf(id, { address: OTHER })).rejects.toMatchObject({ code: 5730 })
  await expect(stateOf(id, { page: OTHER_SITE })).rejects.toMatchObject({ code: 5730 })
  // Repeated by a page that missed the response.
  expect((await sendCalls({ id }, [true])).answer).toMatchObject({ code: 5720 })
})

test('a batch without a confirmed call has no status', async () => {
  const { answer } = await sendCalls({ id: 'none' }, [false])
  // The rejection reaches the site as it is, and nothing was saved under this ID.
  expect(String(answer)).toContain('用户拒绝')
  await expect(stateOf('none')).rejects.toMatchObject({ code: 5730 })
})

const wallet = {
  id: 7,
  label: '',
  scheme: 'privatekey' as const,
  addresses: { EVM: OWN, SOL: 'own' },
}
const browser = { openedUrl: '', chain: 'ETH', switchChain() {} }
const pageOf = (origin: string) => ({
  origin,
  tab: '1',
  signal: new AbortController().signal,
  reply: vi.fn(),
  inject() {},
})

// OTHER isn't the wallet's account. An immediate error would tell the site so, therefore the
// connection prompt has to come first.
test.each([
  ['evm', 'personal_sign', ['0x00', OTHER]],
  ['sol', 'sol_signTransaction', { transaction: 'AA==' }],
] as const)(
  "an unconnected site can't test addresses with %s requests",
  async (family, method, params) => {
    useSession.setState({ user: { id: 1, email: '' }, wallet })
    const { handle, prompts } = createDispatcher(() => browser)
    const page = pageOf('https://stranger.example')
    // Not awaited, because the prompt stays unanswered and handle would not finish.
    void handle(page, { family, id: 1, method, params, vxIntent: null })
    await vi.waitUntil(() => prompts.getState().length)
    expect(page.reply).not.toHaveBeenCalled()
  },
)

test.each([
  [webHost, { source: 'ai' }],
  ['https://site.example', null],
])('the AI intent of %s is shown as %j', async (origin, shown) => {
  useSession.setState({ user: { id: 1, email: '' }, wallet })
  // Connected beforehand, so the payment sheet opens without a connection prompt.
  await connect(OWN, 'site.example')
  const { handle, queue } = createDispatcher(() => browser)
  const payment = { id: 1, method: 'eth_sendTransaction', params: [{ to: OTHER }] }
  // Both origins send the same intent. Only the one from webHost reaches the sheet.
  void handle(pageOf(origin), { family: 'evm', ...payment, vxIntent: { source: 'ai' } })
  await vi.waitUntil(() => queue.getState().open)
  expect(queue.getState().open?.request.vxIntent).toEqual(shown)
})
