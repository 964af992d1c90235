import { useState } from 'react'
import { SwapAgg } from '../../api/wallet'
import type { RouteParams } from '../../navigation/routes'
import { usePoll } from '../../ui/usePoll'
import { useTxStatus } from '../../wallet/records/useTxStatus'
import { bridgeOutcomeOf, STARTED, withAnswer } from './progress'

/** Polls the status of a swap until it is final. Without a hash, nothing is asked. */
export function useProgress(params: Partial<RouteParams['BridgeStatus']>) {
  const { provider = 'LiFi', fromChain = '', toChain = '', txHash = '' } = params
  const isCross = !fromChain || fromChain !== toChain
  const [progress, setProgress] = useState(STARTED)
  // The provider never learns of a transaction that failed on the source chain.
  const isLost = useTxStatus({ chain: fromChain, hash: txHash }).status === 'failed'
  const outcome = isLost ? 'failed' : bridgeOutcomeOf(progress, isCross)

  usePoll(
    txHash && outcome === 'running' ? txHash : null,
    isCross ? 10_000 : 2000, // swaps on one chain take seconds, bridges minutes
    () => SwapAgg.status({ provider, fromChain, toChain, txHash }),
    (answer) => setProgress((known) => withAnswer(known, answer)),
  )
  return { progress, isCross, outcome }
}
