import { translated } from '../../i18n/i18n'
import { toast } from '../../ui/toast'

/** Shows a short success message. */
export const showToast = (text: string) => toast(translated(text))

/** Tells the user to change a permission in the system settings. */
export const PHOTOS_REFUSED = ['需要相册权限', '请在系统设置里开启相册访问'] as const
