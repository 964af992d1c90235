/*
 * Asks the system for its own prompt and translates its answers into the shared types. A prompt
 * that does not succeed becomes a thrown error.
 */
import {
  AuthenticationType,
  authenticateAsync,
  getEnrolledLevelAsync,
  hasHardwareAsync,
  isEnrolledAsync,
  SecurityLevel,
  supportedAuthenticationTypesAsync,
} from 'expo-local-authentication'
import { translated } from '../i18n/i18n'
import type { DeviceAuth } from './deviceAuth.types'

export const authenticate: DeviceAuth['authenticate'] = async (reason) => {
  const cancelLabel = translated('取消')
  // A cancelled prompt comes back as a result with `success: false`, so it has to be checked here.
  const result = await authenticateAsync({ promptMessage: reason, cancelLabel })
  if (!result.success) throw new Error(result.error || 'auth_failed')
}

export const deviceAuthSupport: DeviceAuth['deviceAuthSupport'] = async () => {
  const [hardware, enrolled, level, types] = await Promise.all([
    hasHardwareAsync(),
    isEnrolledAsync(),
    getEnrolledLevelAsync(),
    supportedAuthenticationTypesAsync(),
  ])
  const kinds: ('face' | 'fingerprint')[] = []
  if (types.includes(AuthenticationType.FACIAL_RECOGNITION)) kinds.push('face')
  if (types.includes(AuthenticationType.FINGERPRINT)) kinds.push('fingerprint')
  // With only a passcode, `secured` is true and `enrolled` is false. `kinds` leaves out other
  // sensors, such as iris.
  return { hardware, enrolled, secured: level !== SecurityLevel.NONE, kinds }
}

/** Renders nothing: only the browser's simulated prompt needs a host. */
export function DeviceAuthHost() {
  return null
}
