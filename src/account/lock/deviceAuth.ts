import { translate, useI18n } from '../../i18n/i18n'
import { authenticate, deviceAuthSupport } from '../../platform/deviceAuth'
import { runSysAuth } from '../keys/sysAuth'

/** Asks for face, finger or passcode. False also when the device cannot ask. */
export async function confirmDeviceAuth(reason: string): Promise<boolean> {
  const cancelLabel = translate(useI18n.getState().lang, '取消')
  try {
    await runSysAuth(() => authenticate({ reason, cancelLabel }))
    return true
  } catch {
    return false
  }
}

/**
 * The same, but whoever holds a device without a lock is taken for its owner: nobody else could have
 * taken the lock off. Where the device does not say, it has one.
 */
export const ownerAgrees = async (reason: string): Promise<boolean> =>
  (await confirmDeviceAuth(reason)) ||
  deviceAuthSupport().then(
    ({ secured }) => !secured,
    () => false,
  )

export async function deviceAuthAvailable(): Promise<boolean> {
  try {
    return (await deviceAuthSupport()).secured
  } catch {
    return false
  }
}
