import { useSession } from '../../account/session'

/** Wraps an action that needs a wallet. Without one, it opens the onboarding. */
export function useRequireWallet() {
  const loadWallet = useSession((session) => session.loadWallet)
  const openOnboarding = useSession((session) => session.openOnboarding)

  return (open: () => void) => async () => {
    const { user, wallet } = useSession.getState()
    // The wallets may still be loading after the sign-in.
    if (user && !wallet) await loadWallet()
    if (useSession.getState().wallet) open()
    else openOnboarding('create')
  }
}
