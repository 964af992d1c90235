import { useEffect, useState } from 'react'
import { findSafeRoute, type SwapOrder } from './engine'
import type { useDeal } from './useDeal'
import type { Quote } from './useQuote'

/**
 * The order that the review shows: the first quoted route that is safe to sign. Routes are built and checked
 * when the review opens, because a quote doesn't contain the transaction.
 */
export function useReviewedOrder(
  isOpen: boolean,
  { quote, order }: Pick<ReturnType<typeof useDeal>, 'quote' | 'order'>,
  onFailure: (error: unknown) => void,
): SwapOrder | null {
  const [found, setFound] = useState<{ quote: Quote; order: SwapOrder }>()
  const isFound = found?.quote === quote

  useEffect(() => {
    if (!isOpen || isFound || quote.status !== 'ready') return
    let isCurrent = true
    findSafeRoute(quote.routes.flatMap((route) => order(route) ?? [])).then(
      (safe) => isCurrent && setFound({ quote, order: safe }),
      (error) => isCurrent && onFailure(error),
    )
    return () => {
      isCurrent = false
    }
  }, [isOpen, isFound, quote])

  return isFound ? found.order : null
}
