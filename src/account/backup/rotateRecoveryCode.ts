import { mpc2 } from '../keys/bridge'
import { useSession } from '../session'
import { putInForce } from './putInForce'

/**
 * Replaces the account's recovery code and answers the new one. The old code works until the
 * service has agreed, so a failure leaves everything as it was.
 */
export async function rotateRecoveryCode(tempToken: string, onSilence: () => void) {
  await useSession.getState().ensurePasskeySession()
  const next = await mpc2.call('genRecoveryCode')

  const { user, wallets } = useSession.getState()
  if (!user) throw new Error('未登录')
  if (wallets.some(({ scheme }) => scheme === 'dkls23_2of3')) {
    // The backup itself says what is missing.
    await mpc2.call('ensurePasskey', { deviceName: 'Zelvian Wallet' }).catch(() => {})
    await mpc2.call('prepareRotate', { userId: user.id, code: next.code })
  }
  await putInForce(next.pubkey, tempToken, onSilence)
  // This device's own copies open with the new code from now on; the next sign-in would see to it too.
  void mpc2.call('upgradeBoxesToV3', { userId: user.id }).catch(() => {})
  return next.code
}
