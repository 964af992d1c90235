/*
 * Decides from a status and a quote that were fetched elsewhere whether a chain's network fee can
 * be sponsored, and which hint to show about it. A null or disabled status means no sponsorship
 * and no hint. The first matching branch supplies the hint, so a running quote hides the previous
 * one, and a refusal hides the number of free payments left.
 */
import type { GasQuote, GasStatus } from '../../../api/wallet'
import { isEvmChain } from '../../../chains/catalogue'
import { formatCostDollars } from '../../../format/figures'
import { fmtT, type Translate } from '../../../i18n/i18n'

/** Whether the service pays network fees on a chain. */
export function isSponsoredChain(status: GasStatus | null, chain: string): boolean {
  const family = isEvmChain(chain) ? 'EVM' : chain === 'TRX' || chain === 'SOL' ? chain : null
  if (!status?.enabled || !family) return false
  // The chain's own entry overrules its family: with EVM true but BSC's detail unavailable, BSC
  // isn't sponsored.
  const ofChain = status.chainsDetail?.[chain.toUpperCase()]
  return Boolean(ofChain ? ofChain.available : status.chains?.[family])
}

const REFUSALS = new Map([
  ['INSUFFICIENT_BALANCE', '费包余额不足,请先充值或本次自付手续费'],
  ['OVER_DAILY_CAP', '今日代付额度已用完,请明日再试或本次自付手续费'],
  ['DAILY_BUDGET', '今日代付额度已用完,请明日再试或本次自付手续费'],
  ['PASSKEY_REQUIRED', '使用代付需先用通行密钥(Face ID)登录'],
  ['ACCOUNT_TOO_NEW', '新账户暂不可使用代付,请稍后再试'],
])

/** Returns the hint below the checkbox, or null. */
export function sponsorshipHint(
  status: GasStatus | null,
  quote: GasQuote | null,
  quoting: boolean,
  t: Translate,
): string | null {
  if (!status?.enabled) return null
  if (quoting) return t('正在计算代付费用…')
  const { freeLeft: left, dailyFreeCount } = status
  // Without a quote, zero free payments count as used up only if the balance is empty too. A
  // missing count isn't zero, so it doesn't match.
  const isUsedUp = left === 0 && (quote ? quote.code === 'OVER_DAILY_CAP' : !status.balanceUsd)
  if (isUsedUp && dailyFreeCount) {
    return fmtT(t('今天的免费付款已用完,明天又有 {n} 笔。'), { n: dailyFreeCount })
  }
  if (quote && !quote.ok) {
    return t(REFUSALS.get(quote.code ?? '') ?? '本次暂不可代付,可自付手续费继续')
  }
  if (quote?.mode === 'charge') {
    return `${t('从费包扣')} ${formatCostDollars(quote.chargeUsd ?? 0)} ${t('抵扣手续费')}`
  }
  const free = quote?.mode === 'free' && t('本笔由平台免费代付,不收手续费')
  const freeLeft = !!left && fmtT(t('今日还剩 {n} 笔免费代付'), { n: left })
  return [free, freeLeft].filter(Boolean).join('\n') || null
}
