import type { SwapRoute } from '../../api/wallet'
import { fmtT } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'

/** In percent. */
const HIGH_PERCENT = 3
const CONFIRM_PERCENT = 10

/**
 * How much less than its worth a swap brings, in percent; null while nobody can tell. A maker's own
 * word may leave out taxes, fees and other pools, so the worse of it and the dollar figures counts.
 */
export function impactPercent({
  priceImpact,
  amountInUsd,
  amountOutUsd,
}: SwapRoute): number | null {
  const said = typeof priceImpact === 'number' ? Math.abs(priceImpact) : null // some say it with a minus
  if (!amountInUsd || !amountOutUsd) return said
  return Math.max(said ?? 0, (1 - amountOutUsd / amountInUsd) * 100)
}

export const isHighImpact = (impact: number) => impact >= HIGH_PERCENT

/**
 * Asks once more before a swap that hardly anybody can want; answers whether to go on. What it may lose on
 * the way counts, too: whoever builds it would take that, and the usual slippage is the service's choice.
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
