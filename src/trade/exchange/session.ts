import { secureStore } from '../../platform/secureStore'

/** A login of one address at the exchange. */
export type OsdexSession = {
  /** Lower case. */
  addr: string
  token: string
  /** Milliseconds since the epoch. */
  exp: number
}

/** Logins that expire sooner are replaced. */
const SPARE_MS = 60_000

/** The app has one login at a time: the last one that was made or loaded. */
let current: OsdexSession | null = null
/** A token that the exchange rejected. Its stored copy may not be deleted yet. */
let refusedToken: string | null = null

const nameOf = (address: string) => `osdex_jwt_${address.toLowerCase()}`
const isUsable = ({ exp }: OsdexSession) => exp - Date.now() > SPARE_MS

export const osdexToken = (): string | null => current?.token ?? null
export const osdexActiveAddr = (): string | null => current?.addr ?? null

/** Makes a new login the current one, and stores it for the next start. */
export async function holdSession(session: OsdexSession): Promise<void> {
  try {
    await secureStore.set(nameOf(session.addr), JSON.stringify(session))
  } catch {
    // The login then lasts until the app closes.
  }
  current = session // last, so that callers continue with this address
}

/** Drops a login that the exchange rejected. A newer one or one of another address stays. */
export function refuseSession(token: string): void {
  refusedToken = token
  if (current?.token === token) current = null
}

/** Makes the valid login of an address the current one, and returns it. Null if there is none. */
export async function loadSession(address: string): Promise<OsdexSession | null> {
  const addr = address.toLowerCase()
  if (current?.addr === addr && isUsable(current)) return current
  try {
    const stored = JSON.parse((await secureStore.get(nameOf(addr))) ?? 'null')
    if (!stored?.token || stored.token === refusedToken || !isUsable(stored)) return null
    current = { addr, token: stored.token, exp: stored.exp }
    return current
  } catch {
    return null // unreadable
  }
}

/** Deletes the current login, and the stored one of the address or else of the current login. */
export async function osdexLogout(address = current?.addr): Promise<void> {
  current = null
  if (!address) return
  try {
    await secureStore.remove(nameOf(address))
  } catch {
    // The stored login expires by itself.
  }
}
