import { StackActions, useNavigation } from '@react-navigation/native'
import { useEffect } from 'react'
import type { TxRecord } from './txRecords'

/** Opens the page of a sent transaction, above the form or in its place. */
export function useShowSent(how: 'push' | 'replace') {
  const navigation = useNavigation()

  // Loads the screen's code early, because the connection may be lost after the payment.
  useEffect(() => {
    import('./TxDetail').catch(() => {}) // opening the screen tries again
  }, [])

  return (tx: TxRecord) => navigation.dispatch(StackActions[how]('TxDetail', { tx }))
}
