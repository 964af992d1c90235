import { useEffect } from 'react'
import { useSession } from '../../account/session'
import { getToken } from '../../api/transport'
import { type BalanceSubscription, openBalanceWs } from './balanceSocket'

/** Keeps the active wallet's balances current while the calling screen exists. */
export function useLiveBalances() {
  const walletId = useSession((session) => session.wallet?.id)

  useEffect(() => {
    if (walletId === undefined) return
    let subscription: BalanceSubscription | undefined
    let left = false
    getToken().then((token) => {
      if (left) return
      subscription = openBalanceWs(walletId, token, useSession.getState().patchBalance)
    }, console.warn)
    return () => {
      left = true
      subscription?.close()
    }
  }, [walletId])
}
