import { cacheKey } from '../../account/sessionCache'
import { type Contact, Contacts } from '../../api/wallet'
import { normalAddress } from '../../chains/tokenKeys'
import { readCache, writeCache } from '../../platform/cache'
import { serialQueue } from '../../platform/serialQueue'

const MAX_ADDRESSES = 2000
const writeQueue = serialQueue()

/** The name is empty if the address was paid without one. The first version stored none: null fits any. */
export type TrustedAddress = [address: string, name: string | null]

export const contactName = ({ label, name }: Contact) => label || name || ''

/**
 * Addresses that were saved or paid on this phone, with their names. The contacts themselves are stored
 * in the service, where somebody with a stolen session could replace the address behind a name.
 */
export async function trustedAddresses(userId: number): Promise<TrustedAddress[]> {
  const key = cacheKey.trustedAddresses(userId)
  const stored = (await readCache<(TrustedAddress | string)[]>(key)) ?? []
  return stored.map((entry) => (typeof entry === 'string' ? [entry, null] : entry))
}

export const trustAddresses = (userId: number, added: TrustedAddress[]) =>
  writeQueue(async () => {
    const keys = added.map(String)
    const others = (await trustedAddresses(userId)).filter((entry) => !keys.includes(String(entry)))
    await writeCache(cacheKey.trustedAddresses(userId), [...others, ...added].slice(-MAX_ADDRESSES))
  })

export const trustAddress = (userId: number, address: string, name = '') =>
  trustAddresses(userId, [[normalAddress(address), name]])

/** Called when a wallet is restored on this phone. If it fails, the sheet shows a note beside the names. */
export async function trustContacts(userId: number): Promise<void> {
  const { list = [] } = await Contacts.list().catch(() => ({ list: undefined }))
  await trustAddresses(
    userId,
    list.map((contact) => [normalAddress(contact.address), contactName(contact)]),
  )
}
