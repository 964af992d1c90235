import { useEffect, useState } from 'react'
import { SwapAgg } from '../../api/wallet'
import type { RouteParams } from '../../navigation/routes'
import { outcomeOf, STARTED, withAnswer } from './progress'

const POLL_MS = 10_000

/** Follows a transfer until it ends. */
export function useProgress(params: RouteParams['BridgeStatus']) {
  const { provider = 'LiFi', fromChain = '', toChain = '', txHash = '' } = params
  const isCross = !fromChain || fromChain !== toChain
  const [progress, setProgress] = useState(STARTED)

  useEffect(() => {
    let current = true
    async function ask() {
      try {
        const answer = await SwapAgg.status({ provider, fromChain, toChain, txHash })
        if (!current) return
        setProgress((known) => withAnswer(known, answer))
        if (outcomeOf(withAnswer(STARTED, answer), isCross) !== 'running') clearInterval(timer)
      } catch {
        // The next call may get through.
      }
    }
    const timer = setInterval(ask, POLL_MS)
    void ask()
    return () => {
      current = false
      clearInterval(timer)
    }
  }, [provider, fromChain, toChain, txHash, isCross])

  return { ...progress, isCross, outcome: outcomeOf(progress, isCross) }
}

/** Seconds since the screen opened. */
export function useSeconds(): number {
  const [seconds, setSeconds] = useState(0)
  useEffect(() => {
    const start = Date.now()
    const timer = setInterval(() => setSeconds(Math.floor((Date.now() - start) / 1000)), 1000)
    return () => clearInterval(timer)
  }, [])
  return seconds
}
