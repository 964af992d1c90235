import { osdexAccountMe } from './account'
import { loadSession, osdexActiveAddr } from './session'

/** What an address has on the exchange; null when it is not logged in on this device. */
export async function equityOf(address: string): Promise<number | null> {
  if (!(await loadSession(address))) return null
  const { equity } = await osdexAccountMe()
  return osdexActiveAddr() === address.toLowerCase() ? equity : null
}
