import type { BackupReport, BackupResult } from './sessionState'

/** Reasons for skipping a wallet that already has a backup. */
const ALREADY_BACKED_UP = ['already-v3-recovery', 'no-recovery-pubkey']

const uniqueIds = (ids: unknown[]) => [...new Set(ids.filter(Boolean).map(Number))]

/** Splits the wallets into those with a backup and those that another device has to back up. */
export function backupResult(report: BackupReport): Omit<BackupResult, 'recoveryCode'> {
  const { covered = [], skippedNoShare = [], failed = [], skipped = [] } = report
  const left = skipped.filter(({ reason }) => !ALREADY_BACKED_UP.includes(reason ?? ''))
  return {
    done: uniqueIds(covered),
    pending: uniqueIds([...skippedNoShare, ...failed, ...left].map(({ walletId }) => walletId)),
  }
}
