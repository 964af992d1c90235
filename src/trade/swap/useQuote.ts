import { useCallback, useEffect, useRef, useState } from 'react'
import type { SwapRoute } from '../../api/wallet'
import { usePoll } from '../../ui/usePoll'
import { figure, isPositive, type Rate } from './amountEntry'
import { type QuoteRequest, quoteSwap } from './engine'

const TYPING_PAUSE_MS = 600

const RETRY_MS = 5000

/** How long a quoted price is valid. */
export const QUOTE_LIFETIME_MS = 30_000

export type Quote =
  | { status: 'asking' }
  /** The first route is shown. The others stand in for it if it isn't safe to sign. */
  | { status: 'ready'; routes: [SwapRoute, ...SwapRoute[]]; askedAt: number }
  /** No response or no route. The user can retry. */
  | { status: 'failed' }

const ASKING: Quote = { status: 'asking' }

export type QuoteListener = {
  onRoute(route: SwapRoute, request: QuoteRequest): void
  onNoRoute(): void
  onError(error: unknown): void
}

/**
 * Loads the quote for a request once the user stops typing. Quotes for earlier requests are never returned.
 */
export function useQuote(request: QuoteRequest | null, listener: QuoteListener) {
  const subject = JSON.stringify(request)
  const [answer, setAnswer] = useState({ subject: '', quote: ASKING })
  const lastRequest = useRef(0)
  const latest = useRef({ request, listener })
  latest.current = { request, listener }

  const reload = useCallback(async () => {
    const { request } = latest.current
    if (!request) return
    lastRequest.current += 1
    const requestNumber = lastRequest.current
    const settle = (quote: Quote) => setAnswer({ subject: JSON.stringify(request), quote })
    settle(ASKING)
    try {
      const [route, ...others] = await quoteSwap(request)
      if (requestNumber !== lastRequest.current) return
      const { onRoute, onNoRoute } = latest.current.listener
      if (route) {
        settle({ status: 'ready', routes: [route, ...others], askedAt: Date.now() })
        onRoute(route, request)
      } else {
        settle({ status: 'failed' })
        onNoRoute()
      }
    } catch (error) {
      if (requestNumber !== lastRequest.current) return
      settle({ status: 'failed' })
      latest.current.listener.onError(error)
    }
  }, [])

  // `subject` identifies the request by its content.
  useEffect(() => {
    const timer = setTimeout(reload, TYPING_PAUSE_MS)
    return () => {
      clearTimeout(timer)
      lastRequest.current += 1 // drops the pending response
    }
  }, [subject, reload])

  return { quote: answer.subject === subject ? answer.quote : ASKING, reload }
}

/**
 * Returns the exchange rate, for amounts that are typed on the receiving side. The first rate comes from a quote
 * for one unit. `learn` updates it with every later quote.
 */
export function useRate(unit: QuoteRequest | null) {
  const pair = JSON.stringify(unit)
  const [known, setKnown] = useState<{ pair: string; rate: Rate | null }>()
  const isKnown = known?.pair === pair

  function updateRate(pay: string, amountOut?: number) {
    const receive = figure(amountOut)
    setKnown({ pair, rate: isPositive(receive) ? { pay, receive } : null })
  }
  usePoll(
    unit && !isKnown ? pair : null,
    RETRY_MS,
    () => quoteSwap(JSON.parse(pair)),
    ([route]) => updateRate('1', route?.amountOutReadable),
  )
  return { rate: isKnown ? known.rate : null, updateRate }
}
