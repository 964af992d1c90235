import { fmtT, joinList } from '../../i18n/i18n'
import type { BackupResult } from '../session'

/** Returns the message after a backup, or null if the new code is shown instead or nothing has changed. */
export function backupMessage(
  { recoveryCode, done, pending }: BackupResult,
  t: (text: string) => string,
  labelOf: (walletId: number) => string,
): { title: string; message: string } | null {
  if (recoveryCode) return null
  const names = (walletIds: number[]) => joinList(walletIds.map(labelOf))

  if (pending.length) {
    const backedUp = done.length ? `${t('已备份:')}${names(done)}\n\n` : ''
    const elsewhere = t(
      '以下钱包的密钥不在这台手机上,请在能用它转账的那台手机上打开 App,再点一次备份:',
    )
    return {
      title: fmtT(t('还有 {n} 个钱包要在旧手机上备份'), { n: pending.length }),
      message: `${backedUp}${elsewhere}\n${names(pending)}`,
    }
  }
  if (done.length) {
    return { title: t('备份完成'), message: t('所有 MPC 钱包都可以用你之前保存的那串恢复码找回。') }
  }
  return null
}
