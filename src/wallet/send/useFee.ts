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
}

/** The expected network fee. The last estimate stays until the next one is there. */
export function useFee({ chain, symbol, isNative, from, to, contract }: Subject) {
  const [fee, setFee] = useState<FeeEstimate | null>(null)

  useEffect(() => {
    if (!chain || !symbol) return setFee(null)
    let current = true
    const timer = setTimeout(() => {
      const subject = {
        from: from || undefined,
        to: to.trim() || undefined,
        contract: contract || undefined,
      }
      estimateFee(chain, isNative, subject).then(
        (estimate) => current && setFee(estimate),
        () => {}, // the last estimate stays
      )
    }, PAUSE_MS)
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [chain, symbol, isNative, from, to, contract])

  return fee
}
