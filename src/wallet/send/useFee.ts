import { useEffect, useState } from 'react'
import { estimateFee, type FeeEstimate } from '../fees/estimateFee'

const PAUSE_MS = 350

type Subject = {
  chain: string
  symbol: string
  isNative: boolean
  from: string
  to: string
  contract: string
  /** Another number asks anew: fees change while nothing else does. */
  round?: number
}

/** The expected network fee of a transfer. */
export function useFee({ chain, symbol, isNative, from, to, contract, round }: Subject) {
  const recipient = to.trim()
  const key = [chain, symbol, isNative, from, recipient, contract, round].join(' ')
  return useEstimate(chain && symbol ? key : null, () =>
    estimateFee(chain, isNative, {
      from: from || undefined,
      to: recipient || undefined,
      contract: contract || undefined,
    }),
  )
}

/**
 * Estimates anew whenever `key` has changed and then rested for a moment. The last estimate stays
 * until the next one is there; without a key there is none.
 */
export function useEstimate(key: string | null, estimate: () => Promise<FeeEstimate | null>) {
  const [fee, setFee] = useState<FeeEstimate | null>(null)

  useEffect(() => {
    if (key === null) return setFee(null)
    let current = true
    const timer = setTimeout(() => {
      estimate().then(
        (found) => current && setFee(found),
        () => {}, // the last estimate stays
      )
    }, PAUSE_MS)
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [key])

  return fee
}
