import { forgetConnections, ownerOf } from '../dapp/connections'
import { dropCache, dropCaches, readCache, writeCache } from '../platform/cache'
import { DELETE_CONFIRMATION, wipeLocalKeysPk, wipeLocalKeysV2 } from './keys/wipeLocalKeys'
import { cacheKey, sharedKeys, sharedLists, userKeys } from './sessionCache'
import type { SessionUser, WalletRecord } from './sessionState'

/** Filters a cached list. */
async function filterCached<Entry>(key: string, isKept: (entry: Entry) => boolean): Promise<void> {
  const left = ((await readCache<Entry[]>(key)) ?? []).filter(isKept)
  await (left.length > 0 ? writeCache(key, left) : dropCache(key))
}

/**
 * Deletes the keys of deleted accounts, including those that an earlier attempt could not delete. A leftover
 * recovery phrase would give access to the money forever.
 */
export async function wipeKeys(...deleted: number[]): Promise<void> {
  const earlier = (await readCache<number[]>(cacheKey.keysToWipe)) ?? []
  const pendingIds = new Set([...earlier, ...deleted])
  if (pendingIds.size === 0) return
  await writeCache(cacheKey.keysToWipe, [...pendingIds])
  for (const id of pendingIds) {
    const results = [
      await wipeLocalKeysV2(DELETE_CONFIRMATION, id),
      await wipeLocalKeysPk(DELETE_CONFIRMATION, id),
    ]
    if (!results.includes(false)) await cancelKeyWipe(id)
  }
}

/**
 * Cancels the deletion when the user signs in again. A service that lost its data may also assign an old user
 * ID to a new account.
 */
export const cancelKeyWipe = (userId: number) =>
  filterCached<number>(cacheKey.keysToWipe, (id) => id !== userId)

/** Deletes the keys and cached data of a deleted account. */
export async function forgetAccount({ id, email }: SessionUser): Promise<void> {
  await wipeKeys(id)

  const wallets =
    (await readCache<Pick<WalletRecord, 'id' | 'addresses'>[]>(cacheKey.wallets(id))) ?? []
  const walletIds = wallets.map((wallet) => Number(wallet.id))
  for (const walletId of walletIds) await dropCache(cacheKey.balances(walletId))
  await filterCached<number>(cacheKey.seedPending, (walletId) => !walletIds.includes(walletId))
  await forgetConnections(wallets.map(({ addresses }) => ownerOf(addresses)))
  for (const keyOf of Object.values(userKeys)) await dropCaches(keyOf(id))
  for (const key of Object.values(sharedKeys)) await dropCaches(key)
  for (const key of Object.values(sharedLists)) {
    await filterCached<{ userId: number }>(key, ({ userId }) => userId !== id)
  }
  await filterCached<string>(cacheKey.passkeyEmails, (address) => address !== email.toLowerCase())
}
