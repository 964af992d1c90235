import { cacheKey } from '../../account/sessionCache'
import { normalAddress } from '../../chains/tokenKeys'
import { readCache, writeCache } from '../../platform/cache'
import { serialQueue } from '../../platform/serialQueue'

const MAX_ADDRESSES = 500
const step = serialQueue()

/** The name is empty where an address was paid without one, and null where an earlier version kept none. */
export type TrustedAddress = [address: string, name: string | null]

/**
 * Addresses that were saved or paid on this phone, under the names that they had. The address book lies at
 * the service, where whoever stole a session could put an address of their own behind a friend's name:
 * also one that was paid before, as a shop's.
 */
export async function trustedAddresses(userId: number): Promise<TrustedAddress[]> {
  type Kept = TrustedAddress | string
  const kept = (await readCache<Kept[]>(cacheKey.trustedAddresses(userId))) ?? []
  return kept.map((one) => (typeof one === 'string' ? [one, null] : one))
}

/** Whether this phone knows an address by that name: any will do for what was kept without. */
export const isTrustedAs = (trusted: TrustedAddress[], address: string, name: string) =>
  trusted.some(([one, kept]) => one === address && (kept ?? name) === name)

const JUST_NOW_MS = 10 * 60_000
let paidLast = { address: '', at: 0 }

/** Whether its owner has just agreed to pay an address with this phone: whoever holds it is no stranger. */
export const wasJustPaid = (address: string): boolean =>
  paidLast.address === normalAddress(address) && Date.now() - paidLast.at < JUST_NOW_MS

/** What another phone of the user knows. A name that was given here stays. */
export const trustAddresses = (userId: number, others: TrustedAddress[]) =>
  step(async () => {
    const own = await trustedAddresses(userId)
    const added = others.filter(([address]) => !own.some(([known]) => known === address))
    await writeCache(cacheKey.trustedAddresses(userId), [...added, ...own].slice(-MAX_ADDRESSES))
  })

export const trustAddress = (userId: number, address: string, name?: string) =>
  step(async () => {
    const trusted = normalAddress(address)
    const before = await trustedAddresses(userId)
    const former = before.find(([other]) => other === trusted)
    const others = before.filter((one) => one !== former)
    const entry: TrustedAddress = [trusted, name ?? (former ? former[1] : '')]
    await writeCache(cacheKey.trustedAddresses(userId), [...others, entry].slice(-MAX_ADDRESSES))
  })

export function trustPaid(userId: number, address: string, name?: string) {
  paidLast = { address: normalAddress(address), at: Date.now() }
  return trustAddress(userId, address, name)
}
