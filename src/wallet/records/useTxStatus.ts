import { useState } from 'react'
import { usePoll } from '../../ui/usePoll'
import { askTxStatus } from './askTxStatus'
import type { TxRecord } from './txRecords'

const POLL_MS = 4000

export type TxStatus = { status: string; confirmations: number }

const isDecided = (status?: string) => status === 'confirmed' || status === 'failed'

/** Follows a transaction until the chain has decided about it. */
export function useTxStatus({ chain, hash, status }: Partial<TxRecord>): TxStatus {
  const [known, setKnown] = useState<TxStatus & { hash: string }>()
  // A tap on a push may put another transaction in the place of this one.
  const answer = known?.hash === hash ? known : undefined
  usePoll(
    chain && hash && !isDecided(answer?.status) ? `${chain} ${hash}` : null,
    POLL_MS,
    async () => ({ ...(await askTxStatus(chain ?? '', hash ?? '')), hash }),
    ({ hash = '', status, confirmations = 0 }) =>
      status && setKnown({ hash, status, confirmations }),
  )

  // Who refused it does not speak for all: it may still count, and then the chain knows of it.
  if (status === 'refused' && !answer?.confirmations && answer?.status !== 'confirmed') {
    return { status, confirmations: 0 }
  }
  return answer ?? { status: status && isDecided(status) ? status : 'pending', confirmations: 0 }
}
