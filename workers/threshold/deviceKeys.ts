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

/** Stored before the next signature, so that a restart doesn't reset it. */
export async function countCheat(userId: number, walletId: number): Promise<void> {
  const key = await readDeviceKey(userId, walletId)
  if (!key) return
  const counted: DeviceKey = { ...key, cheats: (key.cheats ?? 0) + 1 }
  await keystore.set(itemOf(userId, walletId), JSON.stringify(counted))
}

const fetchShare = async (walletId: number) =>
  (await callService<{ share: string }>(`/threshold/device-share/${walletId}`)).share

/** Encrypted key shares from the service by wallet. Loaded once and decrypted for each use. */
const lockedShares = new Map<number, Promise<string>>()

/** Can be called early, because the result is still encrypted. */
export function lockedShare(walletId: number): Promise<string> {
  const locked = lockedShares.get(walletId) ?? fetchShare(walletId)
  lockedShares.set(walletId, locked)
  locked.catch(() => lockedShares.delete(walletId))
  return locked
}

export async function openShare(walletId: number, key: DeviceKey): Promise<KeyShare> {
  const locked = await lockedShare(walletId)
  return unlockShare(key, locked).catch((error) => {
    lockedShares.delete(walletId) // the next response may be complete
    throw error
  })
}

type Arrival = { walletId: number; key: DeviceKey | null }

/**
 * Stores keys from a backup or another device after checking that they open their wallets. Returns the IDs of
 * these wallets. Invalid keys are skipped, because a stranger may have added their wallet to the account.
 */
export async function adoptDeviceKeys(userId: number, arrivals: Arrival[]): Promise<number[]> {
  const wallets = await thresholdWallets()
  const adopted: number[] = []
  for (const { walletId, key } of arrivals) {
    const wallet = wallets.find(({ id }) => id === walletId)
    if (!key || !wallet || !opens(key, wallet)) continue
    if (!(await unlockShare(key, await fetchShare(walletId)).catch(() => null))) continue
    const own = await readDeviceKey(userId, walletId)
    // never replace an existing key, which may be the only copy
    if (own && own.secret !== key.secret) continue
    if (!own) await addDeviceKey(userId, walletId, key)
    adopted.push(walletId)
  }
  if (adopted.length === 0 && arrivals.length > 0) throw new Error('钱包备份无效,请重试')
  return adopted
}

/** Use only addresses that belong to the key, never those of the service. */
const opens = ({ addresses }: DeviceKey, { addressList }: ListedWallet) =>
  addressList.every(({ address }) => Object.values(addresses).includes(address))
