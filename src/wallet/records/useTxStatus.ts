import { useEffect, useState } from 'react'
import { Tx } from '../../api/wallet'
import type { TxRecord } from './txRecords'

const POLL_MS = 4000

export type TxStatus = { status: string; confirmations: number }

/** Follows a transaction until the chain has decided about it. */
export function useTxStatus({ chain, hash, status }: Partial<TxRecord>): TxStatus {
  const [shown, setShown] = useState<TxStatus>({
    status: status === 'confirmed' ? 'confirmed' : 'pending',
    confirmations: 0,
  })

  useEffect(() => {
    if (!chain || !hash) return
    let timer: ReturnType<typeof setTimeout>
    let left = false

    const poll = async () => {
      const answer = await Tx.status(chain, hash).catch(() => null) // the next one asks again
      if (left) return
      if (answer?.status) {
        setShown({ status: answer.status, confirmations: answer.confirmations ?? 0 })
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

  return shown
}
