import { useDebounced } from '../../ui/useDebounced'
import { answerOf, useLoad } from '../../ui/useLoad'
import { osdexOrderPreview } from '../exchange/account'
import { loadSession } from '../exchange/session'
import type { OrderPlan } from './order'
import { ctxOrNull } from './signer'

const TYPING_PAUSE_MS = 350

type Asked = Pick<OrderPlan, 'symbol' | 'qty' | 'leverage' | 'side'>

/**
 * Loads the exchange's preview of an order. Returns null until there is one for exactly this order. After a change
 * of the free margin, the preview `isOld` until a new one has loaded.
 */
export function usePreview(
  enabled: boolean,
  { symbol, qty, leverage, side }: Asked,
  freeMargin?: number,
) {
  const request = { symbol, qty, leverage, side: side === 'long' ? 'buy' : 'sell' } as const
  const order = JSON.stringify(request)
  const question = enabled && symbol ? `${order} ${freeMargin}` : ''
  const asked = useDebounced(question, TYPING_PAUSE_MS)
  const { load } = useLoad(asked || null, async () => {
    const address = ctxOrNull()?.address
    if (!address || !(await loadSession(address))) return null
    return { asked, order, preview: await osdexOrderPreview(request) }
  })
  const answer = answerOf(load)
  if (!question || answer?.order !== order) return null
  return { ...answer.preview, isOld: answer.asked !== question }
}
