/*
 * Checks that a "perp:" key wins over the symbol, even when its name is empty, and that a bare
 * "USDT" stays whole.
 */
import { expect, test } from 'vitest'
import { perpNameFrom } from './perpNameFrom'

test.each([
  ['perp:btc', 'Bitcoin', 'BTC'],
  ['PERP: xyz:gold ', null, 'XYZ:GOLD'],
  ['solana:So111', 'sol-usdt', 'SOL'],
  [null, 'ETH/PERP ', 'ETH'],
  [null, 'USDT', 'USDT'],
  ['perp:', 'BTC', ''],
  [undefined, undefined, ''],
])('%j and %j give the market %j', (tokenKey, symbol, name) => {
  expect(perpNameFrom(tokenKey, symbol)).toBe(name)
})
