import { useSession } from '../../account/session'
import { cacheKey } from '../../account/sessionCache'
import { newClientId } from '../../chat/store/newClientId'
import { readCache, writeCache } from '../../platform/cache'
import { HOUR } from '../../platform/durations'

type Sending = Record<string, { content: string; id: string; at: number } | undefined>

/** After this time, the same text counts as a new post. */
const KEY_LIFE_MS = HOUR

/**
 * Sends content with an idempotency key and keeps the key until the service has answered. If the response is
 * lost, a retry has the same key, even after the user has left the screen and returned to the draft.
 */
export async function withIdempotencyKey(
  target: string,
  content: string,
  send: (clientId: string) => Promise<unknown>,
) {
  const key = cacheKey.socialSending(useSession.getState().user?.id ?? 0)
  const { [target]: earlier, ...others } = (await readCache<Sending>(key)) ?? {}
  const isSame = earlier?.content === content && Date.now() - earlier.at < KEY_LIFE_MS
  const { id, at } = isSame ? earlier : { id: newClientId(0), at: Date.now() }
  await writeCache(key, { ...others, [target]: { content, id, at } })
  await send(id)
  const { [target]: _, ...waiting } = (await readCache<Sending>(key)) ?? {}
  await writeCache(key, waiting)
}
