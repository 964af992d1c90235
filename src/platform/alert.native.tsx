import { Alert as NativeAlert } from 'react-native'
import type { AlertApi } from './alert.types'

export const Alert: AlertApi = NativeAlert

/** The system draws its own alerts; only the browser needs a host. */
export function AlertHost() {
  return null
}
