import { useEffect } from 'react'
import { useSession } from '../session'
import { signMpc } from './bridge'

/** Preloads everything that a signature needs while the user reads the confirmation sheet. */
export function usePreloadSigning(chain: string | false | undefined) {
  const walletId = useSession(({ wallet }) => wallet?.id)
  useEffect(() => {
    if (!chain || walletId === undefined) return
    signMpc()
      .call('getReady', { chain, walletId })
      .catch(() => {}) // the signature loads it if this fails
  }, [chain, walletId])
}
