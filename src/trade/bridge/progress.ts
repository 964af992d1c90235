import type { BridgeProgress } from '../../api/wallet'
import { dispSym } from '../../chains/catalogue'
import { fmtT, type Translate } from '../../i18n/i18n'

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

/** Returns what an unusual outcome means for the user's money, as a Chinese source text. */
export function explainOutcome({ status, substatus }: Progress): string | undefined {
  if (substatus === 'REFUNDED') return '买到的币没能到账。卖出的币扣除费用后,已退回付款钱包。'
  if (status === 'done' && substatus === 'PARTIAL') {
    return '到账的是另一种币,不是你要买的那种。可在资产里查看。'
  }
  return undefined
}

/** Whether the bridge has delivered the bought coin. */
export const isDelivered = (progress: Progress) =>
  bridgeOutcomeOf(progress, true) === 'done' && !explainOutcome(progress)

const BRIDGE_TITLES: Record<BridgeOutcome, string> = {
  running: '跨链进行中',
  submitted: '跨链进行中',
  done: '跨链已完成',
  failed: '跨链失败',
}

/** Returns the translated title of a bridge. A purchase that has arrived is called by the bought coin. */
export function bridgeTitle(
  t: Translate,
  outcome: BridgeOutcome,
  progress: Progress,
  { fromSym, toSym }: { fromSym?: string; toSym?: string },
): string {
  const isPurchase = isDelivered(progress) && toSym && toSym !== fromSym
  return isPurchase ? fmtT(t('{sym} 已到账'), { sym: dispSym(toSym) }) : t(BRIDGE_TITLES[outcome])
}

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
