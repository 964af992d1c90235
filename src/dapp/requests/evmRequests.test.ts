import { beforeEach, expect, test, vi } from 'vitest'
import type { Gas as GasApi } from '../../api/wallet'
import { evmRequests } from './evmRequests'
import type { AskedToSign } from './signRequest'

const OWN = '0x2222222222222222222222222222222222222222'
const OTHER = '0x1111111111111111111111111111111111111111'

const gas = vi.hoisted(() => ({
  quote: vi.fn<typeof GasApi.quote>(),
  authorize: vi.fn<typeof GasApi.authorize>(),
  settle: vi.fn(async () => ({})),
}))
vi.mock('../../api/wallet', async (original) => ({ ...(await original<object>()), Gas: gas }))

const node: Record<string, unknown> = {}
const call = vi.fn(async () => ({ txHash: '0xhash', signature: '0xsigned' }))

beforeEach(() => {
  vi.clearAllMocks()
  Object.assign(node, { eth_estimateGas: '0x5208', eth_gasPrice: '0x3b9aca00' })
  gas.quote.mockResolvedValue({ ok: true, mode: 'charge', chargeUsd: 0.08 })
  gas.authorize.mockResolvedValue({ ok: true, authorizeId: 'paid' })
  vi.stubGlobal('fetch', async (_url: string, { body = '{}' } = {}) => {
    const result = node[JSON.parse(body).method]
    return Response.json(result ? { result } : { error: { message: 'no answer' } })
  })
})

const asked = (params: unknown[]) =>
  ({
    params,
    chain: 'ETH',
    host: 'site.example',
    address: OWN,
    t: (text: string) => text,
    connect: async () => OWN,
    keys: { call },
    userId: 1,
    wallet: { id: 7, addresses: { EVM: OWN } },
    gasStatus: Promise.resolve({ enabled: true, chains: { EVM: true } }),
  }) as unknown as AskedToSign

const prepare = async (method: string, ...params: unknown[]) =>
  evmRequests.signing[method]?.(asked(params))

test('the service charges for the fee that the sheet shows, and not at all for an unknown one', async () => {
  const payment = { from: OWN, to: OTHER, value: '0x1' }
  const request = await prepare('eth_sendTransaction', payment)
  expect(await request?.tx?.fee).toMatchObject({ coins: '0.000021' })
  expect(await request?.run()).toBe('0xhash')
  expect(gas.authorize.mock.calls).toMatchObject([[{ biz: 'dapp', estGasNative: '0.000021' }]])

  delete node.eth_estimateGas
  await (await prepare('eth_sendTransaction', payment))?.run()
  expect(gas.authorize).toHaveBeenCalledOnce()
  expect(call).toHaveBeenCalledTimes(2)
})

const order = (price: unknown) => ({
  types: { Order: [{ name: 'price', type: 'uint8' }] },
  primaryType: 'Order',
  domain: {},
  message: { price },
})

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
  ['typed data in the old form', 'eth_signTypedData', [[{ type: 'string', name: 'a' }], OWN]],
  ['a number that its type cannot hold', 'eth_signTypedData_v4', [OWN, order(300)]],
  ['a type that is not described', 'eth_signTypedData_v4', [OWN, { ...order(3), types: {} }]],
])('%s is refused before the user is asked', async (_, method, params) => {
  await expect(prepare(method, ...params)).rejects.toThrow(/[\u4e00-\u9fff]/)
})

test('the message is signed whichever parameter names the account', async () => {
  for (const params of [
    ['0x00', OWN],
    [OWN, '0x00'],
  ]) {
    await (await prepare('personal_sign', ...params))?.run()
    expect(call).toHaveBeenLastCalledWith(
      'personalSign',
      expect.objectContaining({ message: '0x00' }),
    )
  }
  expect(await prepare('eth_signTypedData_v4', OWN, order(3))).toBeDefined()
})
