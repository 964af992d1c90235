import { post } from '../host'

/** An unchanged request of a linked DApp. The app parses and shows it. */
export type PairedRequest = {
  /** Claimed by the DApp, like `url`. Neither is verified. */
  dapp: string
  url: string
  /** Key of the chain. */
  chain: string
  /** The connected wallet and address. */
  walletId: number
  address: string
  method: string
  params: unknown
  /** Time in milliseconds at which the DApp reports the request as failed. */
  until: number
}

/** The response to the DApp. Null if the user refused. */
export type PairedAnswer =
  { result: unknown } | { error: { code: number; message: string; data?: string } } | null

let answer: ((response: PairedAnswer) => void) | undefined
/** Starts with the time, so that responses to requests of an earlier page don't match. */
let openId = Date.now()

/** Called by the app with the response to the request. */
function resolve(reqId: string, approved: boolean, response: PairedAnswer = null): void {
  if (reqId !== String(openId)) return
  answer?.(approved === true ? response : null)
  answer = undefined
}
Object.assign(globalThis, { __wcConfirmResolve: resolve })

/**
 * Lets the app show and handle a request. Call it for one request at a time, so that a tap never
 * confirms another one. `signal` aborts when the DApp disconnects, and closes the sheet.
 */
export function answerInApp(request: PairedRequest, signal: AbortSignal): Promise<PairedAnswer> {
  return new Promise((decide) => {
    openId += 1
    const reqId = String(openId)
    answer = decide
    post({ kind: 'wc_confirm', reqId, request })
    signal.addEventListener('abort', () => {
      resolve(reqId, false)
      post({ kind: 'wc_gone', reqId })
    })
  })
}
