import AsyncStorage from '@react-native-async-storage/async-storage'

/**
 * What the app remembers on this device for convenience alone: what cannot be read counts as never
 * written, and a failed write is no failure.
 */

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

/** An item, or all whose names it begins when it ends in "_". */
export async function dropCaches(key: string): Promise<void> {
  if (!key.endsWith('_')) return dropCache(key)
  const names = await AsyncStorage.getAllKeys().catch(() => [])
  for (const name of names) if (name.startsWith(key)) await dropCache(name)
}
