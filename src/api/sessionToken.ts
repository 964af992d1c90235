import AsyncStorage from '@react-native-async-storage/async-storage'
import { broadcastSessionChange } from '../platform/otherWindows'
import { secureStore } from '../platform/secureStore'
import { serialQueue } from '../platform/serialQueue'

const KEY = 'vx_consumer_token'

/** Undefined until the store has been read, or the user has signed in or out. */
let current: string | null | undefined

/** Keeps reads and writes in order, so that the last token wins. */
const access = serialQueue()

/** The pending read, which all callers at startup share. */
let reading: Promise<string | null> | undefined

/** Returns the authentication token of the session, or null while signed out. */
export async function getToken(): Promise<string | null> {
  if (current !== undefined) return current
  reading ??= access(readStored).finally(() => {
    reading = undefined
  })
  const stored = await reading
  // The user may have signed in or out during the read.
  if (current === undefined) current = stored
  return current
}

export function storeToken(token: string | null): Promise<void> {
  const previous = current
  current = token || null
  return access(async () => {
    if (token) await secureStore.set(KEY, token)
    else if (!(await isFollowed(previous))) await secureStore.remove(KEY)
    await AsyncStorage.removeItem(KEY)
    broadcastSessionChange()
  })
}

/** Whether another browser tab has signed in since. This tab must not delete that session. */
async function isFollowed(previous?: string | null): Promise<boolean> {
  const stored = previous && (await secureStore.get(KEY).catch(() => null))
  return !!stored && stored !== previous
}

async function readStored(): Promise<string | null> {
  const stored = await secureStore.get(KEY)
  if (stored) return stored
  // Earlier versions stored the token unencrypted.
  const unencrypted = await AsyncStorage.getItem(KEY)
  if (!unencrypted) return null
  await secureStore.set(KEY, unencrypted)
  await AsyncStorage.removeItem(KEY)
  return unencrypted
}
