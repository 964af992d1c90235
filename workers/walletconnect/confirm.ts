import { post } from '../host'

/** What a paired DApp asks for, word for word: the app reads and shows it. */
export type PairedRequest = {
  /** Its name, which is whatever it says. */
  dapp: string
  /** Its address, which is whatever it says as well. */
  url: string
  /** Key of the network. */
  chain: string
  /** The wallet and the account that are connected. */
  walletId: number
  address: string
  method: string
  params: unknown
  /** In milliseconds. The DApp tells its user that the request failed when it has passed. */
  until: number
}

/** What the DApp gets: null when the user refused. */
export type PairedAnswer =
  { result: unknown } | { error: { code: number; message: string; data?: string } } | null

let answer: ((given: PairedAnswer) => void) | undefined
/** Answers to the page before this one must not count here. */
let openId = Date.now()

/** The app calls this once it has dealt with the request. */
function resolve(reqId: string, approved: boolean, given: PairedAnswer = null): void {
  if (reqId !== String(openId)) return
  answer?.(approved === true ? given : null)
  answer = undefined
}
Object.assign(globalThis, { __wcConfirmResolve: resolve })

/**
 * Has the app show a request and carry it out. One at a time: the next must not slip under the user's
 * finger. A DApp that has gone gets no answer, so nobody may agree to it any more.
 */
export function answerInApp(request: PairedRequest, gone: AbortSignal): Promise<PairedAnswer> {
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
