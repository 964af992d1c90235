import { useEffect } from 'react'
import { useSession } from '../session'
import { signMpc } from './bridge'

/**
 * For every sheet that somebody reads before the wallet signs on a chain: meanwhile, what a signature
 * takes arrives, so that nobody waits for it after the fingerprint.
 */
export function usePreloadSigning(chain: string | false | undefined) {
  const walletId = useSession(({ wallet }) => wallet?.id)
  useEffect(() => {
    if (!chain || walletId === undefined) return
    signMpc()
      .call('getReady', { chain, walletId })
      .catch(() => {}) // the signature asks for it itself
  }, [chain, walletId])
}
