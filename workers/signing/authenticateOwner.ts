import { KeyPageError } from '../failures'
import { confirmOnDevice } from '../host'

/** Error codes of devices without a screen lock. */
const NO_LOCK = /not_enrolled|passcode_not_set|not_available|no_hardware/

/** Converts an error code of the device prompt. */
export function notConfirmed(failure: unknown): KeyPageError {
  const reason = (failure instanceof Error && failure.message) || 'auth_failed'
  if (NO_LOCK.test(reason)) {
    return new KeyPageError(
      'NO_SCREEN_LOCK',
      '这台手机没有设置锁屏,无法确认是你本人。请先在系统设置里设置锁屏密码、指纹或面容。',
      { reason },
    )
  }
  const sentence = reason.includes('cancel')
    ? '你取消了操作'
    : reason.includes('lockout')
      ? '多次验证失败,生物识别已被锁定;请锁屏后用设备密码解锁,再回来重试'
      : '人脸或指纹验证未通过,请重新验证'
  return new KeyPageError('NOT_CONFIRMED', sentence, { reason })
}

/** Shows the device's biometric prompt. */
export async function authenticateOwner(reason = '确认操作,请验证指纹或人脸'): Promise<void> {
  try {
    await confirmOnDevice(reason)
  } catch (failure) {
    throw notConfirmed(failure)
  }
}
