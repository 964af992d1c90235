import { useEffect, useState } from 'react'
import { SwapAgg } from '../../api/wallet'
import type { RouteParams } from '../../navigation/routes'
import { usePoll } from '../../ui/usePoll'
import { useTxStatus } from '../../wallet/records/useTxStatus'
import { bridgeOutcomeOf, STARTED, withAnswer } from './progress'

/** Polls the status of a swap until it is final. */
export function useProgress(params: RouteParams['BridgeStatus']) {
  const { provider = 'LiFi', fromChain = '', toChain = '', txHash = '' } = params
  const isCross = !fromChain || fromChain !== toChain
  const seconds = useSeconds()
  const [progress, setProgress] = useState(STARTED)
  // The provider never learns of a transaction that failed on the source chain.
  const isLost = useTxStatus({ chain: fromChain, hash: txHash }).status === 'failed'
  const outcome = isLost ? 'failed' : bridgeOutcomeOf(progress, isCross)

  usePoll(
    outcome === 'running' ? txHash : null,
    seconds < 10 ? 2000 : 10_000, // swaps on one chain take seconds, bridges minutes
    () => SwapAgg.status({ provider, fromChain, toChain, txHash }),
    (answer) => setProgress((known) => withAnswer(known, answer)),
  )
  return { progress, isCross, outcome, seconds }
}

/** Seconds since the screen opened. */
function useSeconds(): number {
  const [seconds, setSeconds] = useState(0)
  useEffect(() => {
    const start = Date.now()
    const timer = setInterval(() => setSeconds(Math.floor((Date.now() - start) / 1000)), 1000)
    return () => clearInterval(timer)
  }, [])
  return seconds
}
