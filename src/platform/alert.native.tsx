import { requireOptionalNativeModule } from 'expo'
import { useEffect } from 'react'
import { Alert as NativeAlert } from 'react-native'
import type { AlertApi } from './alert.types'
import { useIsAppVisible, whenAppVisible } from './useAppLock'

type Guard = { showAlerts?(shown: boolean): Promise<void> }
const guard = requireOptionalNativeModule<Guard>('vx-screen-guard')

export const Alert: AlertApi = {
  alert: (...args) => whenAppVisible(() => NativeAlert.alert(...args)),
}

/** Uses the system's alerts. On iOS, an open alert would stay above the lock. */
export function AlertHost() {
  const isInSight = useIsAppVisible()
  useEffect(() => void guard?.showAlerts?.(isInSight), [isInSight])
  return null
}
