import { keystore } from '../host'
import { callService } from '../service'
import { type DeviceKey, unlockShare } from './deviceKey'
import type { KeyShare } from './keyShare'

export type ListedWallet = { id: number; scheme: string; backedUp?: boolean }

export async function thresholdWallets(): Promise<ListedWallet[]> {
  const { list } = await callService<{ list: ListedWallet[] }>('/wallet/list')
  return list.filter(({ scheme }) => scheme === 'dkls23_2of3')
}

const itemOf = (userId: number, walletId: number) => `share:${userId}:${walletId}`

export async function readDeviceKey(userId: number, walletId: number): Promise<DeviceKey | null> {
  const item = await keystore.get(itemOf(userId, walletId))
  return item ? (JSON.parse(item) as DeviceKey) : null
}

export const writeDeviceKey = (userId: number, walletId: number, key: DeviceKey) =>
  keystore.set(itemOf(userId, walletId), JSON.stringify(key))

/** Before anything else is signed, so that no restart forgets it. */
export async function countCheat(userId: number, walletId: number): Promise<void> {
  const key = await readDeviceKey(userId, walletId)
  if (key) await writeDeviceKey(userId, walletId, { ...key, cheats: (key.cheats ?? 0) + 1 })
}

/** Shares as they lie at the service, by wallet: fetched once, unlocked for each use. */
const lockedShares = new Map<number, string>()

const fetchShare = async (walletId: number) =>
  (await callService<{ share: string }>(`/threshold/device-share/${walletId}`)).share

export async function openShare(walletId: number, key: DeviceKey): Promise<KeyShare> {
  const locked = lockedShares.get(walletId) ?? (await fetchShare(walletId))
  const share = await unlockShare(key, locked)
  lockedShares.set(walletId, locked)
  return share
}

/**
 * Keeps keys that came from elsewhere, once they have opened their wallets. Answers those wallets: a
 * damaged one, or one that a stranger added to the account, does not hold back the others.
 */
export async function adoptDeviceKeys(
  userId: number,
  keys: { walletId: number; key: DeviceKey | null }[],
): Promise<number[]> {
  const adopted: number[] = []
  for (const { walletId, key } of keys) {
    const locked = await fetchShare(walletId)
    const fits = key && (await unlockShare(key, locked).catch(() => null))
    if (!fits) continue
    await writeDeviceKey(userId, walletId, key)
    adopted.push(walletId)
  }
  if (adopted.length === 0 && keys.length > 0) throw new Error('钱包备份无效,请重试')
  return adopted
}
