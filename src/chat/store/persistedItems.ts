import { useSession } from '../../account/session'
import { readCache, writeCache } from '../../platform/cache'

type Named<Item> = Readonly<Record<string, Item>>

/**
 * Keeps items of the signed-in account on the device until the user signs out. Call `load` first:
 * `keep` writes nothing before it, so that an empty store can't overwrite the saved items.
 */
export function persistedItems<Item>(
  keyOf: (userId: number) => string,
  restore: (kept: Named<Item>) => void,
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
      restore(kept)
    },
    /** Writes only changed items, because another browser window may have saved its own. */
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
    /** Call this when the account signs out. */
    leave() {
      ownerId = null
      known.clear()
    },
  }
}
