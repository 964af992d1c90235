import { translated } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'
import { mpc2 } from '../keys/bridge'
import { useSession } from '../session'
import { activateRecoveryCode } from './activateRecoveryCode'
import { oldCodeNote } from './oldCodeNote'

/**
 * Replaces the account's recovery code. Returns the new code and the wallets that it can't restore,
 * or null if the user cancels. The old code works until the service accepts the new one, so a
 * failure changes nothing. `acceptedIds` lists the wallets that the user has been told about.
 */
export async function rotateRecoveryCode(
  tempToken: string,
  acceptedIds: number[],
  onSilence: () => void,
) {
  const { id: userId } = await useSession.getState().ensurePasskeySession()
  const next = await mpc2.call('genRecoveryCode')
  // Required even if this device knows no wallets: if their list could not be loaded, the new code would
  // restore none of them.
  const { left: missingIds } = await mpc2.call('prepareRotate', { userId, code: next.code })
  if (missingIds.some((id) => !acceptedIds.includes(id))) {
    // Wallets with keys on another phone must not prevent a new code for the others.
    const note = oldCodeNote(missingIds, translated) ?? ''
    if (!(await askToConfirm(translated('有钱包留在旧恢复码下'), note, translated('继续'))))
      return null
  }
  await activateRecoveryCode(next.pubkey, tempToken, onSilence)
  // Replaces the copies for the export, which only the old code can open.
  void mpc2.call('autoRestoreAll', { userId }).catch(() => {}) // retried at the next start
  return { code: next.code, missingIds }
}
