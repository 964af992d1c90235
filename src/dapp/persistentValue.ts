import { useEffect } from 'react'
import { create } from 'zustand'
import { readCache, writeCache } from '../platform/cache'

/** What the browser keeps on this device, from one start to the next. `tidy` reads what was stored. */
export function persistentValue<Value>(key: string, tidy: (stored: unknown) => Value) {
  /** Null until it has been read. */
  const store = create<{ value: Value | null }>()(() => ({ value: null }))
  let reading: Promise<void> | undefined

  async function load(): Promise<Value> {
    reading ??= readCache(key).then((stored) => store.setState({ value: tidy(stored) }))
    await reading
    return store.getState().value as Value
  }

  return {
    load,
    async change(edit: (before: Value) => Value) {
      await load() // others may have changed it while it was read
      const value = edit(store.getState().value as Value)
      store.setState({ value })
      await writeCache(key, value)
    },
    /** Null until it is known. */
    useValue(): Value | null {
      useEffect(() => void load(), [])
      return store(({ value }) => value)
    },
  }
}

/** Stored as a list of texts. */
export const readStrings = (stored: unknown): readonly string[] =>
  Array.isArray(stored) ? stored.filter((one) => typeof one === 'string') : []
