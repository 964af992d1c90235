import { createStore } from 'zustand'
import type { Approval } from '../../../workers/chains/assets'
import { type Terms, termsOf } from '../../../workers/chains/terms'
import { keyPageFailure } from '../../../workers/failures'
import { CODES, failure, type RequestingPage } from '../protocol'
import type { Confirm, SignRequest } from './signRequest'

export type OpenRequest = {
  request: SignRequest
  /** Host of the page that asked. */
  host: string
  tab: string
  since: number
  /** "signing" once the user has agreed. */
  status: 'asking' | 'signing'
  answer(agreed: boolean): void
}

/** How long a sheet without an answer keeps other requests away. */
const UNANSWERED_TIMEOUT_MS = 90_000

export const CHANGED = '和你刚才确认的不一样了,所以还没有签名。请重新核对。'
const BUSY = '钱包正在处理上一个签名，请稍候'
export const refusal = () => failure(CODES.refused, '用户拒绝')

/**
 * Lets one signature at a time through, from the page's request to its end. So nothing is signed
 * under a sheet that shows something else, and every request gets its answer. Failures of the desk
 * itself are Chinese source texts. `onRights` hears which rights a page was given.
 */
export function createSigningQueue(onRights?: (host: string, rights: Approval[]) => unknown) {
  const desk = createStore<{ open: OpenRequest | null }>()(() => ({ open: null }))
  let turn: symbol | null = null

  /** Shows a request and waits for the user's word. */
  function ask(
    request: SignRequest,
    host: string,
    { gone, tab }: Pick<RequestingPage, 'gone' | 'tab'>,
  ): Promise<boolean> {
    return new Promise((resolve) => {
      const open: OpenRequest = {
        request,
        host,
        tab,
        since: Date.now(),
        status: 'asking',
        answer(agreed) {
          if (desk.getState().open !== open) return
          desk.setState({ open: agreed ? { ...open, status: 'signing' } : null })
          resolve(agreed)
        },
      }
      // Nobody would get the answer: the user must not agree to it any more.
      if (gone.aborted) return resolve(false)
      gone.addEventListener('abort', () => {
        if (desk.getState().open === open) open.answer(false)
      })
      desk.setState({ open })
    })
  }

  async function sign(
    { gone, tab }: Pick<RequestingPage, 'gone' | 'tab'>,
    host: string,
    work: (confirm: Confirm) => Promise<unknown>,
  ) {
    const { open } = desk.getState()
    // Pages ask while they show, so the sheet of another tab is one that nobody sees.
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
          if (turn !== own || !(await ask(shown, host, { gone, tab }))) throw refusal()
          try {
            const terms = await termsFor(shown)
            const answer = await shown.run(terms)
            onRights?.(host, terms.allows ?? [])
            return answer
          } catch (error) {
            shown = asChanged(shown, error)
          } finally {
            // A series may go on for minutes before it needs its user again.
            if (turn === own) desk.setState({ open: null })
          }
        }
      })
    } finally {
      if (turn === own) turn = null
    }
  }

  return { desk, sign }
}

const termsFor = async ({ transaction }: SignRequest): Promise<Terms> =>
  transaction ? termsOf(await transaction.foreseen) : { pays: [] }

/** The same request with what it would do by now, when that is another thing than was agreed to. */
function asChanged(request: SignRequest, error: unknown): SignRequest {
  const { code, facts } = keyPageFailure(error)
  const { transaction } = request
  if (code !== 'NOT_AGREED' || !facts.foreseen || !transaction) throw error
  return {
    ...request,
    risks: [...new Set([CHANGED, ...(request.risks ?? [])])],
    transaction: { ...transaction, foreseen: Promise.resolve(facts.foreseen) },
  }
}
