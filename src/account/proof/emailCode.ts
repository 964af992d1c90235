import { Auth } from '../../api/account'
import { isChinese } from '../../i18n/i18n'

const EMAIL = /^[^\s@]+@([^\s@.]+\.)+[^\s@.]{2,}$/

export const isEmail = (typed: string) => EMAIL.test(typed.trim())

/** E-mails exist in English and Chinese only. */
export function sendEmailCode(
  email: string,
  purpose: 'login' | 'recovery_setup' | 'recovery_reset',
) {
  const lang = isChinese() ? 'zh' : 'en'
  return Auth.otpBegin(email.trim(), { purpose, lang })
}

/** Finds six digits in a text such as "Your code: 123456". After many requests, codes have twelve digits. */
export const sixDigits = (text: string) => text.match(/\d{12}|\d{6}/)?.[0]
