import { post } from '../host'
import type { WalletConnectSummary } from './summary'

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
export function confirmInApp(summary: WalletConnectSummary): Promise<boolean> {
  return new Promise((decide) => {
    openId += 1
    answer = decide
    post({ kind: 'wc_confirm', reqId: String(openId), summary })
  })
}
