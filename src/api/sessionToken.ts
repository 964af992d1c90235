import AsyncStorage from '@react-native-async-storage/async-storage'
import { broadcastSessionChange } from '../platform/otherWindows'
import { secureStore } from '../platform/secureStore'
import { serialQueue } from '../platform/serialQueue'

const KEY = 'vx_consumer_token'

/** Undefined until the store was read or a sign-in or sign-out set it. */
let held: string | null | undefined

/** Reads and writes do not overtake each other, so the last token given is the one that stays. */
const access = serialQueue()

/** The read that is under way. At start, several ask at once. */
let reading: Promise<string | null> | undefined

export async function getToken(): Promise<string | null> {
  if (held !== undefined) return held
  reading ??= access(readStored).finally(() => {
    reading = undefined
  })
  const stored = await reading
  // A sign-in or sign-out that happened during the read wins.
  if (held === undefined) held = stored
  return held
}

export function storeToken(token: string | null): Promise<void> {
  const former = held
  held = token || null
  return access(async () => {
    if (token) await secureStore.set(KEY, token)
    else if (!(await isFollowed(former))) await secureStore.remove(KEY)
    await AsyncStorage.removeItem(KEY)
    broadcastSessionChange()
  })
}

/** Whether another window of a browser has signed in since: that session is not ours to end. */
async function isFollowed(former?: string | null): Promise<boolean> {
  const stored = former && (await secureStore.get(KEY).catch(() => null))
  return !!stored && stored !== former
}

async function readStored(): Promise<string | null> {
  const stored = await secureStore.get(KEY)
  if (stored) return stored
  // Earlier versions kept the token in the plain store.
  const plain = await AsyncStorage.getItem(KEY)
  if (!plain) return null
  await secureStore.set(KEY, plain)
  await AsyncStorage.removeItem(KEY)
  return plain
}
