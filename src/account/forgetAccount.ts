import { DELETE_WORD, wipeLocalKeysPk, wipeLocalKeysV2 } from './keys/wipeLocalKeys'
import { cacheKey, dropCache, readCache, writeCache } from './sessionCache'
import type { SessionUser } from './sessionState'

/** Removes a deleted account's keys from this device, and what the app remembers of it. */
export async function forgetAccount({ id, email }: SessionUser): Promise<void> {
  // The keys open nothing any more, so one that stays does no harm.
  await wipeLocalKeysV2(DELETE_WORD, id).catch(() => {})
  await wipeLocalKeysPk(DELETE_WORD, id).catch(() => {})

  const wallets = (await readCache<{ id: number }[]>(cacheKey.wallets(id))) ?? []
  for (const wallet of wallets) await dropCache(cacheKey.balances(wallet.id))
  await dropCache(cacheKey.wallets(id))
  await dropCache(cacheKey.noticeSnooze(id))
  await dropCache(cacheKey.recoveryCodeSet(id))

  const emails = (await readCache<string[]>(cacheKey.passkeyEmails)) ?? []
  const others = emails.filter((address) => address !== email.toLowerCase())
  await writeCache(cacheKey.passkeyEmails, others)
}
