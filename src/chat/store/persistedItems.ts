import { useSession } from '../../account/session'
import { readCache, writeCache } from '../../platform/cache'

type Named<Item> = Readonly<Record<string, Item>>

/**
 * Things of the signed-in account that outlive the app; signing out deletes them. Nothing is written
 * until what was kept has been brought back, or the emptiness of a fresh start would take its place.
 */
export function persistedItems<Item>(
  keyOf: (userId: number) => string,
  bringBack: (kept: Named<Item>) => void,
) {
  let ownerId: number | null = null
  let known = new Map<string, string>()
  let writing = Promise.resolve()
  const userNow = () => useSession.getState().user?.id ?? null
  const textsOf = (items: Named<Item>) =>
    new Map(Object.entries(items).map(([name, item]) => [name, JSON.stringify(item)]))

  return {
    async load() {
      const userId = userNow()
      if (userId === ownerId) return
      ownerId = null
      const kept = (userId && (await readCache<Named<Item>>(keyOf(userId)))) || {}
      if (userId !== userNow()) return
      ownerId = userId
      known = textsOf(kept)
      bringBack(kept)
    },
    /** Writes what has changed: another window of the browser keeps its own beside it. */
    keep(items: Named<Item>) {
      const owner = ownerId
      if (owner === null || owner !== userNow()) return
      const texts = textsOf(items)
      const names = new Set([...known.keys(), ...texts.keys()])
      const changed = [...names].filter((name) => known.get(name) !== texts.get(name))
      known = texts
      if (changed.length === 0) return
      writing = writing.then(async () => {
        const kept = { ...(await readCache<Named<Item>>(keyOf(owner))) }
        for (const name of changed) {
          const item = items[name]
          if (item === undefined) delete kept[name]
          else kept[name] = item
        }
        if (owner === userNow()) await writeCache(keyOf(owner), kept)
      })
    },
    /** The account is gone from the screens. */
    leave() {
      ownerId = null
      known.clear()
    },
  }
}
