import type { SwapRoute } from '../../api/wallet'
import { fmtT } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'

/** In percent. */
const HIGH_PERCENT = 3
const CONFIRM_PERCENT = 10

/**
 * Returns the loss of a swap against the market price in percent, or null if unknown. The provider's own figure
 * may leave out taxes and fees, so the worse of it and the difference in dollars counts.
 */
export function impactPercent({
  priceImpact,
  amountInUsd,
  amountOutUsd,
}: SwapRoute): number | null {
  const reported = typeof priceImpact === 'number' ? Math.abs(priceImpact) : null // negative at some providers
  if (!amountInUsd || !amountOutUsd) return reported
  return Math.max(reported ?? 0, (1 - amountOutUsd / amountInUsd) * 100)
}

export const isHighImpact = (impact: number) => impact >= HIGH_PERCENT

/**
 * Asks for confirmation before a swap with a very bad price, and returns the answer. The slippage counts as well:
 * a dishonest service would use all of it, and the service chooses the default.
 */
export async function confirmImpact(
  route: SwapRoute,
  t: (text: string) => string,
  slippageBps = 0,
) {
  const impact = Math.max(impactPercent(route) ?? 0, slippageBps / 100)
  if (impact < CONFIRM_PERCENT) return true
  const text = fmtT(t('你收到的比市价少约 {n}%。'), { n: Math.round(impact) })
  return askToConfirm(t('价格影响很大'), text, t('继续'), { style: 'destructive' })
}
