import { Alert as NativeAlert } from 'react-native'
import type { AlertApi } from './alert.types'
import { onceUnlocked } from './useAppLock'

export const Alert: AlertApi = {
  alert: (...question) => onceUnlocked(() => NativeAlert.alert(...question)),
}

/** The system draws its own alerts; only the browser needs a host. */
export function AlertHost() {
  return null
}
