/*
 * Turns a wallet notice into the step that resolves it: a backup, the seed phrase screen, or a
 * prompt to enable the wallet on this device. `run` dispatches on the kind of the notice to the
 * other functions, which callers can also use directly. Wallets are read from the session store
 * when an action runs, not from a render.
 */
import { useT } from '../../i18n/i18n'
import { navigationRef } from '../../navigation/navigationRef'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { useBusy } from '../../ui/useBusy'
import { isMissingPasskey } from '../NoLocalPasskeyError'
import { useSession } from '../session'
import { backupMessage } from './backupMessage'
import type { WalletNotice } from './computeNotices'
import { labelIn } from './noticeCopy'
import { promptEnableHere, promptNoPasskey } from './promptEnableHere'

/** The actions of notices. `busy` is set while one is running. */
export function useWalletActions() {
  const t = useT()
  const { busy, run: runBackup } = useBusy()

  const backup = () =>
    runBackup(async () => {
      try {
        const result = await useSession.getState().oneTapBackup()
        // Read after the await, so the labels come from the wallet list as the backup left it.
        const notice = backupMessage(result, t, labelIn(useSession.getState().wallets))
        if (notice) void showMessage(notice.title, notice.message)
      } catch (error) {
        if (isMissingPasskey(error)) promptNoPasskey(t)
        else void showMessage(t('备份没有完成'), humanError(error))
      }
    })

  function saveSeed(walletId: number) {
    if (navigationRef.isReady()) navigationRef.navigate('SeedBackup', { walletId })
  }

  const enableHere = (walletId: number) => {
    const { wallets } = useSession.getState()
    promptEnableHere(t, wallets.find(({ id }) => id === walletId)?.scheme)
  }

  /** Runs the action of a notice. */
  async function run({ kind, walletIds: [walletId] }: WalletNotice) {
    // Recovery is tested first because it needs no wallet id. The other kinds do nothing if
    // `walletIds` is empty.
    if (kind === 'recovery') await backup()
    else if (walletId === undefined) return
    else if (kind === 'readonly') enableHere(walletId)
    else saveSeed(walletId)
  }

  // Only the backup sets `busy`; the other actions finish at once.
  return { backup, saveSeed, enableHere, run, busy: busy ? ('backup' as const) : null }
}
