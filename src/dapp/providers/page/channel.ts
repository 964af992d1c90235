import { type AiIntent, FAMILIES, type Failure, type Family } from '../../protocol'
import { randomUuid } from './randomUuid'

const POLL_MS = 1500

/** Identifies this document, because a tab shows several one after the other. */
const documentId = randomUuid()

export function post(message: Record<string, unknown>) {
  const bridge = (window as { ReactNativeWebView?: { postMessage(text: string): void } })
    .ReactNativeWebView
  bridge?.postMessage(JSON.stringify({ ...message, page: documentId }))
}

/** Returns the error that the page gets. */
function failureOf(family: Family, error: unknown) {
  if (family !== 'evm') return new Error(String(error))
  const { code, message, data } = error as Failure
  return Object.assign(new Error(message), { code, data })
}

type PendingCall = {
  resolve(result: unknown): void
  reject(reason: unknown): void
  poll: ReturnType<typeof setInterval>
}

/** Sends the calls of one provider to the app. Polls for the response in case it was lost. */
export function openChannel(family: Family) {
  const { flag, callback, idPrefix } = FAMILIES[family]
  const pending = new Map<string, PendingCall>()
  let count = 0

  Object.assign(window, {
    [callback](id: number | string, error: unknown, result: unknown, forPage: string) {
      if (forPage !== documentId) return
      post({ __vxack: id })
      const call = pending.get(String(id))
      if (!call) return
      pending.delete(String(id))
      clearInterval(call.poll)
      if (error) call.reject(failureOf(family, error))
      else call.resolve(result)
    },
  })

  return <Result>(method: string, params: unknown, vxIntent?: AiIntent | null) =>
    new Promise<Result>((resolve, reject) => {
      count += 1
      const id = idPrefix ? idPrefix + count : count
      const poll = setInterval(() => post({ __vxpoll: id }), POLL_MS)
      pending.set(String(id), { resolve: resolve as PendingCall['resolve'], reject, poll })
      post({ [flag]: true, id, method, params, vxIntent })
    })
}
