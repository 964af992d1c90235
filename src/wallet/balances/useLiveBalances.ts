import { useEffect, useState } from 'react'
import { AppState } from 'react-native'
import { useSession } from '../../account/session'
import { getToken } from '../../api/transport'
import { useInbox } from '../home/useInbox'
import { openBalanceWs } from './balanceSocket'

/** Keeps the active wallet's balances current while its caller exists and is not asleep. */
export function useLiveBalances() {
  const walletId = useSession((session) => session.wallet?.id)
  const returns = useReturns()

  useEffect(() => {
    if (walletId === undefined) return
    let subscription: ReturnType<typeof openBalanceWs> | undefined
    let left = false
    getToken().then((token) => {
      if (left) return
      const { patchBalance, refreshBalances } = useSession.getState()
      const receive: typeof patchBalance = (message) => {
        patchBalance(message)
        void useInbox.getState().refresh() // money that moved is news
      }
      subscription = openBalanceWs(walletId, token, receive, () => void refreshBalances())
    }, console.warn)
    return () => {
      left = true
      subscription?.close()
    }
  }, [walletId, returns])
}

/** Phones cut the lines of an app that rests, and don't always say so: each return opens a new one. */
function useReturns(): number {
  const [returns, setReturns] = useState(0)
  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active') setReturns((count) => count + 1)
    })
    return () => subscription.remove()
  }, [])
  return returns
}
