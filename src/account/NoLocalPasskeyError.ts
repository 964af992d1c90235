import { translated } from '../i18n/i18n'

/**
 * This device has no passkey of the account. Screens that show this error offer to restore the wallet first.
 */
export class NoLocalPasskeyError extends Error {
  readonly code = 'NO_LOCAL_PASSKEY'

  constructor() {
    super(
      translated(
        '本设备还没有这个账号的通行密钥,无法在此完成需要身份验证的操作。请先用恢复码或在已有钱包的设备上扫码恢复,再回来操作。',
      ),
    )
  }
}

/** Also recognises the same error from the key page. */
export const isMissingPasskey = (error: unknown) => Object(error).code === 'NO_LOCAL_PASSKEY'
