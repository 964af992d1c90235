import AsyncStorage from '@react-native-async-storage/async-storage'

/**
 * Stores data that the app can do without. Returns null if reading fails, and ignores errors when
 * writing.
 */

/** Reads from the device's cache. */
export async function readCache<T>(key: string): Promise<T | null> {
  try {
    const text = await AsyncStorage.getItem(key)
    return text ? (JSON.parse(text) as T) : null
  } catch {
    return null
  }
}

export async function writeCache(key: string, value: unknown): Promise<void> {
  await AsyncStorage.setItem(key, JSON.stringify(value)).catch(() => {})
}

export async function dropCache(key: string): Promise<void> {
  await AsyncStorage.removeItem(key).catch(() => {})
}

/** Deletes an item. A key that ends in "_" deletes all items that begin with it. */
export async function dropCaches(key: string): Promise<void> {
  if (!key.endsWith('_')) return dropCache(key)
  const names = await AsyncStorage.getAllKeys().catch(() => [])
  for (const name of names) if (name.startsWith(key)) await dropCache(name)
}
