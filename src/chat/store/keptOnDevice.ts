import { useSession } from '../../account/session'
import { readCache, writeCache } from '../../platform/cache'

/**
 * Something of each account that outlives the app. Nothing is written until what was kept has been
 * brought back, or the emptiness of a fresh start would take its place.
 */
export function keptOnDevice<T>(keyOf: (userId: number) => string, bringBack: (kept: T) => void) {
  let ownerId: number | null = null
  let written = ''
  const userNow = () => useSession.getState().user?.id ?? null

  return {
    async load() {
      const userId = userNow()
      if (userId === ownerId) return
      ownerId = null
      const kept = userId && (await readCache<T>(keyOf(userId)))
      if (userId !== userNow()) return
      ownerId = userId
      if (kept) bringBack(kept)
    },
    keep(value: T) {
      const text = JSON.stringify(value)
      if (ownerId === null || ownerId !== userNow() || text === written) return
      written = text
      void writeCache(keyOf(ownerId), value)
    },
    /** The account is gone from the screens; what it kept stays for its return. */
    leave() {
      ownerId = null
      written = ''
    },
  }
}
