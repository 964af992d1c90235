/*
 * Fixes which amounts and approval texts are derived from a record, including records that lack
 * most fields. Null means that there is nothing meaningful to show, which differs from a real
 * zero.
 */
import { expect, test } from 'vitest'
import { allowanceText, txFacts } from './txFacts'

const base = { chain: 'ETH', hash: '0x1', ts: 0, status: 'confirmed' }

// A zero USDT amount is hidden for a contract call but shown as '0 USDT' for a plain transfer.
// 0.00000042 must not turn into 4.2e-7, which is how JavaScript prints that number by default.
test.each([
  [{ ...base, direction: 'in', symbol: 'MATIC', amount: '12.5' }, '12.5 POL'],
  [{ ...base, direction: 'out', symbol: 'CALL', category: 'contract', amount: 3 }, null],
  [{ ...base, direction: 'out', symbol: 'USDT', category: 'contract', amount: 0 }, null],
  [{ ...base, direction: 'out', symbol: 'USDT', amount: 0 }, '0 USDT'],
  [{ ...base, direction: 'in', symbol: 'ETH', amount: 0.00000042 }, '0.00000042 ETH'],
  [{}, null],
] as const)('%j shows the amount %j', (tx, amountText) => {
  expect(txFacts(tx).amountText).toBe(amountText)
})

// The paid side comes first, and MATIC is renamed to POL there too.
test('a swap shows both of its amounts', () => {
  const paid = { direction: 'out', symbol: 'MATIC', amount: 50 } as const
  const tx = { ...base, ...paid, category: 'swap', toSymbol: 'ETH', toAmount: 0.01 }
  expect(txFacts(tx).changes).toEqual([
    { ...paid, symbol: 'POL' },
    { direction: 'in', symbol: 'ETH', amount: 0.01 },
  ])
})

test.each([
  ['unlimited', '无限额度'],
  ['0', '已撤销'],
  ['1000', '1000 USDT'],
  [undefined, null],
])('an approval of %s reads %s', (approveAmount, text) => {
  expect(allowanceText({ approveAmount, approveToken: 'USDT' })).toBe(text)
})
