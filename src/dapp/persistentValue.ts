import { useEffect } from 'react'
import { create } from 'zustand'
import { readCache, writeCache } from '../platform/cache'

/** A stored value with a hook. `parse` validates what was stored. */
export function persistentValue<Value>(key: string, parse: (stored: unknown) => Value) {
  /** Null until loaded. */
  const store = create<{ value: Value | null }>()(() => ({ value: null }))
  let loading: Promise<void> | undefined

  async function load(): Promise<Value> {
    loading ??= readCache(key).then((stored) => store.setState({ value: parse(stored) }))
    await loading
    return store.getState().value as Value
  }

  return {
    load,
    async change(edit: (before: Value) => Value) {
      await load() // edit the latest value, which may have changed while loading
      const value = edit(store.getState().value as Value)
      store.setState({ value })
      await writeCache(key, value)
    },
    /** Null until loaded. */
    useValue(): Value | null {
      useEffect(() => void load(), [])
      return store(({ value }) => value)
    },
  }
}

/** Returns the strings in a stored list. */
export const readStrings = (stored: unknown): readonly string[] =>
  Array.isArray(stored) ? stored.filter((item) => typeof item === 'string') : []
