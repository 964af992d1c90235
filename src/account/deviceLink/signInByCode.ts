import type { CodeCheck } from '../../api/account'
import { mpc2 } from '../keys/bridge'
import { useSession } from '../session'

/** Leaves a passkey of the account on this device, unless it has one. */
export const ensurePasskey = () => mpc2.call('ensurePasskey', { deviceName: 'Zelvian Wallet' })

/** Signs a new device in with an e-mailed code. */
export async function signInByCode({ token, userId, tempToken = '' }: CodeCheck, email: string) {
  const { setSession } = useSession.getState()
  if (token && userId) return setSession(token, userId, email)

  const account = await mpc2.call('register', { tempToken })
  await setSession(account.token, account.userId, email)
  if (useSession.getState().wallets.some(({ scheme }) => scheme === 'dkls23_2of3')) {
    // The keys arrive without it too; the next key operation asks again.
    await ensurePasskey().catch(() => {})
  }
}
