import { dropCache, readCache, writeCache } from '../../platform/cache'
import { cacheKey } from '../sessionCache'
import type { WalletRecord } from '../sessionState'

type StartedPhrase = { userId: number; walletIds: number[] }

/**
 * Stores the existing wallets before a wallet with a new recovery phrase is created. If the response is lost,
 * the next wallet list shows which one is new.
 */
export const markPhraseStarted = (started: StartedPhrase) =>
  writeCache(cacheKey.phraseBegun, started)

/** Returns new wallets whose phrase was never shown. */
export async function findUnsavedPhrases(userId: number, wallets: WalletRecord[]) {
  const started = await readCache<StartedPhrase>(cacheKey.phraseBegun)
  if (started?.userId !== userId) return []
  await dropCache(cacheKey.phraseBegun)
  return wallets
    .filter(({ id, scheme }) => scheme === 'privatekey' && !started.walletIds.includes(id))
    .map(({ id }) => id)
}
