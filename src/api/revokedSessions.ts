import { secureStore } from '../platform/secureStore'
import { serialQueue } from '../platform/serialQueue'
import { revokeToken } from './transport'

/** The tokens of sessions that ended on this device, while the service may not know of it. */
const KEY = 'vx_ended_sessions'
const AGAIN_MS = 30_000

const access = serialQueue()

const change = (edit: (tokens: string[]) => string[]) =>
  access(async () => {
    const before: string[] = JSON.parse((await secureStore.get(KEY)) ?? '[]')
    const tokens = edit(before)
    if (tokens.length > 0) await secureStore.set(KEY, JSON.stringify(tokens))
    else if (before.length > 0) await secureStore.remove(KEY)
    return tokens
  })

/** Resolves once the token is kept. The service ends the session now, or as soon as there is a line. */
export async function revokeSession(token: string): Promise<void> {
  await change((tokens) => [...tokens, token])
  void retryRevocations()
}

let again: ReturnType<typeof setTimeout> | undefined

/** Tells the service what it has not heard yet. */
export async function retryRevocations(): Promise<void> {
  clearTimeout(again)
  const tokens = await change((tokens) => tokens).catch(() => []) // the next start reads them
  for (const token of tokens) {
    if (await revokeToken(token).catch(() => false)) {
      await change((left) => left.filter((one) => one !== token)).catch(() => {}) // asks once more
    } else {
      clearTimeout(again) // one timer for all of them
      again = setTimeout(retryRevocations, AGAIN_MS)
    }
  }
}
