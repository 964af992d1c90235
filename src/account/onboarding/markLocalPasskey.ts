import { readCache, writeCache } from '../../platform/cache'
import { cacheKey } from '../sessionCache'

/** Records that this device has a passkey of the account. */
export async function markLocalPasskey(email: string) {
  const emails = (await readCache<string[]>(cacheKey.passkeyEmails)) ?? []
  const address = email.trim().toLowerCase()
  if (!emails.includes(address)) await writeCache(cacheKey.passkeyEmails, [...emails, address])
}
