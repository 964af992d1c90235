/*
 * Checks the order of balance rows when one coin lies on two chains.
 */
import { expect, test } from 'vitest'
import { mostValuableFirst } from './balances'

test('sorts coins by their value on all chains, and ignores fake tokens', () => {
  const row = (chain: string, symbol: string, usd: number, verified = true) => ({
    chain,
    symbol,
    usd,
    verified,
  })
  // The verified ETH rows total 1900 and precede BNB's 1200; the unverified one ranks with 0.
  const rows = [
    row('BSC', 'BNB', 1200),
    row('ETH', 'ETH', 900),
    row('SCAM', 'ETH', 0, false),
    row('BASE', 'ETH', 1000),
  ]
  expect(mostValuableFirst(rows).map(({ chain }) => chain)).toEqual(['BASE', 'ETH', 'BSC', 'SCAM'])
})
