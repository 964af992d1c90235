import { type AiIntent, FAMILY_FLAGS, type Family } from '../../protocol'
import { randomUuid } from './randomUuid'

const POLL_MS = 1500

/** Tells this document from those before and after it in the same tab. */
const page = randomUuid()

export function post(message: Record<string, unknown>) {
  const bridge = (window as { ReactNativeWebView?: { postMessage(text: string): void } })
    .ReactNativeWebView
  bridge?.postMessage(JSON.stringify({ ...message, page }))
}

type Wallet = {
  family: Family
  /** The global by which the app answers. */
  answerName: string
  idOf(count: number): number | string
  /** What a page catches when a call fails. */
  failure(error: unknown): unknown
}

type Open = {
  resolve(result: unknown): void
  reject(reason: unknown): void
  poll: ReturnType<typeof setInterval>
}

/** Carries one wallet's calls to the app. A lost answer is asked for again until it arrives. */
export function openChannel({ family, answerName, idOf, failure }: Wallet) {
  const open = new Map<string, Open>()
  let count = 0

  Object.assign(window, {
    [answerName](id: number | string, error: unknown, result: unknown, forPage: string) {
      if (forPage !== page) return
      post({ __vxack: id })
      const call = open.get(String(id))
      if (!call) return
      open.delete(String(id))
      clearInterval(call.poll)
      if (error) call.reject(failure(error))
      else call.resolve(result)
    },
  })

  return <Result>(method: string, params: unknown, vxIntent?: AiIntent | null) =>
    new Promise<Result>((resolve, reject) => {
      count += 1
      const id = idOf(count)
      const poll = setInterval(() => post({ __vxpoll: id }), POLL_MS)
      open.set(String(id), { resolve: resolve as Open['resolve'], reject, poll })
      post({ [FAMILY_FLAGS[family]]: true, id, method, params, vxIntent })
    })
}

/** The wallets other than EVM number their calls with a letter and fail with an error. */
export const openPlainChannel = (family: Family, letter: string, answerName: string) =>
  openChannel({
    family,
    answerName,
    idOf: (count) => letter + count,
    failure: (error) => new Error(String(error)),
  })
