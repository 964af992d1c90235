/*
 * Checks how an order picks its two tokens and how a percentage of the balance becomes an amount.
 * The token tests use `toBe` to require the very object from the list, not an equal copy.
 */
import { expect, test } from 'vitest'
import type { SwapToken } from '../../api/wallet'
import { baseToken, shareOf, stableToken } from './spotOrder'

/**
 * The addresses mix upper and lower case, so the lookup with a lower-case contract below proves
 * that case is ignored.
 */
const USDC: SwapToken = { symbol: 'USDC', address: `0xA0${'b'.repeat(38)}`, decimals: 6 }
const USDT: SwapToken = { symbol: 'USDT', address: `0xdA${'c'.repeat(38)}`, decimals: 6 }
const ETH: SwapToken = { symbol: 'ETH', address: '0xEeee', decimals: 18, isNative: true }

const target = { chain: 'ETH', contract: 'native', symbol: 'ETH', decimals: null }

test("the swap service's token list has priority over the page's data", () => {
  expect(baseToken(target, [USDC, ETH])).toBe(ETH)
  expect(baseToken({ ...target, contract: USDC.address.toLowerCase() }, [USDT, USDC])).toBe(USDC)
  expect(baseToken({ ...target, contract: '0xother', decimals: 4 }, [USDC]).decimals).toBe(4)
  // With an empty list the native coin is built from the target alone, with its symbol in
  // capitals.
  expect(baseToken({ ...target, chain: 'SOL', symbol: 'sol' }, [])).toMatchObject({
    symbol: 'SOL',
    decimals: 9,
    isNative: true,
  })
})

test('a stablecoin is bought with another stablecoin', () => {
  // USDC wins although USDT comes first in the list. In the last case the callback's larger
  // figure, 25 against 3, puts USDT ahead.
  expect(stableToken(ETH, [ETH, USDT, USDC])).toBe(USDC)
  expect(stableToken(USDC, [ETH, USDC, USDT])).toBe(USDT)
  expect(stableToken(USDC, [ETH, USDC])).toBeUndefined()
  expect(
    stableToken(ETH, [ETH, USDC, USDT], ({ symbol }) => (symbol === 'USDT' ? '25' : '3')),
  ).toBe(USDT)
})

// The amounts are strings, so the full balance keeps all 18 decimals, while a part is cut to
// eight. The reserve is subtracted from 2 to give 1.9994, and a balance below the reserve gives 0,
// not a negative amount.
test.each([
  ['1.123456789012345678', 100, undefined, '1.123456789012345678'],
  ['1.123456789012345678', 50, undefined, '0.56172839'], // rounded down
  ['3', 25, undefined, '0.75'],
  ['2', 100, '0.0006', '1.9994'],
  ['0.0005', 100, '0.0006', '0'],
])(
  'with a balance of %s, %i%% and a reserve of %s give %s',
  (available, percent, reserve, share) => {
    expect(shareOf(available, percent, reserve)).toBe(share)
  },
)
