import { expect, test } from 'vitest'
import type { BalanceRow } from '../balances/fetchBalances'
import { toTxRecord } from '../records/txRecords'
import { worthText } from './amountText'
import { emptyRow, holdingLists, movedToken } from './holdingGroups'

const row = (chain: string, symbol: string, amount: number, usd: number): BalanceRow => ({
  ...emptyRow(chain, symbol),
  amount,
  usd,
})

const names = (groups: { symbol: string }[]) => groups.map(({ symbol }) => symbol).join(' ')

test('major tokens stand first and are never folded, small change is', () => {
  const rows = [
    row('BSC', 'CAKE', 50, 100),
    row('BTC', 'BTC', 0.0000001, 0.01),
    row('ETH', 'PEPE', 10, 0.99),
    row('ETH', 'SHIB', 10, 1),
  ]
  const { main, small } = holdingLists(rows, 'ALL', '')
  expect(names(main)).toBe('BTC CAKE SHIB')
  expect(names(small)).toBe('PEPE')
})

test('a symbol on two chains is one line, and letter case tells symbols apart', () => {
  const rows = [row('ETH', 'USDT', 10, 10), row('BSC', 'USDT', 5, 5), row('BSC', 'usdt', 1, 1)]
  const { main } = holdingLists(rows, 'ALL', '')
  expect(main).toMatchObject([
    { symbol: 'USDT', totalRaw: 15, totalUsd: 15, breakdown: [{}, {}] },
    { symbol: 'usdt' },
  ])
})

test('a false token neither adds to the true one nor takes its place', () => {
  const real = { ...row('ETH', 'USDT', 10, 10), tokenAddress: '0xdAC1' }
  const fake = { ...row('ETH', 'USDT', 1e6, 0), tokenAddress: '0xFa15E', verified: false }
  const other = { ...row('ETH', 'USDT', 1e6, Number.NaN), tokenAddress: '0xbad', verified: false }
  const { main, small } = holdingLists([fake, real, other], 'ALL', '')
  expect(main).toMatchObject([{ symbol: 'USDT', totalRaw: 10, breakdown: [real] }])
  expect(small.map(({ breakdown }) => breakdown)).toEqual([[fake], [other]])
})

test('a chosen network shows its usual tokens, held or not, and no lending', () => {
  const rows = [
    row('BSC', 'CAKE', 50, 100),
    row('BSC', 'BNB', 0.01, 5),
    row('ETH', 'ETH', 1, 3000),
    { ...row('BSC', 'USDC', 9, 0), category: 'defi' as const },
  ]
  expect(names(holdingLists(rows, 'BSC', '').main)).toBe('BNB USDT USDC CAKE')
  expect(names(holdingLists(rows, 'BSC', 'us').main)).toBe('USDT USDC')
})

test('what somebody has added always shows', () => {
  const mine = { ...row('ETH', 'MINE', 0, 0), tokenAddress: '0x3', verified: false, added: true }
  const dust = { ...row('ETH', 'DUST', 5, 0.01), added: true }
  const { main, small } = holdingLists([mine, dust] as BalanceRow[], 'ALL', '')
  expect([names(main), names(small)]).toEqual(['DUST MINE', ''])
})

const FALSE_USDC = { ...row('ETH', 'USDC', 1e6, 0), tokenAddress: '0xbad', verified: false }
const swap = { chain: 'ETH', tx_hash: '0x1', category: 'swap', token_symbol: 'ETH' }
const brought = (contract: string) => [{ direction: 'in', symbol: 'USDC', amount: '2', contract }]
test.each([
  ['its other half', { ...swap, to_token_symbol: 'USDC' }, true],
  ['one of its legs', { ...swap, legs: brought('0xA0b8') }, true],
  ['a false token of its name', { ...swap, legs: brought('0xbad') }, false],
  ['a payment of another token', { ...swap, category: 'out' }, false],
])("a token's page lists a swap by %s", (_, tx, isListed) => {
  expect(movedToken(toTxRecord(tx), 'USDC', [FALSE_USDC])).toBe(isListed)
})

test.each([
  [0, 0, '$0.00'],
  [2, 0, '--'], // unknown price
  [2, Number.NaN, '--'],
  [1e-9, 1e-7, '$0.00'],
  [2, 6000, '$6,000.00'],
])('%s of a coin, worth %s, reads as %s', (amount, usd, shown) => {
  expect(worthText(amount, usd)).toBe(shown)
})
