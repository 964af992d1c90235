/*
 * Checks how balances become the lines of the asset list, which transactions belong to a token's
 * page and how a value reads in dollars. Most cases build rows with the helper below, pass them
 * through holdingLists and compare the symbols in order, since the order and the split into main
 * and small are what matter.
 */
import { expect, test } from 'vitest'
import type { BalanceRow } from '../balances/fetchBalances'
import { toTxRecord } from '../records/txRecords'
import { worthText } from './amountText'
import { emptyRow, holdingLists, movedToken } from './holdingGroups'

/**
 * Starts from emptyRow, so a row is verified and has no contract address unless a test overrides
 * this.
 */
const row = (chain: string, symbol: string, amount: number, usd: number): BalanceRow => ({
  ...emptyRow(chain, symbol),
  amount,
  usd,
})

const names = (groups: { symbol: string }[]) => groups.map(({ symbol }) => symbol).join(' ')

test('major tokens come first, and only small balances collapse', () => {
  // BTC stays in the main list at 0.01 dollars because it is a major token. PEPE at 0.99
  // collapses, while SHIB at exactly 1 does not: the limit is exclusive.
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

test('merges a symbol across chains, case-sensitively', () => {
  const rows = [row('ETH', 'USDT', 10, 10), row('BSC', 'USDT', 5, 5), row('BSC', 'usdt', 1, 1)]
  const { main } = holdingLists(rows, 'ALL', '')
  expect(main).toMatchObject([
    { symbol: 'USDT', totalRaw: 15, totalUsd: 15, breakdown: [{}, {}] },
    { symbol: 'usdt' },
  ])
})

test('a fake token does not merge with the genuine one', () => {
  const real = { ...row('ETH', 'USDT', 10, 10), tokenAddress: '0xdAC1' }
  const fake = { ...row('ETH', 'USDT', 1e6, 0), tokenAddress: '0xFa15E', verified: false }
  // NaN must count as 0. A NaN total would fail the "less than 1" check and put this token in the
  // main list.
  const other = { ...row('ETH', 'USDT', 1e6, Number.NaN), tokenAddress: '0xbad', verified: false }
  const { main, small } = holdingLists([fake, real, other], 'ALL', '')
  expect(main).toMatchObject([{ symbol: 'USDT', totalRaw: 10, breakdown: [real] }])
  expect(small.map(({ breakdown }) => breakdown)).toEqual([[fake], [other]])
})

test('a selected network shows its usual tokens, and no lending positions', () => {
  // The USDC lending position is dropped, so USDC appears only as an empty usual token. CAKE comes
  // last despite its higher value, because it is not a major token.
  const rows = [
    row('BSC', 'CAKE', 50, 100),
    row('BSC', 'BNB', 0.01, 5),
    row('ETH', 'ETH', 1, 3000),
    { ...row('BSC', 'USDC', 9, 0), category: 'defi' as const },
  ]
  expect(names(holdingLists(rows, 'BSC', '').main)).toBe('BNB USDT USDC CAKE')
  expect(names(holdingLists(rows, 'BSC', 'us').main)).toBe('USDT USDC')
  // Shown as POL.
  expect(names(holdingLists([], 'POLYGON', 'pol').main)).toBe('MATIC')
})

test('tokens that the user added always show', () => {
  // With an amount of 0 the merge skips MINE, and it is appended afterwards as an added token.
  // That is why DUST, which has a balance, comes first.
  const addedToken = {
    ...row('ETH', 'MINE', 0, 0),
    tokenAddress: '0x3',
    verified: false,
    added: true,
  }
  const dust = { ...row('ETH', 'DUST', 5, 0.01), added: true }
  const { main, small } = holdingLists([addedToken, dust] as BalanceRow[], 'ALL', '')
  expect([names(main), names(small)]).toEqual(['DUST MINE', ''])
})

/**
 * Holding this row is what makes the contract '0xbad' known as fake in the cases below; '0xA0b8'
 * matches no unverified row and counts as genuine USDC.
 */
const FALSE_USDC = { ...row('ETH', 'USDC', 1e6, 0), tokenAddress: '0xbad', verified: false }
const swap = { chain: 'ETH', tx_hash: '0x1', category: 'swap', token_symbol: 'ETH' }
const brought = (contract: string) => [{ direction: 'in', symbol: 'USDC', amount: '2', contract }]
test.each([
  ['the other side of a swap', { ...swap, to_token_symbol: 'USDC' }, true],
  ['a balance change', { ...swap, legs: brought('0xA0b8') }, true],
  ['a fake token with the same name', { ...swap, legs: brought('0xbad') }, false],
  ['a payment of another token', { ...swap, category: 'out' }, false],
])("a token's page lists transactions that contain %s", (_, tx, isListed) => {
  expect(movedToken(toTxRecord(tx), 'USDC', [FALSE_USDC])).toBe(isListed)
})

test.each([
  [0, 0, '$0.00'],
  [2, 0, '--'], // unknown price
  [2, Number.NaN, '--'],
  [1e-9, 1e-7, '$0.00'],
  [2, 6000, '$6,000.00'],
])('%s of a coin, worth %s, reads as %s', (amount, usd, shown) => {
  // An amount without a value means the price is unknown, and NaN is treated like 0 there. With no
  // amount at all, zero dollars is a true figure.
  expect(worthText(amount, usd)).toBe(shown)
})
