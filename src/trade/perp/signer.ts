import { useSession } from '../../account/session'
import type { OsdexAuthContext } from '../exchange/login'

/** Returns the user and the active wallet, or null without a user, wallet or EVM address. */
export function ctxOrNull(): OsdexAuthContext | null {
  const { user, wallet } = useSession.getState()
  const { id, addresses } = wallet ?? {}
  if (!user || id === undefined || !addresses?.EVM) return null
  return { address: addresses.EVM, user: { id: user.id }, wallet: { id, addresses } }
}
