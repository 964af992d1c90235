/*
 * Checks how a backup report is split into wallets that are done and wallets that are still
 * pending. Lists missing from the report count as empty.
 */
import { expect, test } from 'vitest'
import { backupResult } from './backupResult'
import type { BackupReport } from './sessionState'

test.each<[string, BackupReport, { done: number[]; pending: number[] }]>([
  ['nothing', {}, { done: [], pending: [] }],
  ['a wallet named twice', { covered: [1, 2, 2] }, { done: [1, 2], pending: [] }],
  [
    'wallets that had nothing left to do',
    {
      skipped: [
        { walletId: 1, reason: 'no-recovery-pubkey' },
        { walletId: 2, reason: 'already-v3-recovery' },
      ],
    },
    { done: [], pending: [] },
  ],
  [
    'wallets left behind for any reason',
    {
      skipped: [{ walletId: 5, reason: 'busy' }],
      failed: [{ walletId: 4, message: 'no' }],
      skippedNoShare: [{ walletId: 3 }, { walletId: 4 }],
    },
    { done: [], pending: [3, 4, 5] },
  ],
])('a report of %s', (_case, report, result) => {
  // The order counts here: skippedNoShare comes first, then failed, then skipped. In the last case
  // 3, 4, 4, 5 becomes [3, 4, 5].
  expect(backupResult(report)).toEqual(result)
})
