import { useEffect, useState } from 'react'
import { osdexOrderPreview } from '../exchange/account'
import { useAnswer } from '../token/useAnswer'
import type { Order } from './order'

const TYPING_PAUSE_MS = 350

type Asked = Pick<Order, 'symbol' | 'qty' | 'leverage' | 'side'>

/** What the exchange says an order would mean; null until it answered for exactly this one. */
export function usePreview(enabled: boolean, { symbol, qty, leverage, side }: Asked) {
  const request = { symbol, qty, leverage, side: side === 'long' ? 'buy' : 'sell' } as const
  const question = enabled && symbol ? JSON.stringify(request) : null
  const [asked, setAsked] = useState(question)

  useEffect(() => {
    const timer = setTimeout(() => setAsked(question), TYPING_PAUSE_MS)
    return () => clearTimeout(timer)
  }, [question])

  const { answer } = useAnswer(asked, () => osdexOrderPreview(request))
  return asked === question ? answer : null
}
