import { translated } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'
import { mpc2 } from '../keys/bridge'
import { useSession } from '../session'
import { activateRecoveryCode } from './activateRecoveryCode'
import { oldCodeNote } from './oldCodeNote'

/**
 * Replaces the account's recovery code and answers the new one with the wallets that it does not restore,
 * or null when the user thinks better of it. The old code works until the service has agreed, so a failure
 * leaves everything as it was. `known` are the wallets that the user was told of.
 */
export async function rotateRecoveryCode(
  tempToken: string,
  known: number[],
  onSilence: () => void,
) {
  const { id: userId } = await useSession.getState().ensurePasskeySession()
  const next = await mpc2.call('genRecoveryCode')
  // Also where this device knows of no wallets: their list may just not have arrived, and the new code
  // would bring none of them back.
  const { left } = await mpc2.call('prepareRotate', { userId, code: next.code })
  if (left.some((id) => !known.includes(id))) {
    // Wallets whose keys are on another phone, or lost, do not hold back the others.
    const note = oldCodeNote(left, translated) ?? ''
    if (!(await askToConfirm(translated('有钱包留在旧恢复码下'), note, translated('继续'))))
      return null
  }
  await activateRecoveryCode(next.pubkey, tempToken, onSilence)
  // What this device keeps for an export opens with the new code from now on.
  void mpc2.call('autoRestoreAll', { userId }).catch(() => {}) // the next start sees to it, too
  return { code: next.code, left }
}
