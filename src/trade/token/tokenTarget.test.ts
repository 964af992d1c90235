/*
 * Checks how a page's target, its resolution and its market combine into a trade target, how a
 * perpetual's name is derived, and which pool wins a tie. The cases share three fixtures and
 * change one field of them by spreading, so a failing case points at that field.
 */
import { expect, test } from 'vitest'
import { bestPool, perpName, tradeTarget } from './tokenTarget'

const target = { tokenKey: 'eth:0xa0b8', symbol: 'USDC', chain: 'ETH', hint: null }
const onChain = { kind: 'onchain', symbol: 'USDC', chain: 'eth', contract: '0xA0b8' }
const coin = { kind: 'crypto', symbol: 'ETH', swap: { chain: 'ETH', contract: 'native' } }

test('a token is traded where the app can swap it', () => {
  const market = { token: { decimals: 6 } }
  expect(tradeTarget(target, onChain, market)).toEqual({
    chain: 'ETH',
    contract: '0xA0b8',
    symbol: 'USDC',
    decimals: 6,
  })
  expect(tradeTarget(target, coin, null)).toMatchObject({ contract: 'native' })
  // Network names and swap keys are both accepted: "solana" and "SOL" each give "SOL".
  const chains = ['ethereum', 'bnb', 'solana', 'SOL', 'tron', 'avax'].map(
    (chain) => tradeTarget(target, { ...onChain, chain }, market)?.chain,
  )
  expect(chains).toEqual(['ETH', 'BSC', 'SOL', 'SOL', 'TRX', 'AVALANCHE'])
})

test.each([
  ['on a chain without swaps', target, { ...onChain, chain: 'sui' }],
  ['without a place to swap it', target, { ...coin, swap: undefined }],
  ['without a market', target, { kind: 'unknown' }],
  ['as a contract', { ...target, tokenKey: 'perp:ETH' }, coin],
  ['as a contract that only the hint names', { ...target, hint: 'perp' }, coin],
])('a token %s cannot be traded', (_, opened, resolved) => {
  // The missing market is not the reason for the null, since the coin above is traded without one
  // too.
  expect(tradeTarget(opened, resolved, null)).toBeNull()
})

test('token symbols are shown without their market', () => {
  // Only the "perp:" prefix is cut from a key, while a name taken from the symbol loses "xyz:" as
  // well.
  expect(perpName({ ...target, tokenKey: 'perp:xyz:GOLD' })).toBe('xyz:GOLD')
  expect(perpName({ ...target, hint: 'perp', symbol: 'xyz:GOLD' })).toBe('GOLD')
  expect(perpName(target)).toBeNull()
})

test('the first of equally liquid pools is used', () => {
  // Pool "a" has no liquidity and counts as 0; "b" and "c" tie at 5, so the earlier one stays.
  const pools = [{ poolAddress: 'a' }, { poolAddress: 'b', liquidityUsd: 5 }]
  expect(bestPool([...pools, { poolAddress: 'c', liquidityUsd: 5 }])?.poolAddress).toBe('b')
})
