import type { BridgeProgress } from '../../api/wallet'

export type Progress = {
  status: string
  substatus: string
  receiving: { chain?: string; txHash: string } | null
}

export const STARTED: Progress = { status: 'pending', substatus: '', receiving: null }

/** What is known after one more answer; what an answer leaves out stays. */
export function withAnswer(known: Progress, answer: BridgeProgress): Progress {
  const { status, substatus, receiving } = answer
  return {
    status: status || known.status,
    substatus: substatus ? String(substatus) : known.substatus,
    receiving: receiving?.txHash ? { ...receiving, txHash: receiving.txHash } : known.receiving,
  }
}

export type BridgeOutcome = 'running' | 'submitted' | 'done' | 'failed'

/** On one chain the exchange's word that it took the swap is the end of it. */
export function bridgeOutcomeOf({ status }: Progress, isCross: boolean): BridgeOutcome {
  if (status === 'done' || status === 'failed') return status
  return status === 'submitted' && !isCross ? 'submitted' : 'running'
}

/** How much of the bar is filled, in percent. A guess never fills it. */
export function filled(outcome: BridgeOutcome, seconds: number, etaSec: number): number {
  if (outcome !== 'running') return 100
  return Math.min(90, Math.round((seconds / Math.max(60, etaSec)) * 100))
}
