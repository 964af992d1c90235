import { dropCache, readCache, writeCache } from '../../platform/cache'
import { cacheKey } from '../sessionCache'
import type { WalletRecord } from '../sessionState'

type Begun = { userId: number; walletIds: number[] }

/** Notes which wallets there are before the key worker makes one with a new recovery phrase. */
export const phraseBegun = (begun: Begun) => writeCache(cacheKey.phraseBegun, begun)

/** The new wallet is marked as not written down. */
export const phraseMarked = () => dropCache(cacheKey.phraseBegun)

/** Wallets that were made although the app heard nothing more of it: nobody has seen their phrase. */
export async function interruptedPhrases(userId: number, wallets: WalletRecord[]) {
  const begun = await readCache<Begun>(cacheKey.phraseBegun)
  if (begun?.userId !== userId) return []
  await phraseMarked()
  return wallets
    .filter(({ id, scheme }) => scheme === 'privatekey' && !begun.walletIds.includes(id))
    .map(({ id }) => id)
}
