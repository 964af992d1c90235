import { translated } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { toast } from '../../ui/toast'

/** An alert with a single button. Takes source texts; those already translated stay as they are. */
export function showAlert(title: string, message?: string) {
  Alert.alert(translated(title), message && translated(message))
}

/** For what went well: a line that goes away by itself. */
export const showToast = (text: string) => toast(translated(text))

/** Where the user must allow something in the system's settings first. */
export const PHOTOS_REFUSED = ['需要相册权限', '请在系统设置里开启相册访问'] as const
