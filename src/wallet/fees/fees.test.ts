/*
 * Compares fee estimates with amounts worked out by hand, without a network. `serve` replaces the
 * global `fetch`, and a request without a prepared answer fails like an unreachable node. Leaving
 * out an answer therefore tests the fallback for that one value. The last test replaces `fetch`
 * itself to see which nodes `evmRpcCall` asks.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { applyOfficialChains } from '../../chains/catalogue'
import { evmRpcCall } from '../evmRpc'
import { estimateEvmCallFee, estimateFee } from './estimateFee'

// Otherwise the fake nodes of one test would answer the next.
afterEach(() => vi.unstubAllGlobals())

const OWN = '0x1111111111111111111111111111111111111111'
const TOKEN = '0xdAC17F958D2ee523a2206206994597C13D831ec7'

/** Fake nodes that answer by JSON-RPC method or by the end of the path. Other requests fail. */
function serve(answers: Record<string, unknown>) {
  const fetch = vi.fn(async (url: string, init?: RequestInit) => {
    const call = init?.body ? JSON.parse(String(init.body)) : {}
    // A body without a `method` is matched by its path too. If no path fits, the name is
    // undefined, which is no key of the answers, so the request fails below.
    const name = call.method ?? Object.keys(answers).find((path) => url.endsWith(path))
    if (!(name in answers)) throw new Error('unreachable')
    const answer = answers[name]
    // JSON-RPC callers expect the answer inside `result`, the others get it as it is.
    return new Response(JSON.stringify(call.jsonrpc ? { result: answer } : answer))
  })
  vi.stubGlobal('fetch', fetch)
  return fetch
}

test.each([
  // Without nodes, the built-in values are used.
  ['BSC', true, {}, { amount: 0.000021, symbol: 'BNB' }],
  ['POLYGON', false, {}, { amount: 0.002275, symbol: 'MATIC' }],
  ['CONFLUX', true, {}, { amount: 0.00042, symbol: 'CFX' }],
  ['BOTCHAIN', true, {}, { amount: 0.000021, symbol: 'BOT' }],
  ['SOL', true, {}, { amount: 0.000005, symbol: 'SOL' }],
  ['TRX', true, { to: 'T1' }, { amount: 1, symbol: 'TRX' }],
  ['TRX', false, { to: 'T1' }, { amount: 13.35, symbol: 'TRX', energy: 130_000 }],
  ['SUI', true, {}, { amount: 0.003, symbol: 'SUI' }],
  ['BTC', true, {}, { amount: 0.00002, symbol: 'BTC' }],
  ['CFX', true, {}, { amount: 0.000021, symbol: 'CFX' }],
  ['XRP', true, {}, { amount: 0.00001, symbol: 'XRP' }],
])('offline, %s (native: %s) costs about %j', async (chain, isNative, subject, fee) => {
  // For example, BSC takes 21,000 gas at 1 gwei, and a token on POLYGON 65,000 gas at 35 gwei,
  // which is 0.002275. The default gas limits get no margin.
  serve({})
  expect(await estimateFee(chain, isNative, subject)).toMatchObject(fee)
})

// `ATOM` is the coin of the key `COSMOS`, not a key itself.
test.each(['ATOM', 'ARB', 'CUSTOM_SONIC_146', 'constructor'])('%s has no rule', async (chain) => {
  expect(await estimateFee(chain, true)).toBeNull()
})

test('an EVM fee is base fee, tip, gas and the data on Ethereum', async () => {
  const answers = {
    eth_getBlockByNumber: { baseFeePerGas: '0x3b9aca00' }, // 1 gwei
    eth_maxPriorityFeePerGas: '0xee6b280', // 0.25 gwei
    eth_estimateGas: '0x5208', // 21000
    eth_call: '0x3b9aca00',
  }
  const fetch = serve(answers)
  const native = await estimateFee('BASE', true, { from: OWN })
  // (1 gwei x 125 % + 0.25 gwei) x 21000 x 115 % + 1 gwei x 2000
  expect(native).toEqual({
    amount: 0.000038225,
    symbol: 'ETH',
    note: '已含 L1 数据费(实时估算)',
  })
  await estimateFee('ETH', false, { from: OWN, to: OWN, contract: TOKEN })
  const sent = fetch.mock.calls.map(([, init]) => JSON.parse(String(init?.body)))
  // The estimate for BASE went through the same fake, so only the last request belongs to the
  // token transfer. It goes to the contract, with the recipient padded to 32 bytes and an amount
  // of 1 in the data.
  expect(sent.findLast(({ method }) => method === 'eth_estimateGas').params).toEqual([
    {
      from: OWN,
      to: TOKEN,
      data: `0xa9059cbb${'0'.repeat(24)}${'1'.repeat(40)}${'0'.repeat(63)}1`,
    },
  ])

  // "0x" is no number, so the data fee and its note are left out: 1.5 gwei x 21,000 x 120 % is
  // 37,800 gwei.
  serve({ ...answers, eth_call: '0x' })
  expect(await estimateEvmCallFee('BASE', OWN, TOKEN, '0x')).toEqual({
    amount: 0.0000378,
    symbol: 'ETH',
  })
  // Without a block, the node's gas price counts as it is: 2 gwei x 21,000. Without a sender, no
  // gas estimate is requested.
  serve({ eth_gasPrice: '0x77359400' })
  expect(await estimateFee('ETH', true)).toMatchObject({ amount: 0.000042 })
})

