import { translated } from '../../i18n/i18n'
import { authenticate, deviceAuthSupport } from '../../platform/deviceAuth'
import { runSysAuth } from '../keys/sysAuth'

/** Asks for face, finger or passcode, and fails when the owner does not confirm. */
export const askDevice = (reason: string) =>
  runSysAuth(() => authenticate(reason || translated('请验证身份')))

/**
 * Whether the owner is there. Whoever holds a device without a lock is taken for its owner:
 * nobody else could have taken the lock off. Where the device does not say, it has one.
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
