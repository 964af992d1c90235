import { keystore } from '../host'
import type { AddressKey } from './derive'

/** What this device keeps of one wallet. A wallet made of single keys has no phrase. */
export type LocalKeys = { phrase?: string; keys: AddressKey[] }

const itemKey = (userId: number, walletId: number) => `pk:${userId}:${walletId}`

export async function loadKeys(userId: number, walletId: number): Promise<LocalKeys | null> {
  const stored = await keystore.get(itemKey(userId, walletId))
  return stored ? JSON.parse(stored) : null
}

/** The keys of a new wallet. */
export const addKeys = (userId: number, walletId: number, keys: LocalKeys) =>
  keystore.add(itemKey(userId, walletId), JSON.stringify(keys))

export const saveKeys = (userId: number, walletId: number, keys: LocalKeys) =>
  keystore.set(itemKey(userId, walletId), JSON.stringify(keys))
