import { fmtT, joinList } from '../../i18n/i18n'
import { labelIn } from '../notices/noticeCopy'
import { useSession, type WalletRecord } from '../session'

/**
 * Returns the wallets that a new recovery code can't restore, because their keys are on another phone or
 * lost.
 */
export const keysElsewhere = (wallets: WalletRecord[]) =>
  wallets
    .filter(({ scheme, hasLocalShare }) => scheme === 'dkls23_2of3' && hasLocalShare === false)
    .map(({ id }) => id)

/** Explains which code restores which wallet. Returns null if a new code restores all of them. */
export function oldCodeNote(walletIds: number[], t: (text: string) => string): string | null {
  if (walletIds.length === 0) return null
  const wallets = joinList(walletIds.map(labelIn(useSession.getState().wallets)))
  return fmtT(
    t('请保留旧恢复码:只有它能找回 {wallets}。新恢复码用于其他所有钱包,包括以后新建的。'),
    { wallets },
  )
}
