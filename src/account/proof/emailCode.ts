import { Auth } from '../../api/account'
import { isChinese } from '../../i18n/i18n'

const EMAIL = /^[^\s@]+@([^\s@.]+\.)+[^\s@.]{2,}$/

export const isEmail = (typed: string) => EMAIL.test(typed.trim())

/** The e-mail is written in English or in Chinese, whatever else the app speaks. */
export function sendEmailCode(
  email: string,
  purpose: 'login' | 'recovery_setup' | 'recovery_reset',
) {
  const lang = isChinese() ? 'zh' : 'en'
  return Auth.otpBegin(email.trim(), { purpose, lang })
}

/** The first six digits in a row, as in "Your code: 123456". After many codes they are twelve. */
export const sixDigits = (text: string) => text.match(/\d{12}|\d{6}/)?.[0]
