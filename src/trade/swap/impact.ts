import type { SwapRoute } from '../../api/wallet'
import { fmtT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'

/** In percent. */
const DEAR = 3
const SELDOM_MEANT = 10

/** How much less than its worth a swap brings, in percent; null while nobody can tell. */
export function impactOf(route: SwapRoute): number | null {
  const { priceImpact, amountInUsd, amountOutUsd } = route
  if (typeof priceImpact === 'number') return Math.abs(priceImpact) // some write a loss with a minus
  if (!amountInUsd || !amountOutUsd) return null
  return Math.max(0, (1 - amountOutUsd / amountInUsd) * 100)
}

export const isDear = (impact: number) => impact >= DEAR

/** Asks once more before a swap that hardly anybody can want; answers whether to go on. */
export function acceptsImpact(route: SwapRoute, t: (text: string) => string): Promise<boolean> {
  const impact = impactOf(route) ?? 0
  if (impact < SELDOM_MEANT) return Promise.resolve(true)
  return new Promise((answer) => {
    const text = fmtT(t('你收到的比市价少约 {n}%。'), { n: Math.round(impact) })
    Alert.alert(
      t('价格影响很大'),
      text,
      [
        { text: t('取消'), style: 'cancel', onPress: () => answer(false) },
        { text: t('继续'), style: 'destructive', onPress: () => answer(true) },
      ],
      { onDismiss: () => answer(false) },
    )
  })
}
