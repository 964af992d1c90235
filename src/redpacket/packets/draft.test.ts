/*
 * Checks the order form's arithmetic and the order of its token list. A reckoning is either the
 * units with the total or a problem to show, and the first failed check decides which problem that
 * is.
 */
import { expect, test } from 'vitest'
import type { BalanceRow } from '../../wallet/balances/fetchBalances'
import { calculateTotal, selectableTokens } from './draft'

/**
 * With 6 decimals, the smallest share is 0.01 USDT and the largest packet 100 USDT.
 */
const usdt = {
  id: 1,
  chain: 'BSC',
  address: '0x55d398326f99059fF775485246999027B3197955',
  symbol: 'USDT',
  decimals: 6,
  minShare: '10000',
  maxPacket: '100000000',
}

// The amount is per share for equal packets and the total for random ones. Thus 0.02 random for 3
// is 20000 units, below the required 3 × 10000, and 50 equal for 3 is 150 USDT, above the limit.
test.each([
  ['equal', '0.5', 3, { units: '500000', total: 1_500_000n }],
  ['random', '0.5', 3, { units: '500000', total: 500_000n }],
  ['equal', '', 3, { problem: null }],
  ['equal', '1.', 3, { problem: { text: '金额格式不正确' } }],
  ['equal', '1', 0, { problem: { text: '红包个数不正确' } }],
  ['equal', '0', 3, { problem: { text: '每个红包至少 {a}', values: { a: '0.01 USDT' } } }],
  // Enough for the packet, but not for each share.
  ['random', '0.02', 3, { problem: { text: '每个红包至少 {a}', values: { a: '0.01 USDT' } } }],
  ['equal', '50', 3, { problem: { text: '单个红包最多 {a}', values: { a: '100 USDT' } } }],
  ['random', '50', 201, { problem: { text: '最多 {n} 个', values: { n: 200 } } }],
] as const)('%s packet of %j for %i', (mode, amount, count, reckoning) => {
  expect(calculateTotal({ mode, amount, count, maxCount: 200 }, usdt)).toEqual(reckoning)
})

test('tokens that the wallet holds come first', () => {
  // The ETH entry has the same address and symbol as the held coin, so only the chain filter keeps
  // it out.
  const bnb = { ...usdt, id: 2, address: '', symbol: 'BNB' }
  const balance = { chain: 'BSC', tokenAddress: '', amount: 1 } as BalanceRow
  const config = { tokens: [usdt, bnb, { ...bnb, id: 3, chain: 'ETH' }] }
  expect(selectableTokens(config, 'BSC', [balance]).map(({ id }) => id)).toEqual([2, 1])
})
