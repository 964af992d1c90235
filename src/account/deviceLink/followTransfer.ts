import { wait } from '../../platform/durations'
import type { TrustedAddress } from '../../wallet/contacts/trustedAddresses'

/** The key page's answer to the receiving device. */
export type ReceiveAnswer = { state: string; restored?: number[]; trusted?: TrustedAddress[] }

export type Transfer =
  | { status: 'waiting' }
  | { status: 'done'; walletCount: number }
  /** `reason` is a source text to translate, `detail` the message of the last attempt. */
  | { status: 'failed'; reason: string; detail?: string }

const POLL_MS = 3_000
const MAX_FAILURES = 2
const NOT_RECEIVED = '接收密钥失败,请点"重新生成"重试'

/** Polls until the transfer has ended. Returns a function that stops it. */
export function followTransfer(
  ask: () => Promise<ReceiveAnswer>,
  onChange: (transfer: Transfer) => void,
): () => void {
  let hasEnded = false

  function end(transfer: Transfer) {
    if (!hasEnded) onChange(transfer)
    hasEnded = true
  }

  async function follow() {
    let failures = 0
    while (!hasEnded) {
      await wait(POLL_MS)
      try {
        const { state, restored = [] } = await ask()
        failures = 0
        if (state === 'done') end({ status: 'done', walletCount: restored.length })
        else if (!hasEnded) onChange({ status: 'waiting' })
      } catch (err) {
        const message = err instanceof Error ? err.message : String(err)
        failures += 1
        if (Object(err).code === 'LINK_EXPIRED') end({ status: 'failed', reason: message })
        // Phones often lose a single response.
        else if (failures > MAX_FAILURES) {
          end({ status: 'failed', reason: NOT_RECEIVED, detail: message })
        }
      }
    }
  }
  void follow()
  return () => {
    hasEnded = true
  }
}
