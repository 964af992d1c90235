import { useSession } from '../../account/session'

/** For what needs a wallet: whoever has none is led to one. */
export function useRequireWallet() {
  const loadWallet = useSession((session) => session.loadWallet)
  const openOnboarding = useSession((session) => session.openOnboarding)

  return (open: () => void) => async () => {
    const { user, wallet } = useSession.getState()
    // Right after the sign-in the wallets may still be on their way.
    if (user && !wallet) await loadWallet()
    if (useSession.getState().wallet) open()
    else openOnboarding('create')
  }
}
