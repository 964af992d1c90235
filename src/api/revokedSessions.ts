import { secureStore } from '../platform/secureStore'
import { serialQueue } from '../platform/serialQueue'
import { revokeToken } from './transport'

/** Stores tokens of sessions that ended on this device but not at the service yet. */
const KEY = 'vx_ended_sessions'
const RETRY_MS = 30_000

const access = serialQueue()

const change = (edit: (tokens: string[]) => string[]) =>
  access(async () => {
    const before: string[] = JSON.parse((await secureStore.get(KEY)) ?? '[]')
    const tokens = edit(before)
    if (tokens.length > 0) await secureStore.set(KEY, JSON.stringify(tokens))
    else if (before.length > 0) await secureStore.remove(KEY)
    return tokens
  })

/** Resolves once the token is stored. The service ends the session now, or when it can be reached. */
export async function revokeSession(token: string): Promise<void> {
  await change((tokens) => [...tokens, token])
  void retryRevocations()
}

let retryTimer: ReturnType<typeof setTimeout> | undefined

/** Revokes the stored tokens at the service. */
export async function retryRevocations(): Promise<void> {
  clearTimeout(retryTimer)
  const tokens = await change((tokens) => tokens).catch(() => []) // The next start tries again.
  for (const token of tokens) {
    if (await revokeToken(token).catch(() => false)) {
      await change((left) => left.filter((each) => each !== token)).catch(() => {}) // The next call revokes it again.
    } else {
      clearTimeout(retryTimer) // One timer is enough for all tokens.
      retryTimer = setTimeout(retryRevocations, RETRY_MS)
    }
  }
}
