/*
 * Words the warning for a repeated payment. The outcome picks one of three texts, but without an
 * amount the text about a signed transaction is used and the outcome is ignored. The text is
 * translated first and filled in afterwards.
 */
import type { PaidBefore } from '../../../workers/failures'
import { dispSym } from '../../chains/catalogue'
import { balanceFigure } from '../../format/amounts'
import { clock, dayAndClock, recentDay } from '../../format/times'
import { fmtT, translate, useI18n } from '../../i18n/i18n'

const WARNINGS = {
  unknown: '你在 {time} 已经向这个地址付过 {amount},可能还会到账。继续的话,两笔都会付出去。',
  arrived: '你在 {time} 已经向这个地址付过 {amount},并且已经到账。继续的话,两笔都会付出去。',
  refused:
    '你在 {time} 向这个地址付的 {amount} 当时显示失败,其实已经到账。继续的话,两笔都会付出去。',
}

type Known = Pick<PaidBefore, 'at' | 'symbol' | 'became'> & { amount?: string | number }

/** What whoever is about to pay the same again has to know, in the language in use. */
export function paidBeforeText({ at, became, amount, symbol }: Known): string {
  // The language is read at each call, so a text that was returned earlier keeps its language
  // after a switch.
  const t = (text: string) => translate(useI18n.getState().lang, text)
  const signed = new Date(at)
  const time = recentDay(signed) === '今天' ? clock(signed) : dayAndClock(signed)
  if (!amount) {
    const text = '同样的交易在 {time} 已经签过名,可能已经完成。继续的话,会再做一次。'
    return fmtT(t(text), { time })
  }
  return fmtT(t(WARNINGS[became]), { time, amount: `${balanceFigure(amount)} ${dispSym(symbol)}` })
}
