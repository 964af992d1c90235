import { expect, test } from 'vitest'
import { mostValuableFirst } from './balances'

test('coins stand by what there is of them on all chains, and no token rises by a borrowed name', () => {
  const row = (chain: string, symbol: string, usd: number, verified = true) => ({
    chain,
    symbol,
    usd,
    verified,
  })
  const rows = [
    row('BSC', 'BNB', 1200),
    row('ETH', 'ETH', 900),
    row('SCAM', 'ETH', 0, false),
    row('BASE', 'ETH', 1000),
  ]
  expect(mostValuableFirst(rows).map(({ chain }) => chain)).toEqual(['BASE', 'ETH', 'BSC', 'SCAM'])
})
