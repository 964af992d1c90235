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

let answer: ((approved: boolean) => void) | undefined
let openId = 0

/** The app calls this with the user's decision. */
function resolve(reqId: string, approved: boolean): void {
  if (reqId !== String(openId)) return
  answer?.(approved === true)
  answer = undefined
}
Object.assign(globalThis, { __wcConfirmResolve: resolve })

/** Shows a request in the app. One at a time: the next must not slip under the user's finger. */
export function confirmInApp(request: PairedRequest): Promise<boolean> {
  return new Promise((decide) => {
    openId += 1
    answer = decide
    post({ kind: 'wc_confirm', reqId: String(openId), request })
  })
}
