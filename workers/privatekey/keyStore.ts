import { keystore } from '../host'
import type { AddressKey } from './derive'

/** The keys of a wallet on this device. Wallets from private keys have no phrase. */
export type LocalKeys = { phrase?: string; keys: AddressKey[] }

const itemKey = (userId: number, walletId: number) => `pk:${userId}:${walletId}`

export async function loadKeys(userId: number, walletId: number): Promise<LocalKeys | null> {
  const stored = await keystore.get(itemKey(userId, walletId))
  return stored ? JSON.parse(stored) : null
}

/** Stores the keys of a new wallet. Never overwrites others. */
export const addKeys = (userId: number, walletId: number, keys: LocalKeys) =>
  keystore.add(itemKey(userId, walletId), JSON.stringify(keys))

export const saveKeys = (userId: number, walletId: number, keys: LocalKeys) =>
  keystore.set(itemKey(userId, walletId), JSON.stringify(keys))
