import { createStore, del, get, set, update } from 'idb-keyval'
import type { SecureStore } from './secureStore.types'

type Sealed = { iv: Uint8Array<ArrayBuffer>; data: ArrayBuffer }

// Browsers have no keychain. Values are encrypted with a key that scripts can use but not export. This
// doesn't protect against scripts in this origin, or against somebody who copies the browser's profile.
const keys = createStore('zelvian-key', 'keys')
const items = createStore('zelvian-secrets', 'items')

// Opens the database while the rest of the code is still starting.
const open = async () => items('readonly', () => {})
open().catch(() => {}) // The first access reports the error.

let ready: Promise<CryptoKey> | undefined

async function loadKey(): Promise<CryptoKey> {
  const stored = await get<CryptoKey>('key', keys)
  if (stored) return stored
  const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ])
  // Another tab may have created the key first: all tabs use that one.
  await update<CryptoKey>('key', (first) => first ?? fresh, keys)
  return (await get<CryptoKey>('key', keys)) ?? fresh
}

const key = () => {
  ready ??= loadKey().catch((error) => {
    ready = undefined
    throw error
  })
  return ready
}

/** Authenticates the name together with the value, so that items can't be swapped. */
const cipher = (name: string, iv: Uint8Array<ArrayBuffer>) => ({
  name: 'AES-GCM',
  iv,
  additionalData: new TextEncoder().encode(name),
})

/** Browsers throw different errors if storage is blocked. */
async function normalizeErrors<Result>(operation: () => Promise<Result>): Promise<Result> {
  try {
    return await operation()
  } catch (cause) {
    throw new Error('浏览器无法保存数据。请允许本站存储数据并留出空间,或换一个浏览器再试', {
      cause,
    })
  }
}

const sealedStore: SecureStore = {
  async get(name) {
    const sealed = await get<Sealed>(name, items)
    if (!sealed) return null
    const data = await crypto.subtle.decrypt(cipher(name, sealed.iv), await key(), sealed.data)
    return new TextDecoder().decode(data)
  },
  async set(name, value) {
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const bytes = new TextEncoder().encode(value)
    const data = await crypto.subtle.encrypt(cipher(name, iv), await key(), bytes)
    await set(name, { iv, data } satisfies Sealed, items)
  },
  remove: (name) => del(name, items),
}

export const secureStore: SecureStore = {
  get: (name) => normalizeErrors(() => sealedStore.get(name)),
  set: (name, value) => normalizeErrors(() => sealedStore.set(name, value)),
  remove: (name) => normalizeErrors(() => sealedStore.remove(name)),
}
