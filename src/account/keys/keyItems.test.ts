/*
 * Tests the index that `keyItems` keeps beside its items, with a map as the secure store that is
 * renewed before each test. Some checks read the map directly, because the stored names and the
 * index aren't visible through `get`.
 */
import { beforeEach, expect, test } from 'vitest'
import type { SecureStore } from '../../platform/secureStore.types'
import { keyItems } from './keyItems'

let stored: Map<string, string>
let store: SecureStore

beforeEach(() => {
  stored = new Map()
  store = {
    get: async (name) => stored.get(name) ?? null,
    set: async (name, value) => void stored.set(name, value),
    remove: async (name) => void stored.delete(name),
  }
})

test('deleting the keys of an account keeps those of others', async () => {
  const items = keyItems('vx3_', store)
  // Near misses for user 12: a longer number, a 12 without a closing colon, and a 12 between
  // underscores.
  const others = ['pk:121:7', 'pk:1:12', 'cred:ab_12_cd']
  await Promise.all(['pk:12:7', 'pk:12:8', ...others].map((key) => items.set(key, key)))

  await items.wipe(12)

  expect(await items.get('pk:12:7')).toBeNull()
  expect(await items.get('pk:12:8')).toBeNull()
  for (const key of others) expect(await items.get(key)).toBe(key)
  await items.wipe(121)
  expect([...stored.keys()].sort()).toEqual([
    'vx3__key_index_v1',
    'vx3_cred_ab_12_cd',
    'vx3_pk_1_12',
  ])
})

test('the index lists each item once until it is deleted', async () => {
  const items = keyItems('vx2_', store)
  // Both calls change the index at the same time. Unless these changes are queued, one entry would
  // overwrite the other.
  await Promise.all([items.set('cred:AbC', '1'), items.set('share:12:7', '2')])
  await items.set('cred:AbC', '3')
  const index = () => JSON.parse(stored.get('vx2__key_index_v1') ?? '')
  expect(index()).toHaveLength(2)
  await items.remove('cred:AbC')
  expect(index()).toEqual([{ name: 'vx2_share_12_7', key: 'share:12:7' }])
  expect(stored.has('vx2_cred_AbC')).toBe(false)
})
