import { type AiIntent, FAMILIES, type Failure, type Family } from '../../protocol'
import { randomUuid } from './randomUuid'

const POLL_MS = 1500

/** Tells this document from those before and after it in the same tab. */
const page = randomUuid()

export function post(message: Record<string, unknown>) {
  const bridge = (window as { ReactNativeWebView?: { postMessage(text: string): void } })
    .ReactNativeWebView
  bridge?.postMessage(JSON.stringify({ ...message, page }))
}

/** What a page catches when a call fails. */
function failureOf(family: Family, error: unknown) {
  if (family !== 'evm') return new Error(String(error))
  const { code, message, data } = error as Failure
  return Object.assign(new Error(message), { code, data })
}

type Open = {
  resolve(result: unknown): void
  reject(reason: unknown): void
  poll: ReturnType<typeof setInterval>
}

/** Carries one wallet's calls to the app. A lost answer is asked for again until it arrives. */
export function openChannel(family: Family) {
  const { flag, answer, letter } = FAMILIES[family]
  const open = new Map<string, Open>()
  let count = 0

  Object.assign(window, {
    [answer](id: number | string, error: unknown, result: unknown, forPage: string) {
      if (forPage !== page) return
      post({ __vxack: id })
      const call = open.get(String(id))
      if (!call) return
      open.delete(String(id))
      clearInterval(call.poll)
      if (error) call.reject(failureOf(family, error))
      else call.resolve(result)
    },
  })

  return <Result>(method: string, params: unknown, vxIntent?: AiIntent | null) =>
    new Promise<Result>((resolve, reject) => {
      count += 1
      const id = letter ? letter + count : count
      const poll = setInterval(() => post({ __vxpoll: id }), POLL_MS)
      open.set(String(id), { resolve: resolve as Open['resolve'], reject, poll })
      post({ [flag]: true, id, method, params, vxIntent })
    })
}