const answersOfMantle = {
  eth_gasPrice: '0x3b9aca00', // 1 gwei; the next block may ask for an eighth more
  eth_estimateGas: '0x1d4c0', // 120,000
  eth_call: '0x3b9aca00',
}
test.each([
  ['a rising gas price', ['eth_gasPrice'], 1.125 * 21_000],
  ['a chain with a higher gas use', ['eth_gasPrice', 'eth_estimateGas'], 1.125 * 120_000],
  ['the data fee of a rollup', ['eth_gasPrice', 'eth_call'], 1.125 * 21_000 + 2000],
] as const)('sending the whole balance leaves enough for %s', async (_, methods, gwei) => {
  const rpcUrl = 'https://official.example'
  applyOfficialChains([{ key: 'MANTLE', name: 'Mantle', native: 'MNT', family: 'EVM', rpcUrl }])
  // Only the listed methods answer, so each case tests one part of the fee.
  serve(Object.fromEntries(methods.map((method) => [method, answersOfMantle[method]])))
  const { amount = 0 } = (await estimateFee('MANTLE', true, { from: OWN })) ?? {}
  // The estimates are 26,250, 172,500 and 28,250 gwei. The second is 120,000 gas x 115 % x 1.25
  // gwei, and the third adds 2000 for the data. The upper bound keeps the margins from growing
  // unnoticed.
  expect(amount).toBeGreaterThan(gwei * 1e-9)
  expect(amount).toBeLessThan(gwei * 1.4e-9)
})

test.each([
  ['native, activated', true, [{}], { amount: 1 }],
  ['native, not activated', true, [], { amount: 1.27 }],
  [
    'token, held',
    false,
    [{ trc20: [{ TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t: '1' }] }],
    { energy: 65_000, amount: 6.85 },
  ],
  ['token, not held', false, [{ trc20: [] }], { energy: 130_000, amount: 13.35 }],
])('Tron, %s', async (_name, isNative, data, fee) => {
  // An empty `data` list means that the account isn't activated. For tokens, 65,000 energy cost
  // 6.5 TRX and the rest of the fee is 0.35. A recipient without the token needs twice the energy.
  serve({ '/v1/accounts/T1': { data } })
  expect(await estimateFee('TRX', isNative, { to: 'T1' })).toMatchObject(fee)
})

test("a Tron transfer uses the sender's energy first", async () => {
  serve({
    '/v1/accounts/T1': { data: [{ trc20: [{ TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t: '1' }] }] },
    '/wallet/getaccountresource': { EnergyLimit: 50_000, EnergyUsed: 5000 },
    '/wallet/getchainparameters': { chainParameter: [{ key: 'getEnergyFee', value: 210 }] },
  })
  // The sender has 45,000 energy left, so 20,000 of 65,000 are paid at 210 sun. That is 4.2 TRX,
  // plus 0.35 as above.
  expect(await estimateFee('TRX', false, { from: 'T2', to: 'T1' })).toMatchObject({ amount: 4.55 })
})

test("Solana, Sui and Bitcoin fees use the node's current rates", async () => {
  serve({
    getRecentPrioritizationFees: [0, 30_000, 10_000, 20_000].map((prioritizationFee) => ({
      prioritizationFee,
    })),
    getTokenAccountsByOwner: { value: [] },
    '/chain/sui': { data: { epoch: { referenceGasPrice: '750' } } },
    '/v1/fees/recommended': { halfHourFee: 10 },
  })
  expect((await estimateFee('SOL', true))?.amount).toBe(0.000009)
  const firstToken = await estimateFee('SOL', false, { to: 'owner', contract: 'mint' })
  // The recipient has no account for this token yet, so 2,039,280 lamports for opening one join
  // the 9000 of the transfer.
  expect(firstToken?.amount).toBe(0.00204828)
  expect((await estimateFee('SUI', true))?.amount).toBe(0.003476)
  // At 10 satoshis per vbyte, this is 160 vbytes, and 110 for `BTC_TR`.
  expect((await estimateFee('BTC', true))?.amount).toBe(0.000016)
  expect((await estimateFee('BTC_TR', true))?.amount).toBe(0.000011)
})

test('sending a whole Bitcoin balance pays for each of its coins', async () => {
  serve({ '/v1/fees/recommended': { halfHourFee: 1 }, '/utxo': [{}, {}, {}] })
  const fee = await estimateFee('BTC', true, { from: 'bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4' })
  // The usual transfer costs 160 satoshis, but spending all three coins costs 258. Keeping back
  // only `amount` would leave 98 too few.
  expect(fee).toMatchObject({ amount: 0.0000016, wholeBalance: 0.00000258 })
})

test('asks the next node if one has no result', async () => {
  const rpcUrl = 'https://official.example'
  applyOfficialChains([{ key: 'ETH', name: 'Ethereum', native: 'ETH', family: 'EVM', rpcUrl }])
  const asked: string[] = []
  vi.stubGlobal('fetch', async (url: string) => {
    asked.push(url)
    // The registered URL is asked last. Its null counts as a result, even with status 500, while
    // the error of the node before it leads on to the next.
    const answer = url === rpcUrl ? { result: null } : { error: {} }
    return new Response(JSON.stringify(answer), { status: 500 })
  })
  expect(await evmRpcCall('ETH', 'eth_getTransactionByHash', ['0x1'])).toBeNull()
  expect(asked).toHaveLength(2)
  await expect(evmRpcCall('BSC', 'eth_chainId', [])).rejects.toThrow('rpc error')
  // A chain without nodes fails with the initial error, before any request.
  await expect(evmRpcCall('MODE', 'eth_chainId', [])).rejects.toThrow('no rpc for chain MODE')
})
