import type { BridgeProgress } from '../../api/wallet'

export type Progress = {
  status: string
  substatus: string
  receiving: { chain?: string; txHash: string } | null
}

export const STARTED: Progress = { status: 'pending', substatus: '', receiving: null }

/** Merges a response into the known progress. Fields that it leaves out keep their values. */
export function withAnswer(known: Progress, answer: BridgeProgress): Progress {
  const { status, substatus, receiving } = answer
  return {
    status: status || known.status,
    substatus: substatus ? String(substatus) : known.substatus,
    receiving: receiving?.txHash ? { ...receiving, txHash: receiving.txHash } : known.receiving,
  }
}

export type BridgeOutcome = 'running' | 'submitted' | 'done' | 'failed'

/** On a single chain, "submitted" is the final status. */
export function bridgeOutcomeOf({ status, substatus }: Progress, isCross: boolean): BridgeOutcome {
  // Some providers report a returned payment as "done".
  if (status === 'done' && substatus === 'REFUNDED') return 'failed'
  if (status === 'done' || status === 'failed') return status
  return status === 'submitted' && !isCross ? 'submitted' : 'running'
}

/** The bridge delivered another coin than the one that was bought. */
export const isOtherCoin = ({ status, substatus }: Progress) =>
  status === 'done' && substatus === 'PARTIAL'

/** Explains the usual substatuses, as Chinese source texts. The others only help developers. */
export const SUBSTATUS_TEXTS = new Map([
  ['WAIT_SOURCE_CONFIRMATIONS', '等待付款网络确认'],
  ['WAIT_DESTINATION_TRANSACTION', '等待到账'],
  ['BRIDGE_NOT_AVAILABLE', '跨链桥繁忙,会自动重试'],
  ['CHAIN_NOT_AVAILABLE', '网络繁忙,会自动重试'],
  ['REFUND_IN_PROGRESS', '正在退款'],
])

/** The filled part of the progress bar in percent. An estimate never fills it. */
export function filledPercent(outcome: BridgeOutcome, seconds: number, etaSec: number): number {
  if (outcome !== 'running') return 100
  return Math.min(90, Math.round((seconds / Math.max(60, etaSec)) * 100))
}
