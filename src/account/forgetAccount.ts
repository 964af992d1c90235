import { DELETE_WORD, wipeLocalKeysPk, wipeLocalKeysV2 } from './keys/wipeLocalKeys'
import { cacheKey, dropCache, readCache, writeCache } from './sessionCache'
import type { SessionUser } from './sessionState'

/** Removes a deleted account's keys from this device, and what the app remembers of it. */
export async function forgetAccount({ id, email }: SessionUser): Promise<void> {
  // The keys open nothing any more, so one that stays does no harm.
  await wipeLocalKeysV2(DELETE_WORD, id).catch(() => {})
  await wipeLocalKeysPk(DELETE_WORD, id).catch(() => {})

  const wallets = (await readCache<{ id: number }[]>(cacheKey.wallets(id))) ?? []
  const walletIds = wallets.map((wallet) => Number(wallet.id))
  for (const walletId of walletIds) await dropCache(cacheKey.balances(walletId))
  const seedPending = (await readCache<number[]>(cacheKey.seedPending)) ?? []
  const stillPending = seedPending.filter((walletId) => !walletIds.includes(walletId))
  if (stillPending.length > 0) await writeCache(cacheKey.seedPending, stillPending)
  else await dropCache(cacheKey.seedPending)
  await dropCache(cacheKey.wallets(id))
  await dropCache(cacheKey.noticeSnooze(id))
  await dropCache(cacheKey.postDrafts(id))
  await dropCache(cacheKey.recoveryCodeSet(id))
  await dropCache(cacheKey.unprovable(id))
  await dropCache(cacheKey.codeUnproved(id))

  const emails = (await readCache<string[]>(cacheKey.passkeyEmails)) ?? []
  const others = emails.filter((address) => address !== email.toLowerCase())
  await writeCache(cacheKey.passkeyEmails, others)
}
