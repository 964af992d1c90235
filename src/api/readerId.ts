import AsyncStorage from '@react-native-async-storage/async-storage'
import { requestId } from './transport'

const ITEM = 'vx_reader'

let known: Promise<string | undefined> | undefined

async function ownName(): Promise<string> {
  const kept = await AsyncStorage.getItem(ITEM)
  if (kept) return kept
  const name = `${requestId()} ${Math.random()}`
  await AsyncStorage.setItem(ITEM, name)
  return name
}

/**
 * The name under which this phone reads warnings. It is no part of the session: whoever steals that
 * cannot mark them as read here.
 */
export function readerId(): Promise<string | undefined> {
  known ??= ownName().catch(() => undefined)
  return known
}
