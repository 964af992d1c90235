/*
 * Shows the app lock switch and lets it change only after the device has confirmed its owner. The
 * switch displays the stored value, so a refused or cancelled prompt leaves it where it was.
 */
import { useT } from '../../i18n/i18n'
import { useAppLock } from '../../platform/useAppLock'
import { showMessage } from '../../ui/dialogs'
import { SwitchRow } from '../../ui/rows'
import { useBusy } from '../../ui/useBusy'
import { confirmDeviceAuth, deviceAuthAvailable } from '../lock/deviceAuth'

/** Changing the app lock requires the owner's authentication. */
export function AppLockRow() {
  const t = useT()
  const { enabled, setEnabled } = useAppLock()
  const { busy, run } = useBusy()

  async function change(on: boolean) {
    // Only switching on needs this check, since a lock without any device credential could not be
    // opened. Switching off goes straight to the prompt.
    if (on && !(await deviceAuthAvailable())) {
      void showMessage(
        t('无法开启应用锁'),
        t('请先在手机系统设置里开启锁屏密码或面容/指纹,再回来开启。'),
      )
    } else if (await confirmDeviceAuth(t(on ? '开启应用锁' : '关闭应用锁'))) {
      setEnabled(on)
    }
  }

  return (
    <SwitchRow
      title={t('应用锁')}
      note={t('打开 App 或离开超过 1 分钟后回来时,需要面容/指纹或锁屏密码验证')}
      value={enabled}
      disabled={busy}
      onChange={(on) => void run(() => change(on))}
      testID="settings-app-lock"
    />
  )
}
