import { figure } from '../../format/figures'
import { fmtT, isChinese, type LangCode, translate } from '../../i18n/i18n'
import type { PerpPromo } from '../exchange/records'

/** The exchange writes its titles in Chinese; other languages say the same from the figures. */
export function promoTitle({ title, amount, matchCap, key }: PerpPromo, lang: LangCode): string {
  if (isChinese(lang) || (title && !/\p{Script=Han}/u.test(title))) return title
  const bonus = amount || matchCap || 0
  const min = Number(/deposit\D*(\d+(?:\.\d+)?)/i.exec(key)?.[1] ?? 0)
  const text = !bonus
    ? '入金即可领取合约体验金'
    : min > 0
      ? '入金 {min} USDC 送 {bonus} USDC 体验金'
      : '入金送 {bonus} USDC 体验金'
  return fmtT(translate(lang, text), { min: figure(min, 2), bonus: figure(bonus, 2) })
}
