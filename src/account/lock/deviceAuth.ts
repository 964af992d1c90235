import { translated } from '../../i18n/i18n'
import { authenticate, deviceAuthSupport } from '../../platform/deviceAuth'
import { runSysAuth } from '../keys/sysAuth'

/** Asks for the face, fingerprint or passcode. Throws if the owner doesn't confirm. */
export const askDevice = (reason: string) =>
  runSysAuth(() => authenticate(reason || translated('请验证身份')))

/**
 * Returns true on devices without a screen lock, which can't authenticate anybody. Only the owner can have
 * removed the lock. If the device doesn't report one, assume that it exists.
 */
export async function confirmDeviceAuth(reason: string): Promise<boolean> {
  try {
    await askDevice(reason)
    return true
  } catch {
    return deviceAuthSupport().then(
      ({ secured }) => !secured,
      () => false,
    )
  }
}

export async function deviceAuthAvailable(): Promise<boolean> {
  try {
    return (await deviceAuthSupport()).secured
  } catch {
    return false
  }
}
