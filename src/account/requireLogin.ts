import { useSession } from './session'

/** Returns whether a user is signed in. If not, opens the sign-in sheet. */
export function requireLogin(): boolean {
  const { user, openOnboarding } = useSession.getState()
  if (!user) openOnboarding('create')
  return !!user
}
