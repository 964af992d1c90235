import { useEffect, useState } from 'react'
import { SwapAgg } from '../../api/wallet'
import type { RouteParams } from '../../navigation/routes'
import { useTxStatus } from '../../wallet/records/useTxStatus'
import { bridgeOutcomeOf, STARTED, withAnswer } from './progress'

/** A swap on one chain is done in a moment, a bridge takes minutes. */
const FIRST_PAUSES = [1000, 2000, 3000]
const PAUSE_MS = 10_000

/** Follows a transfer until it ends. */
export function useProgress(params: RouteParams['BridgeStatus']) {
  const { provider = 'LiFi', fromChain = '', toChain = '', txHash = '' } = params
  const isCross = !fromChain || fromChain !== toChain
  const [progress, setProgress] = useState(STARTED)
  // For what never reached its chain an exchange would wait for ever.
  const isLost = useTxStatus({ chain: fromChain, hash: txHash }).status === 'failed'

  useEffect(() => {
    if (isLost) return
    let current = true
    let timer: ReturnType<typeof setTimeout>
    async function ask(count: number) {
      let isOver = false
      try {
        const answer = await SwapAgg.status({ provider, fromChain, toChain, txHash })
        if (!current) return
        setProgress((known) => withAnswer(known, answer))
        isOver = bridgeOutcomeOf(withAnswer(STARTED, answer), isCross) !== 'running'
      } catch {
        // The next call may get through.
      }
      if (current && !isOver) timer = setTimeout(ask, FIRST_PAUSES[count] ?? PAUSE_MS, count + 1)
    }
    void ask(0)
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [provider, fromChain, toChain, txHash, isCross, isLost])

  return { ...progress, isCross, outcome: isLost ? 'failed' : bridgeOutcomeOf(progress, isCross) }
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
