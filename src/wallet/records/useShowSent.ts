import { StackActions, useNavigation } from '@react-navigation/native'
import { useEffect } from 'react'
import type { TxRecord } from './txRecords'

/** Puts a transaction in the place of the form that sent it: an empty one would ask to pay again. */
export function useShowSent() {
  const navigation = useNavigation()

  // Browsers fetch the screen when it first opens, and the line may be gone right after the payment.
  useEffect(() => {
    import('./TxDetail').catch(() => {}) // it is tried again when it opens
  }, [])

  return (tx: TxRecord) => navigation.dispatch(StackActions.replace('TxDetail', { tx }))
}
