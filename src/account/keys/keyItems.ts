import type { SecureStore } from '../../platform/secureStore.types'
import { serialQueue } from '../../platform/serialQueue'

/** `name` is the item's name in the secure store, `key` what the page calls it. */
type Entry = { name: string; key: string }

const succeeds = (work: Promise<unknown>) =>
  work.then(
    () => true,
    () => false,
  )

/**
 * The items that one key-worker page keeps in the secure store. A store cannot list its items, so an
 * index names them for the day the account is deleted.
 */
export function keyItems(prefix: string, store: SecureStore) {
  const indexName = `${prefix}_key_index_v1`
  const nameOf = (key: string) => prefix + key.replace(/[^A-Za-z0-9._-]/g, '_')
  const run = serialQueue()

  const readIndex = async (): Promise<Entry[]> => JSON.parse((await store.get(indexName)) ?? '[]')
  const writeIndex = (entries: Entry[]) => store.set(indexName, JSON.stringify(entries))

  /** An index that cannot be changed now does not spoil the item itself. */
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
      // First, so that an interrupted write leaves a name without an item, not an item nobody wipes.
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
     * Deletes what belongs to one account; its items have ":<user id>:" in their page key. Answers
     * whether all of it is gone: the index goes on naming what is not.
     */
    wipe: (userId: number) =>
      run(async () => {
        const isOfAccount = ({ key }: Entry) => key.includes(`:${userId}:`)
        const left: Entry[] = []
        for (const entry of await readIndex()) {
          const isGone = isOfAccount(entry) && (await succeeds(store.remove(entry.name)))
          if (!isGone) left.push(entry)
        }
        await writeIndex(left)
        return !left.some(isOfAccount)
      }),
  }
}

export type KeyItems = ReturnType<typeof keyItems>
