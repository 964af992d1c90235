import { dropCache, readCache, writeCache } from '../../platform/cache'
import { cacheKey } from '../sessionCache'
import type { WalletRecord } from '../sessionState'

type Begun = { userId: number; walletIds: number[] }

/**
 * Notes which wallets there are before the key worker makes one with a new recovery phrase: where the
 * app hears nothing more of it, the next list tells which one it is.
 */
export const markPhraseStarted = (begun: Begun) => writeCache(cacheKey.phraseBegun, begun)

/** Wallets whose new phrase nobody has written down yet. */
export async function findUnsavedPhrases(userId: number, wallets: WalletRecord[]) {
  const begun = await readCache<Begun>(cacheKey.phraseBegun)
  if (begun?.userId !== userId) return []
  await dropCache(cacheKey.phraseBegun)
  return wallets
    .filter(({ id, scheme }) => scheme === 'privatekey' && !begun.walletIds.includes(id))
    .map(({ id }) => id)
}
