/*
 * Keeps a short value under its own name. A longer one becomes parts named `name.version.index`,
 * and the name then holds an index with their count and version. Reading, replacing and deleting
 * all start from that index. Each operation takes several steps in the store, so all of them go
 * through one queue.
 */
import type { SecureStore } from './secureStore.types'
import { serialQueue } from './serialQueue'

/** Phones reject or truncate items of more than 2,048 bytes. */
const MAX_BYTES = 1_900
const PARTS = /^=parts:(\d+):(\w+)$/

/**
 * Splits long values into several items. Items with `isCached` stay in memory, so they must not be secret
 * and must only be written here.
 */
export function chunkedStore(store: SecureStore, isCached = (_name: string) => false): SecureStore {
  const run = serialQueue()
  const cache = new Map<string, string | null>()

  // Returns an empty list if the item is missing or holds a plain value.
  async function partsOf(name: string): Promise<string[]> {
    const [, count, version] = PARTS.exec((await store.get(name)) ?? '') ?? []
    return Array.from({ length: Number(count ?? 0) }, (_, part) => `${name}.${version}.${part}`)
  }

  async function read(name: string): Promise<string | null> {
    const names = await partsOf(name)
    if (names.length === 0) return store.get(name)
    const parts = []
    for (const part of names) parts.push(await store.get(part))
    // One missing part makes the whole value null, never a shortened text.
    return parts.includes(null) ? null : parts.join('')
  }

  async function removeAll(names: string[]) {
    for (const name of names) await store.remove(name)
  }

  return {
    get: (name) =>
      run(async () => {
        // A cached null does not count as a hit, so a missing item is looked up again. An empty
        // string does count.
        const value = cache.get(name) ?? (await read(name))
        if (isCached(name)) cache.set(name, value)
        return value
      }),

    set: (name, value) =>
      run(async () => {
        // If the write fails, the next `get` must read the store and not an old copy.
        cache.delete(name)
        // Only the old index knows the names of the old parts, so they are collected before it is
        // overwritten.
        const outdated = await partsOf(name)
        const parts = split(value)
        // A short value that looks like an index is also stored as a part, or `read` would take it
        // for one.
        if (parts.length === 1 && !PARTS.test(value)) {
          await store.set(name, value)
        } else {
          // Writes the index last, so that an interrupted write keeps the old value.
          const version = `${Date.now().toString(36)}${Math.random().toString(36).slice(2, 8)}`
          for (const [index, part] of parts.entries()) {
            await store.set(`${name}.${version}.${index}`, part)
          }
          await store.set(name, `=parts:${parts.length}:${version}`)
        }
        if (isCached(name)) cache.set(name, value)
        await removeAll(outdated)
      }),

    remove: (name) =>
      run(async () => {
        cache.delete(name)
        const parts = await partsOf(name)
        await store.remove(name)
        await removeAll(parts)
      }),
  }
}

/**
 * Goes by whole characters, so an emoji is never cut in half. 5,000 letters "z" give parts of
 * 1,900, 1,900 and 1,200 bytes; an empty text gives one empty part.
 */
function split(value: string): string[] {
  const parts = ['']
  let bytes = 0
  for (const character of value) {
    const size = new TextEncoder().encode(character).length
    if (bytes + size > MAX_BYTES) {
      parts.push('')
      bytes = 0
    }
    parts[parts.length - 1] += character
    bytes += size
  }
  return parts
}
