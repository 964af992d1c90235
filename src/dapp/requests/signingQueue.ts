import { createStore } from 'zustand'
import type { Approval } from '../../../workers/chains/assets'
import { type Terms, termsOf } from '../../../workers/chains/terms'
import { keyPageFailure } from '../../../workers/failures'
import { CODES, failure, type RequestingPage } from '../protocol'
import type { Confirm, SignRequest } from './signRequest'

export type OpenRequest = {
  request: SignRequest
  /** Host of the page that asks. */
  host: string
  tab: string
  since: number
  /** "signing" after the user has confirmed. */
  status: 'asking' | 'signing'
  answer(agreed: boolean): void
}

/** Time after which an unanswered sheet no longer blocks other requests. */
const UNANSWERED_TIMEOUT_MS = 90_000

export const CHANGED = '和你刚才确认的不一样了,所以还没有签名。请重新核对。'
const BUSY = '钱包正在处理上一个签名，请稍候'
export const refusal = () => failure(CODES.refused, '用户拒绝')

/**
 * Processes one signature request at a time, so that nothing is signed while the sheet shows
 * something else. Each request gets a response. Error messages are Chinese source texts. `onRights`
 * is called with new approvals.
 */
export function createSigningQueue(onRights?: (host: string, approvals: Approval[]) => unknown) {
  const queue = createStore<{ open: OpenRequest | null }>()(() => ({ open: null }))
  let turn: symbol | null = null

  /** Shows a request and waits for the user's answer. */
  function ask(
    request: SignRequest,
    host: string,
    { signal, tab }: Pick<RequestingPage, 'signal' | 'tab'>,
  ): Promise<boolean> {
    return new Promise((resolve) => {
      const open: OpenRequest = {
        request,
        host,
        tab,
        since: Date.now(),
        status: 'asking',
        answer(agreed) {
          if (queue.getState().open !== open) return
          queue.setState({ open: agreed ? { ...open, status: 'signing' } : null })
          resolve(agreed)
        },
      }
      // Close the sheet if the page is gone, because nobody would get the response.
      if (signal.aborted) return resolve(false)
      signal.addEventListener('abort', () => {
        if (queue.getState().open === open) open.answer(false)
      })
      queue.setState({ open })
    })
  }

  async function sign(
    { signal, tab }: Pick<RequestingPage, 'signal' | 'tab'>,
    host: string,
    work: (confirm: Confirm) => Promise<unknown>,
  ) {
    const { open } = queue.getState()
    // Only visible tabs can ask, so an open sheet of another tab is hidden.
    const isLeft = open?.tab !== tab || Date.now() - open.since >= UNANSWERED_TIMEOUT_MS
    if (open?.status === 'asking' && isLeft) {
      turn = null
      open.answer(false)
    }
    if (turn) throw failure(CODES.busy, BUSY)
    const own = Symbol()
    turn = own
    try {
      return await work(async (request) => {
        for (let shown = request; ; ) {
          if (turn !== own || !(await ask(shown, host, { signal, tab }))) throw refusal()
          try {
            const terms = await termsFor(shown)
            const answer = await shown.run(terms)
            onRights?.(host, terms.allows ?? [])
            return answer
          } catch (error) {
            shown = asChanged(shown, error)
          } finally {
            // The next sheet of a series may open minutes later.
            if (turn === own) queue.setState({ open: null })
          }
        }
      })
    } finally {
      if (turn === own) turn = null
    }
  }

  return { queue, sign }
}

const termsFor = async ({ transaction }: SignRequest): Promise<Terms> =>
  transaction ? termsOf(await transaction.simulation) : { pays: [] }

/** Returns the request with its new result, if that exceeds what the user has confirmed. */
function asChanged(request: SignRequest, error: unknown): SignRequest {
  const { code, facts } = keyPageFailure(error)
  const { transaction } = request
  if (code !== 'NOT_AGREED' || !facts.simulation || !transaction) throw error
  return {
    ...request,
    risks: [...new Set([CHANGED, ...(request.risks ?? [])])],
    transaction: { ...transaction, simulation: Promise.resolve(facts.simulation) },
  }
}
