import { useSession } from '../../account/session'
import { cacheKey } from '../../account/sessionCache'
import { newClientId } from '../../chat/store/newClientId'
import { readCache, writeCache } from '../../platform/cache'
import { HOUR } from '../../platform/durations'

type Sending = Record<string, { content: string; id: string; at: number } | undefined>

/** After that the same words are meant to be read again. */
const KNOWN_MS = HOUR

/**
 * Names what is sent, and keeps that name until it has arrived: after a lost answer the service knows
 * the same content again, also when the user has left meanwhile and comes back to the draft.
 */
export async function withIdempotencyKey(
  about: string,
  content: string,
  send: (clientId: string) => Promise<unknown>,
) {
  const key = cacheKey.socialSending(useSession.getState().user?.id ?? 0)
  const { [about]: earlier, ...others } = (await readCache<Sending>(key)) ?? {}
  const isSame = earlier?.content === content && Date.now() - earlier.at < KNOWN_MS
  const { id, at } = isSame ? earlier : { id: newClientId(0), at: Date.now() }
  await writeCache(key, { ...others, [about]: { content, id, at } })
  await send(id)
  const { [about]: _, ...waiting } = (await readCache<Sending>(key)) ?? {}
  await writeCache(key, waiting)
}
