/*
 * Checks the two pure helpers of the token form, the reading of responses and the choice of
 * holdings.
 */
import { expect, test } from 'vitest'
import type { BalanceRow } from '../../wallet/balances/fetchBalances'
import { pickableHoldings, readToken } from './useTokenPick'

test('name, logo and symbol of a token are read from all known response formats', () => {
  // Zero decimals are valid but falsy, so a check by truthiness would lose them.
  const expected = { symbol: 'ABC', name: 'Abc coin', logo: 'https://host/a.png', decimals: 0 }
  const fields = { symbol: '$ABC', name: 'Abc coin', logo: 'https://host/a.png', decimals: 0 }
  const other = { tokenSymbol: 'ABC', tokenName: 'Abc coin', logoUrl: 'https://host/a.png' }
  expect(readToken({ token: fields })).toEqual(expected)
  expect(readToken({ ...other, decimals: 0 })).toEqual(expected)
})

test('the twenty most valuable tokens with a contract are offered', () => {
  const row = (fields: Partial<BalanceRow>) =>
    ({ tokenAddress: '0x1', amount: 1, usd: 0, category: 'token', ...fields }) as BalanceRow
  const many = Array.from({ length: 25 }, (_, usd) => row({ usd }))
  // Each of these breaks one condition of the filter, and at 99 dollars it would lead the list if
  // let through.
  const others = [row({ tokenAddress: '' }), row({ amount: 0 }), row({ category: 'defi' })]
  const offered = pickableHoldings([...others.map((each) => ({ ...each, usd: 99 })), ...many])
  // The rows come in ascending, worth 0 to 24, so 24 down to 5 proves both the sorting and the
  // cut.
  expect(offered.map(({ usd }) => usd)).toEqual(Array.from({ length: 20 }, (_, i) => 24 - i))
})
