import { cacheKey } from '../../account/sessionCache'
import { normalAddress } from '../../chains/tokenKeys'
import { readCache, writeCache } from '../../platform/cache'
import { inTurn } from '../../platform/inTurn'

const MOST = 500
const step = inTurn()

/**
 * Addresses that were saved or paid on this phone. The address book lies at the service, where whoever
 * stole a session could put an address of their own behind a friend's name.
 */
export const trustedAddresses = async (userId: number) =>
  (await readCache<string[]>(cacheKey.trustedAddresses(userId))) ?? []

export const trustAddress = (userId: number, address: string) =>
  step(async () => {
    const trusted = normalAddress(address)
    const others = (await trustedAddresses(userId)).filter((other) => other !== trusted)
    await writeCache(cacheKey.trustedAddresses(userId), [...others, trusted].slice(-MOST))
  })
