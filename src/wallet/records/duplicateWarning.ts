/*
 * Builds the question that is asked before an equal payment. The outcome of the earlier payment
 * picks the source text, and paidText translates it while the placeholders are still in it, then
 * fills in the time, the amount and the shortened address.
 */
import type { PaidBefore } from '../../../workers/failures'
import { dispSym } from '../../chains/catalogue'
import { formatBalance } from '../../format/amounts'
import { shortAddress } from '../../format/shortAddress'
import { formatClock, formatShortDateTime, recentDay } from '../../format/times'
import { fmtT, translated } from '../../i18n/i18n'

const WARNINGS = {
  unknown: '你在 {time} 已经向这个地址付过 {amount},可能还会到账。继续的话,两笔都会付出去。',
  arrived: '你在 {time} 已经向这个地址付过 {amount},并且已经到账。继续的话,两笔都会付出去。',
  refused:
    '你在 {time} 向这个地址付的 {amount} 当时显示失败,其实已经到账。继续的话,两笔都会付出去。',
  waiting: '你在 {time} 付给 {to} 的 {amount} 还没有到账,它在等这一笔。继续的话,两笔都会付出去。',
}

/**
 * Used if the amount is undefined, '' or the number 0. The string '0' is truthy and still gets one
 * of the WARNINGS.
 */
const SIGNED = '同样的交易在 {time} 已经签过名,可能已经完成。继续的话,会再做一次。'

type Paid = { at: number; amount?: string | number; symbol?: string; to?: string }

/** Translates the text and fills in the payment. */
export function paidText(
  source: string,
  { at, amount = 0, symbol, to = '' }: Paid,
  today = new Date(),
): string {
  const signed = new Date(at)
  // A payment signed today shows only the clock.
  return fmtT(translated(source), {
    time:
      recentDay(signed, today) === '今天'
        ? formatClock(signed)
        : formatShortDateTime(signed, today),
    amount: `${formatBalance(amount)} ${dispSym(symbol)}`,
    to: shortAddress(to),
  })
}

/** Returns the question before an equal payment. */
export const duplicateWarning = (
  { became, ...paid }: Paid & Pick<PaidBefore, 'became'>,
  today?: Date,
) => paidText(paid.amount ? WARNINGS[became] : SIGNED, paid, today)
