import { useState } from 'react'
import { usePoll } from '../../ui/usePoll'
import { askTxStatus } from './askTxStatus'
import type { TxRecord } from './txRecords'

const POLL_MS = 4000

export type TxStatus = { status: string; confirmations: number }

const isDecided = (status?: string) => status === 'confirmed' || status === 'failed'

/** Polls the status of a transaction until it is final. */
export function useTxStatus({ chain, hash, status }: Partial<TxRecord>): TxStatus {
  const [known, setKnown] = useState<TxStatus & { hash: string }>()
  // A push can replace the shown transaction.
  const answer = known?.hash === hash ? known : undefined
  usePoll(
    chain && hash && !isDecided(answer?.status) ? `${chain} ${hash}` : null,
    POLL_MS,
    async () => ({ ...(await askTxStatus(chain ?? '', hash ?? '')), hash }),
    ({ hash = '', status, confirmations = 0 }) =>
      status && setKnown({ hash, status, confirmations }),
  )

  // A single node refused it. Another one may still have relayed it.
  if (status === 'refused' && !answer?.confirmations && answer?.status !== 'confirmed') {
    return { status, confirmations: 0 }
  }
  return answer ?? { status: status && isDecided(status) ? status : 'pending', confirmations: 0 }
}
