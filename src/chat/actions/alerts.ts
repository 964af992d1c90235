import { translated } from '../../i18n/i18n'
import { toast } from '../../ui/toast'

/** For what went well: a line that goes away by itself. */
export const showToast = (text: string) => toast(translated(text))

/** Where the user must allow something in the system's settings first. */
export const PHOTOS_REFUSED = ['需要相册权限', '请在系统设置里开启相册访问'] as const
