/*
 * Runs the chunked store on a map that mimics a phone's store, including its size limit. The tests
 * look at the map as well as at the returned values, so parts left behind show up. They cover
 * replaced values, a write that fails halfway, overlapping writes and the number of reads.
 */
import { expect, test, vi } from 'vitest'
import { chunkedStore } from './chunkedStore'
import type { SecureStore } from './secureStore.types'

function phoneStore() {
  const items = new Map<string, string>()
  const store: SecureStore = {
    get: async (name) => items.get(name) ?? null,
    set: async (name, value) => {
      // Counts bytes, not characters: '分片🔑' takes 3 + 3 + 4 = 10 bytes, so 800 of them make 8,000.
      if (Buffer.byteLength(value) > 2_048) throw new Error('too long')
      items.set(name, value)
    },
    remove: async (name) => void items.delete(name),
  }
  return { items, store }
}

test('stores values of any length, and deletes all their parts', async () => {
  const { items, store } = phoneStore()
  const chunked = chunkedStore(store)
  // Each value replaces the one before, so long and short ones alternate. '=parts:3:abc' looks
  // like an index and must still come back as text.
  for (const value of ['', 'short', 'x'.repeat(9_000), '分片🔑'.repeat(800), '=parts:3:abc', 'y']) {
    await chunked.set('share', value)
    expect(await chunked.get('share')).toBe(value)
  }
  expect(items.size).toBe(1)
  await chunked.set('share', 'z'.repeat(5_000))
  await chunked.remove('share')
  expect(items.size).toBe(0)
  expect(await chunked.get('share')).toBeNull()
})

test('an interrupted write keeps the old value', async () => {
  const { store } = phoneStore()
  const chunked = chunkedStore(store)
  await chunked.set('share', 'a'.repeat(4_000))
  const write = store.set
  // Fails only the write of the index, when the new parts are already stored.
  store.set = async (name, value) => {
    if (name === 'share') throw new Error('out of power')
    await write(name, value)
  }
  await expect(chunked.set('share', 'b'.repeat(4_000))).rejects.toThrow('out of power')
  expect(await chunked.get('share')).toBe('a'.repeat(4_000))
})

test('overlapping writes do not mix', async () => {
  const chunked = chunkedStore(phoneStore().store)
  const values = ['a'.repeat(4_000), 'b'.repeat(6_000), 'c']
  await Promise.all(values.map((value) => chunked.set('share', value)))
  expect(await chunked.get('share')).toBe('c')
})

test('a long cached item needs no more reads than a short one', async () => {
  const { store } = phoneStore()
  const read = vi.spyOn(store, 'get')
  const chunked = chunkedStore(store, (name) => name === 'payments')
  const readsFor = async (value: string) => {
    read.mockClear()
    await chunked.set('payments', value)
    for (let count = 0; count < 10; count += 1) expect(await chunked.get('payments')).toBe(value)
    return read.mock.calls.length
  }
  // Both counts are 1, the look for old parts in `set`. Without the cache, each `get` of the long
  // value would read its index and 12 parts.
  expect(await readsFor('one payment')).toBe(await readsFor('a payment, '.repeat(2_000)))
  await chunked.remove('payments')
  expect(await chunked.get('payments')).toBeNull()
})
