import { useEffect, useState } from 'react'
import { AppState } from 'react-native'
import { askTxStatus } from './askTxStatus'
import type { TxRecord } from './txRecords'

const POLL_MS = 4000

export type TxStatus = { status: string; confirmations: number }

/** Follows a transaction until the chain has decided about it. */
export function useTxStatus({ chain, hash, status }: Partial<TxRecord>): TxStatus {
  const [known, setKnown] = useState<TxStatus & { hash: string }>()

  useEffect(() => {
    if (!chain || !hash) return
    let timer: ReturnType<typeof setTimeout>
    let left = false

    const poll = async () => {
      const isInSight = AppState.currentState !== 'background'
      // The next one asks again.
      const answer = isInSight ? await askTxStatus(chain, hash).catch(() => null) : null
      if (left) return
      if (answer?.status) {
        setKnown({ hash, status: answer.status, confirmations: answer.confirmations ?? 0 })
        if (answer.status === 'confirmed' || answer.status === 'failed') return
      }
      timer = setTimeout(() => void poll(), POLL_MS)
    }

    void poll()
    return () => {
      left = true
      clearTimeout(timer)
    }
  }, [chain, hash])

  // A tap on a push may put another transaction in the place of this one.
  const answer = known?.hash === hash ? known : undefined
  // Who refused it does not speak for all: it may still count, and then the chain knows of it.
  if (status === 'refused' && !answer?.confirmations && answer?.status !== 'confirmed') {
    return { status, confirmations: 0 }
  }
  const isDecided = status === 'confirmed' || status === 'failed'
  return answer ?? { status: isDecided ? status : 'pending', confirmations: 0 }
}
