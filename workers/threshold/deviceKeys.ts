import { keystore } from '../host'
import { type ListedWallet, listWallets } from '../listWallets'
import { callService } from '../service'
import { type DeviceKey, unlockShare } from './deviceKey'
import type { KeyShare } from './keyShare'

export const thresholdWallets = async () =>
  (await listWallets()).filter(({ scheme }) => scheme === 'dkls23_2of3')

const itemOf = (userId: number, walletId: number) => `share:${userId}:${walletId}`

export async function readDeviceKey(userId: number, walletId: number): Promise<DeviceKey | null> {
  const item = await keystore.get(itemOf(userId, walletId))
  return item ? (JSON.parse(item) as DeviceKey) : null
}

export const addDeviceKey = (userId: number, walletId: number, key: DeviceKey) =>
  keystore.add(itemOf(userId, walletId), JSON.stringify(key))

/** Before anything else is signed, so that no restart forgets it. */
export async function countCheat(userId: number, walletId: number): Promise<void> {
  const key = await readDeviceKey(userId, walletId)
  if (!key) return
  const counted: DeviceKey = { ...key, cheats: (key.cheats ?? 0) + 1 }
  await keystore.set(itemOf(userId, walletId), JSON.stringify(counted))
}

const fetchShare = async (walletId: number) =>
  (await callService<{ share: string }>(`/threshold/device-share/${walletId}`)).share

/** Shares as they lie at the service, by wallet: fetched once, unlocked for each use. */
const lockedShares = new Map<number, Promise<string>>()

/** Can come long before the share is opened: nobody reads anything in it without the device's key. */
export function lockedShare(walletId: number): Promise<string> {
  const locked = lockedShares.get(walletId) ?? fetchShare(walletId)
  lockedShares.set(walletId, locked)
  locked.catch(() => lockedShares.delete(walletId))
  return locked
}

export async function openShare(walletId: number, key: DeviceKey): Promise<KeyShare> {
  const locked = await lockedShare(walletId)
  return unlockShare(key, locked).catch((error) => {
    lockedShares.delete(walletId) // the next one may be whole
    throw error
  })
}

type Arrival = { walletId: number; key: DeviceKey | null }

/**
 * Keeps keys that came from elsewhere, once they have opened their wallets. Answers those wallets: a
 * damaged one, or one that a stranger added to the account, does not hold back the others.
 */
export async function adoptDeviceKeys(userId: number, arrivals: Arrival[]): Promise<number[]> {
  const wallets = await thresholdWallets()
  const adopted: number[] = []
  for (const { walletId, key } of arrivals) {
    const wallet = wallets.find(({ id }) => id === walletId)
    if (!key || !wallet || !opens(key, wallet)) continue
    if (!(await unlockShare(key, await fetchShare(walletId)).catch(() => null))) continue
    const own = await readDeviceKey(userId, walletId)
    if (own && own.secret !== key.secret) continue // another wallet's only key, never to be replaced
    if (!own) await addDeviceKey(userId, walletId, key)
    adopted.push(walletId)
  }
  if (adopted.length === 0 && arrivals.length > 0) throw new Error('钱包备份无效,请重试')
  return adopted
}

/** Nobody may be shown an address for receiving that the key does not open. */
const opens = ({ addresses }: DeviceKey, { addressList }: ListedWallet) =>
  addressList.every(({ address }) => Object.values(addresses).includes(address))
