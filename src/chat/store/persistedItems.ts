import { useSession } from '../../account/session'
import { readCache, writeCache } from '../../platform/cache'

type Named<Item> = Readonly<Record<string, Item>>

/**
 * Keeps items of the signed-in account on the device until the user signs out. Call `load` first:
 * `keep` writes nothing before it, so that an empty store can't overwrite the saved items.
 */
export function persistedItems<Item>(
  keyOf: (userId: number) => string,
  restore: (saved: Named<Item>) => void,
) {
  let ownerId: number | null = null
  let savedTexts = new Map<string, string>()
  let writing = Promise.resolve()
  const currentUserId = () => useSession.getState().user?.id ?? null
  const textsOf = (items: Named<Item>) =>
    new Map(Object.entries(items).map(([name, item]) => [name, JSON.stringify(item)]))

  return {
    async load() {
      const userId = currentUserId()
      if (userId === ownerId) return
      ownerId = null
      const saved = (userId && (await readCache<Named<Item>>(keyOf(userId)))) || {}
      if (userId !== currentUserId()) return
      ownerId = userId
      savedTexts = textsOf(saved)
      restore(saved)
    },
    /** Writes only changed items, because another browser window may have saved its own. */
    keep(items: Named<Item>) {
      const owner = ownerId
      if (owner === null || owner !== currentUserId()) return
      const texts = textsOf(items)
      const names = new Set([...savedTexts.keys(), ...texts.keys()])
      const changed = [...names].filter((name) => savedTexts.get(name) !== texts.get(name))
      savedTexts = texts
      if (changed.length === 0) return
      writing = writing.then(async () => {
        const saved = { ...(await readCache<Named<Item>>(keyOf(owner))) }
        for (const name of changed) {
          const item = items[name]
          if (item === undefined) delete saved[name]
          else saved[name] = item
        }
        if (owner === currentUserId()) await writeCache(keyOf(owner), saved)
      })
    },
    /** Call this when the account signs out. */
    leave() {
      ownerId = null
      savedTexts.clear()
    },
  }
}
