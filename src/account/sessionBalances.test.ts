/*
 * Applies pushed balances to two fixed rows, ETH worth 2000 and USDC worth 1, and compares the
 * resulting values and digits.
 */
import { expect, test } from 'vitest'
import type { BalanceRow } from '../wallet/balances/fetchBalances'
import { withPushedBalance } from './sessionBalances'

const row = (symbol: string, tokenAddress: string, usd: number): BalanceRow => ({
  chain: 'ETH',
  symbol,
  tokenAddress,
  amount: 1,
  amountText: '1',
  usd,
  decimals: 18,
  verified: true,
  category: 'token',
})
/**
 * Mixed case, so the lowercase push below proves that matching ignores case.
 */
const usdc = `0x${'Ab'.repeat(20)}`
const rows = [row('ETH', '', 2000), row('USDC', usdc, 1)]

// An unreadable balanceUsd counts as 0. At amount zero, ETH keeps its row, but USDC loses its own
// because it isn't marked as added.
test.each([
  [{ symbol: 'ETH', balanceRaw: '0.123456789012345678', balanceUsd: '246' }, [246, 1]],
  [{ symbol: 'ETH', balanceRaw: 0 }, [0, 1]],
  [
    { symbol: 'USDC', tokenAddress: usdc.toLowerCase(), balanceRaw: '3', balanceUsd: 'n/a' },
    [2000, 0],
  ],
  [{ symbol: 'USDC', tokenAddress: usdc, balanceRaw: '0' }, [2000]],
  [{ symbol: 'USDC', tokenAddress: '0xCd', balanceRaw: '5' }, undefined],
])('after %j the rows are worth %j', (pushed, worth) => {
  const patched = withPushedBalance(rows, { type: 'balance', chain: 'ETH', ...pushed })
  // An unlisted token returns null, which the optional chaining turns into undefined.
  expect(patched?.map(({ usd }) => usd)).toEqual(worth)
})

test('a pushed amount keeps all its digits', () => {
  const balanceRaw = '0.123456789012345678'
  const pushed = { type: 'balance', chain: 'ETH', symbol: 'ETH', balanceRaw } as const
  // Checks the text because a number can't hold 18 decimals exactly.
  expect(withPushedBalance(rows, pushed)?.[0]?.amountText).toBe(balanceRaw)
})
