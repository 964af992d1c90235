import type { BackupReport, BackupResult } from './sessionState'

/** Reasons that mean: there was nothing left to do for the wallet. */
const NOTHING_TO_DO = ['already-v3-recovery', 'no-recovery-pubkey']

const once = (ids: unknown[]) => [...new Set(ids.filter(Boolean).map(Number))]

/** Which wallets a backup reached, and which have to be backed up on another device. */
export function backupResult(report: BackupReport): Omit<BackupResult, 'recoveryCode'> {
  const { covered = [], skippedNoShare = [], failed = [], skipped = [] } = report
  const left = skipped.filter(({ reason }) => !NOTHING_TO_DO.includes(reason ?? ''))
  return {
    done: once(covered),
    pending: once([...skippedNoShare, ...failed, ...left].map(({ walletId }) => walletId)),
  }
}
