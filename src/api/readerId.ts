import AsyncStorage from '@react-native-async-storage/async-storage'

const ITEM = 'vx_reader'

let known: Promise<string | undefined> | undefined

async function loadOrCreate(): Promise<string> {
  const stored = await AsyncStorage.getItem(ITEM)
  if (stored) return stored
  const id = `${Date.now()} ${Math.random()} ${Math.random()}`
  await AsyncStorage.setItem(ITEM, id)
  return id
}

/**
 * Identifies this phone, so that warnings are read on each phone separately, and it gets none about its own
 * actions. Independent of the session: a thief who has the token can't hide warnings from the owner's phone.
 */
export function readerId(): Promise<string | undefined> {
  known ??= loadOrCreate().catch(() => undefined)
  return known
}
