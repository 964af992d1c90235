/*
 * Combines two loads of the user's picture: a cached one for a quick start and a fresh one that
 * also renews the cache. Signed out, both get a null key.
 */
import { Social } from '../api/social'
import { readCache, writeCache } from '../platform/cache'
import { answerOf, useFreshLoad, useLoad } from '../ui/useLoad'
import { useSession } from './session'
import { cacheKey } from './sessionCache'

/** Returns the signed-in user for `PersonAvatar`, with the cached picture until the service answers. */
export function useMyAvatar() {
  const userId = useSession(({ user }) => user?.id)
  const storageKey = cacheKey.myPicture(userId ?? 0)
  const last = useLoad(userId ? storageKey : null, () => readCache<string>(storageKey))
  const { load } = useFreshLoad(userId ? 'my face' : null, async () => {
    const avatarUrl = (await Social.profile()).profile?.avatarUrl ?? null
    void writeCache(storageKey, avatarUrl)
    return avatarUrl
  })
  // A fresh null wins over the cached picture; the cache counts only until the fresh load is
  // ready.
  return { userId, avatarUrl: load.status === 'ready' ? load.answer : answerOf(last.load) }
}
