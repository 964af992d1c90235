import { useSession } from './session'

/** Whether a user is signed in; whoever is not is asked to. */
export function requireLogin(): boolean {
  const { user, openOnboarding } = useSession.getState()
  if (!user) openOnboarding('create')
  return !!user
}
