import { useEffect, useState } from 'react'
import { AppState } from 'react-native'
import { useSession } from '../../account/session'
import { getToken } from '../../api/transport'
import { useInbox } from '../home/useInbox'
import { openBalanceWs } from './balanceSocket'

/** Updates the active wallet's balances while the component is mounted and the app is visible. */
export function useLiveBalances() {
  const walletId = useSession((session) => session.wallet?.id)
  const returns = useForegroundCount()

  useEffect(() => {
    if (walletId === undefined) return
    let subscription: ReturnType<typeof openBalanceWs> | undefined
    let left = false
    getToken().then((token) => {
      if (left) return
      const { patchBalance, refreshBalances } = useSession.getState()
      const receive: typeof patchBalance = (message) => {
        patchBalance(message)
        void useInbox.getState().refresh() // a transfer also creates an inbox entry
      }
      subscription = openBalanceWs(walletId, token, receive, () => void refreshBalances())
    }, console.warn)
    return () => {
      left = true
      subscription?.close()
    }
  }, [walletId, returns])
}

/**
 * Phones may silently close connections in the background, so returning to the app opens a new one.
 */
function useForegroundCount(): number {
  const [returns, setReturns] = useState(0)
  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active') setReturns((count) => count + 1)
    })
    return () => subscription.remove()
  }, [])
  return returns
}
