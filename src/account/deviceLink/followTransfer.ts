import type { TrustedAddress } from '../../wallet/contacts/trustedAddresses'

/** What the key page answers the receiving device. */
export type ReceiveAnswer = { state: string; restored?: number[]; trusted?: TrustedAddress[] }

export type Transfer =
  | { status: 'waiting' }
  | { status: 'done'; walletCount: number }
  /** The reason is a text to translate; the detail is what the last attempt said. */
  | { status: 'failed'; reason: string; detail?: string }

const EVERY_MS = 3_000
const FAILURES_ALLOWED = 2
const NOT_RECEIVED = '接收密钥失败,请点"重新生成"重试'

/** Asks again and again, one question at a time, until the transfer has ended. Answers how to stop. */
export function followTransfer(
  ask: () => Promise<ReceiveAnswer>,
  onChange: (transfer: Transfer) => void,
): () => void {
  let asking = false
  let stopped = false
  let failures = 0

  const stop = () => {
    stopped = true
    clearInterval(timer)
  }

  async function next(): Promise<Transfer | undefined> {
    try {
      const { state, restored = [] } = await ask()
      failures = 0
      return state === 'done'
        ? { status: 'done', walletCount: restored.length }
        : { status: 'waiting' }
    } catch (err) {
      const message = err instanceof Error ? err.message : String(err)
      if (Object(err).code === 'LINK_EXPIRED') return { status: 'failed', reason: message }
      failures += 1
      // One lost answer means little on a phone.
      if (failures <= FAILURES_ALLOWED) return undefined
      return { status: 'failed', reason: NOT_RECEIVED, detail: message }
    }
  }

  const timer = setInterval(async () => {
    if (asking) return
    asking = true
    const transfer = await next()
    asking = false
    if (!transfer || stopped) return
    if (transfer.status !== 'waiting') stop()
    onChange(transfer)
  }, EVERY_MS)
  return stop
}
