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
  /** Increase it to get a new estimate. */
  round?: number
}

/** The expected network fee of a transfer. */
export function useFee({ chain, symbol, isNative, from, to, contract, round }: Subject) {
  const recipient = to.trim()
  const key = [chain, symbol, isNative, from, recipient, contract, round].join(' ')
  const estimate = () =>
    estimateFee(chain, isNative, {
      from: from || undefined,
      to: recipient || undefined,
      contract: contract || undefined,
    })
  return useEstimate(chain && symbol ? key : null, estimate, chain)
}

/**
 * Returns a new estimate after `key` has changed, debounced. Keeps the last one while loading,
 * except for another chain. A null key returns none.
 */
export function useEstimate(
  key: string | null,
  estimate: () => Promise<FeeEstimate | null>,
  chain: string,
) {
  const [last, setLast] = useState<{ chain: string; fee: FeeEstimate | null }>()

  useEffect(() => {
    if (key === null) return setLast(undefined)
    let current = true
    const timer = setTimeout(() => {
      estimate().then(
        (fee) => current && setLast({ chain, fee }),
        () => {}, // keep the last estimate
      )
    }, PAUSE_MS)
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [key])

  return last?.chain === chain ? last.fee : null
}
