import { useCallback, useEffect, useState } from 'react'
import { figure, isPositive, type Rate } from './amountEntry'
import { type QuoteRequest, quoteSwap } from './engine'

const RETRY_MS = 5000

/**
 * What the two tokens are worth to each other, for amounts typed on the receiving side. The first
 * answer comes from a quote for a single unit; every later quote is passed to `learn`.
 */
export function useRate(unit: QuoteRequest | null) {
  const pair = JSON.stringify(unit)
  const [known, setKnown] = useState<{ pair: string; rate: Rate } | null>(null)
  const rate = known?.pair === pair ? known.rate : null

  const learn = useCallback(
    (pay: string, amountOut?: number) => {
      const receive = figure(amountOut)
      if (isPositive(receive)) setKnown({ pair, rate: { pay, receive } })
    },
    [pair],
  )

  const isUnknown = !rate
  useEffect(() => {
    const request: QuoteRequest | null = JSON.parse(pair)
    if (!isUnknown || !request) return
    let current = true
    let timer: ReturnType<typeof setTimeout>
    const ask = () =>
      void quoteSwap(request).then(
        ({ route }) => current && learn(request.amountIn, route?.amountOutReadable),
        () => {
          if (current) timer = setTimeout(ask, RETRY_MS)
        },
      )
    ask()
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [pair, isUnknown, learn])

  return { rate, learn }
}
