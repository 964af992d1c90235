import type { SecureStore } from '../../platform/secureStore.types'
import { serialQueue } from '../../platform/serialQueue'

/** `name` is the item's name in the secure store, `key` its name in the page. */
type Entry = { name: string; key: string }

const succeeds = (operation: Promise<unknown>) =>
  operation.then(
    () => true,
    () => false,
  )

/**
 * Accesses the items of one key page in the secure store. The store can't list its items, so an index records
 * their names for the deletion of the account.
 */
export function keyItems(prefix: string, store: SecureStore) {
  const indexName = `${prefix}_key_index_v1`
  const nameOf = (key: string) => prefix + key.replace(/[^A-Za-z0-9._-]/g, '_')
  const run = serialQueue()

  const readIndex = async (): Promise<Entry[]> => JSON.parse((await store.get(indexName)) ?? '[]')
  const writeIndex = (entries: Entry[]) => store.set(indexName, JSON.stringify(entries))

  /** The item itself is still usable if the index can't be updated. */
  const changeIndex = (change: (entries: Entry[]) => Entry[]) =>
    run(async () => {
      const entries = await readIndex()
      const changed = change(entries)
      if (changed.length !== entries.length) await writeIndex(changed)
    }).catch(() => {})

  return {
    get: (key: string) => store.get(nameOf(key)),

    async set(key: string, value: string) {
      const name = nameOf(key)
      // Update the index first: after an interruption it may name a missing item, but never miss an existing
      // one.
      await changeIndex((entries) =>
        entries.some((entry) => entry.name === name) ? entries : [...entries, { name, key }],
      )
      await store.set(name, value)
    },

    async remove(key: string) {
      const name = nameOf(key)
      await store.remove(name)
      await changeIndex((entries) => entries.filter((entry) => entry.name !== name))
    },

    /**
     * Deletes the items of an account, which have ":<user id>:" in their page key. Returns whether all were
     * deleted. The others stay in the index.
     */
    wipe: (userId: number) =>
      run(async () => {
        const isOfAccount = ({ key }: Entry) => key.includes(`:${userId}:`)
        const remaining: Entry[] = []
        for (const entry of await readIndex()) {
          const isDeleted = isOfAccount(entry) && (await succeeds(store.remove(entry.name)))
          if (!isDeleted) remaining.push(entry)
        }
        await writeIndex(remaining)
        return !remaining.some(isOfAccount)
      }),
  }
}

export type KeyItems = ReturnType<typeof keyItems>
