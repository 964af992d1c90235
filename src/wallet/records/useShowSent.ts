import { StackActions, useNavigation } from '@react-navigation/native'
import { useEffect } from 'react'
import type { TxRecord } from './txRecords'

/** Opens a transaction above the form that sent it, or in its place when there is nothing more to send. */
export function useShowSent(how: 'push' | 'replace') {
  const navigation = useNavigation()

  // Browsers fetch the screen when it first opens, and the line may be gone right after the payment.
  useEffect(() => {
    import('./TxDetail').catch(() => {}) // it is tried again when it opens
  }, [])

  return (tx: TxRecord) => navigation.dispatch(StackActions[how]('TxDetail', { tx }))
}
