/*
 * Checks the sum over several wallets, above all that money at a shared address counts once.
 */
import { expect, test } from 'vitest'
import { accountFunds } from './accountFunds'

// In the last case both wallets list 4 dollars at 0xa, so the second adds only 6 - 4 = 2 to the
// first one's 5.
test.each<[Parameters<typeof accountFunds>[0], number | null]>([
  [[], 0],
  [[{ totalUsd: 0.7 }, { totalUsd: 0.2 }, { totalUsd: 0.1 }], 1],
  [[{ totalUsd: 40 }, {}], null], // an unknown balance must not count as 0
  [
    [
      { totalUsd: 5, addresses: { EVM: '0xa' } },
      { totalUsd: 7, addresses: { EVM: '0xa', SOL: 's' } },
      { totalUsd: 7, addresses: { EVM: '0xa', SOL: 's' } },
      { totalUsd: 2, addresses: { EVM: '0xb' } },
    ],
    9,
  ],
  [
    [
      { totalUsd: 5, addresses: { EVM: '0xa', TRX: 't' }, usdByAddress: { '0xa': 4, t: 1 } },
      { totalUsd: 6, addresses: { EVM: '0xa', SOL: 's' }, usdByAddress: { '0xa': 4, s: 2 } },
    ],
    7,
  ],
])('%j hold %j', (wallets, funds) => {
  // `toBe` compares exactly: adding 0.7, 0.2 and 0.1 as floats would miss 1.
  expect(accountFunds(wallets)).toBe(funds)
})
