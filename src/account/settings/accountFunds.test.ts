import { expect, test } from 'vitest'
import { accountFunds } from './accountFunds'

const wallets = [{ id: 1, totalUsd: 40 }, { id: 2, totalUsd: 0.5 }, { id: 3 }]

test.each([
  [1, 0.25, 0.75], // the list still has the active wallet's old total
  [3, 0, 40.5],
  [undefined, 0, 40.5],
])('with wallet %s active and worth %d the account holds %d', (activeId, activeUsd, funds) => {
  expect(accountFunds(wallets, activeId, activeUsd)).toBe(funds)
})
