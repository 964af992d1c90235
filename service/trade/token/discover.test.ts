/*
 * Tests the discover routes through HTTP calls to one service, which is started before the first
 * test and ended after the last. The tests feed values from one answer into the next request, so
 * they also check that search, token data and candles agree with each other.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startService, type TestService } from '../../testClient'

const USDT = '0xdAC17F958D2ee523a2206206994597C13D831ec7'

let running: TestService
beforeAll(async () => {
  running = await startService()
})
afterAll(() => running.end())

const get = async (path: string) => (await running.call('GET', `/discover/${path}`)).body

test('a search result has consistent data, bars and a security report', async () => {
  const [hit] = (await get('search?q=usdt')).list
  expect(hit).toMatchObject({ network: 'eth', tokenAddress: USDT, baseSymbol: 'USDT' })

  const { token, pools, network } = await get(`token/${hit.network}/${hit.tokenAddress}`)
  expect(pools[0].poolAddress).toBe(hit.poolAddress)
  const query = `network=${network}&pool=${hit.poolAddress}&timeframe=hour&aggregate=1&limit=24`
  const { list } = await get(`ohlc?${query}`) // chats don't send a contract
  expect(list).toHaveLength(24)
  // The price and the last bar come from separate requests, so they may differ by less than
  // 0.0005.
  expect(list.at(-1).c).toBeCloseTo(token.priceUsd, 3)
  // Shares are fractions of one: the largest holder has 0.09 / 1.5 = 0.06. A percentage such as 6
  // would fail here.
  expect((await get(`security/ETH/${USDT}`)).raw.holders[0].percent).toBeLessThan(1)
})

test("a chain's own coin has a price, too", async () => {
  const [{ network, tokenAddress }] = (await get('search?q=sol')).list
  const { token, pools } = await get(`token/${network}/${tokenAddress}`)
  expect(token).toMatchObject({ symbol: 'SOL', decimals: 9, priceUsd: expect.any(Number) })
  expect(pools[0].change24h).toEqual(expect.any(Number))
})

test.each([
  ['symbol=ETH', { kind: 'crypto', swap: { chain: 'ETH', contract: 'native' } }],
  ['symbol=ETH&tokenKey=base:native', { kind: 'crypto', swap: { chain: 'BASE' } }],
  [`tokenKey=eth:${USDT.toLowerCase()}`, { kind: 'onchain', chain: 'ETH', contract: USDT }],
  ['tokenKey=perp:BTC&hint=perp', { kind: 'crypto', symbol: 'BTC', swap: undefined }],
  ['tokenKey=perp:GOLD&symbol=GOLD', { kind: 'crypto', symbol: 'GOLD', swap: undefined }],
  ['tokenKey=eth:0x0000000000000000000000000000000000000001', { kind: 'unknown' }],
  ['symbol=NOSUCHCOIN', { kind: 'unknown' }],
])('%s is resolved', async (query, answer) => {
  const resolved = await get(`resolve?${query}`)
  // JSON drops undefined fields, and toMatchObject doesn't accept a missing key for an expected
  // undefined. The default fills that gap, and a swap in the answer replaces it.
  expect({ swap: undefined, ...resolved }).toMatchObject(answer)
})
