import { post } from '../host'

/** What a paired DApp asks for, word for word: the app reads and shows it. */
export type PairedRequest = {
  /** Its name, which is whatever it says. */
  dapp: string
  /** Its address, which is whatever it says as well. */
  url: string
  /** Key of the network. */
  chain: string
  /** The account that is connected. */
  address: string
  method: string
  params: unknown[]
}

/** `fee` is the network fee that was shown, in the chain's coin. */
type Decision = { approved: boolean; fee?: number }

let answer: ((decision: Decision) => void) | undefined
let openId = 0

/** The app calls this with the user's decision. */
function resolve(reqId: string, approved: boolean, fee?: number): void {
  if (reqId !== String(openId)) return
  answer?.({ approved: approved === true, fee })
  answer = undefined
}
Object.assign(globalThis, { __wcConfirmResolve: resolve })

/**
 * Shows a request in the app. One at a time: the next must not slip under the user's finger. A DApp
 * that has gone gets no answer, so nobody may agree to it any more.
 */
export function confirmInApp(request: PairedRequest, gone: AbortSignal): Promise<Decision> {
  return new Promise((decide) => {
    openId += 1
    const reqId = String(openId)
    answer = decide
    post({ kind: 'wc_confirm', reqId, request })
    gone.addEventListener('abort', () => {
      resolve(reqId, false)
      post({ kind: 'wc_gone', reqId })
    })
  })
}
