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
  const query = enabled && symbol ? `${order} ${freeMargin}` : ''
  const debouncedQuery = useDebounced(query, TYPING_PAUSE_MS)
  const { load } = useLoad(debouncedQuery || null, async () => {
    const address = ctxOrNull()?.address
    if (!address || !(await loadSession(address))) return null
    return { debouncedQuery: debouncedQuery, order, preview: await osdexOrderPreview(request) }
  })
  const answer = answerOf(load)
  if (!query || answer?.order !== order) return null
  return { ...answer.preview, isOld: answer.debouncedQuery !== query }
}
