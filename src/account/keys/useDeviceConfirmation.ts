import { useT } from '../../i18n/i18n'
import { authenticate } from '../../platform/deviceAuth'
import { runSysAuth } from './sysAuth'

/** The device's prompt as the key-worker pages ask for it. The reason arrives translated. */
export function useDeviceConfirmation() {
  const t = useT()
  return (reason: string) =>
    runSysAuth(() => authenticate({ reason: reason || t('请验证身份'), cancelLabel: t('取消') }))
}
