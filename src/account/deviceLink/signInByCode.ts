import type { CodeCheck } from '../../api/account'
import { mpc2 } from '../keys/bridge'
import { useSession } from '../session'

/** Signs in on a new device with an e-mail code. */
export async function signInByCode({ token, userId, tempToken = '' }: CodeCheck, email: string) {
  const { setSession } = useSession.getState()
  if (token && userId) return setSession(token, userId, email)

  const account = await mpc2.call('register', { tempToken })
  await setSession(account.token, account.userId, email)
}
