import { useRef, useState } from 'react'
import { useT } from '../../i18n/i18n'
import { navigationRef } from '../../navigation/navigationRef'
import { Alert } from '../../platform/alert'
import { humanError } from '../../ui/humanError'
import { isMissingPasskey } from '../NoLocalPasskeyError'
import { useSession } from '../session'
import { backupMessage } from './backupMessage'
import type { WalletNotice } from './computeNotices'
import { labelIn } from './noticeCopy'
import { promptEnableHere, promptNoPasskey } from './promptEnableHere'

/** What a screen can do about the notices. `busy` tells that its backup is running. */
export function useWalletActions() {
  const t = useT()
  const [busy, setBusy] = useState<'backup' | null>(null)
  // A second tap may come before the first one has drawn the button as busy.
  const running = useRef(false)

  async function backup() {
    if (running.current) return
    running.current = true
    setBusy('backup')
    try {
      const result = await useSession.getState().oneTapBackup()
      const told = backupMessage(result, t, labelIn(useSession.getState().wallets))
      if (told) Alert.alert(told.title, told.message)
    } catch (error) {
      if (isMissingPasskey(error)) promptNoPasskey(t)
      else Alert.alert(t('备份没有完成'), humanError(error))
    } finally {
      running.current = false
      setBusy(null)
    }
  }

  function saveSeed(walletId: number) {
    if (navigationRef.isReady()) navigationRef.navigate('SeedBackup', { walletId })
  }

  const enableHere = (walletId: number) => {
    const { wallets } = useSession.getState()
    promptEnableHere(t, wallets.find(({ id }) => id === walletId)?.scheme)
  }

  /** Does what the button of a notice promises. */
  async function run({ kind, walletIds: [walletId] }: WalletNotice) {
    if (kind === 'recovery') await backup()
    else if (walletId === undefined) return
    else if (kind === 'readonly') enableHere(walletId)
    else saveSeed(walletId)
  }

  return { backup, saveSeed, enableHere, run, busy }
}
