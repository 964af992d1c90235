import { forgetConnections, ownerOf } from '../dapp/connections'
import { dropCache, dropCaches, readCache, writeCache } from '../platform/cache'
import { DELETE_WORD, wipeLocalKeysPk, wipeLocalKeysV2 } from './keys/wipeLocalKeys'
import { cacheKey, sharedKeys, sharedLists, userKeys } from './sessionCache'
import type { SessionUser, WalletRecord } from './sessionState'

/**
 * Removes the keys of deleted accounts, also those that a broken store or a killed app kept before:
 * the phrase of a private-key wallet opens its money for ever.
 */
export async function wipeKeys(...deleted: number[]): Promise<void> {
  const earlier = (await readCache<number[]>(cacheKey.keysToWipe)) ?? []
  let due = [...new Set([...earlier, ...deleted])]
  if (due.length === 0) return
  await writeCache(cacheKey.keysToWipe, due)
  for (const id of due) {
    const isGone = [await wipeLocalKeysV2(DELETE_WORD, id), await wipeLocalKeysPk(DELETE_WORD, id)]
    if (!isGone.includes(false)) due = due.filter((one) => one !== id)
  }
  if (due.length > 0) await writeCache(cacheKey.keysToWipe, due)
  else await dropCache(cacheKey.keysToWipe)
}

/** Whoever signs in has an account: a service that lost its data could give an old number out again. */
export async function spareKeys(userId: number): Promise<void> {
  const due = await readCache<number[]>(cacheKey.keysToWipe)
  if (due?.includes(userId)) {
    await writeCache(
      cacheKey.keysToWipe,
      due.filter((id) => id !== userId),
    )
  }
}

/** Removes a deleted account's keys from this device, and what the app remembers of it. */
export async function forgetAccount({ id, email }: SessionUser): Promise<void> {
  await wipeKeys(id)

  const wallets =
    (await readCache<Pick<WalletRecord, 'id' | 'addresses'>[]>(cacheKey.wallets(id))) ?? []
  const walletIds = wallets.map((wallet) => Number(wallet.id))
  for (const walletId of walletIds) await dropCache(cacheKey.balances(walletId))
  const seedPending = (await readCache<number[]>(cacheKey.seedPending)) ?? []
  const stillPending = seedPending.filter((walletId) => !walletIds.includes(walletId))
  if (stillPending.length > 0) await writeCache(cacheKey.seedPending, stillPending)
  else await dropCache(cacheKey.seedPending)
  await forgetConnections(wallets.map(({ addresses }) => ownerOf(addresses)))
  for (const keyOf of Object.values(userKeys)) await dropCaches(keyOf(id))
  for (const key of Object.values(sharedKeys)) await dropCaches(key)
  for (const key of Object.values(sharedLists)) {
    const entries = (await readCache<{ userId: number }[]>(key)) ?? []
    const others = entries.filter(({ userId }) => userId !== id)
    await (others.length > 0 ? writeCache(key, others) : dropCache(key))
  }

  const emails = (await readCache<string[]>(cacheKey.passkeyEmails)) ?? []
  const others = emails.filter((address) => address !== email.toLowerCase())
  await writeCache(cacheKey.passkeyEmails, others)
}
