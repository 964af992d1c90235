import { secureStore } from '../../platform/secureStore'

/** The exchange's login of one address. */
export type OsdexSession = {
  /** Lower case. */
  addr: string
  token: string
  /** Milliseconds since the epoch. */
  exp: number
}

/** A login that ends sooner is not worth starting with. */
const SPARE_MS = 60_000

/** One for the whole app: whichever address logged in or was loaded last. */
let current: OsdexSession | null = null
/** The exchange takes it no longer, whatever its stored copy says. */
let refusedToken: string | null = null

const nameOf = (address: string) => `osdex_jwt_${address.toLowerCase()}`
const isUsable = ({ exp }: OsdexSession) => exp - Date.now() > SPARE_MS

export const osdexToken = (): string | null => current?.token ?? null
export const osdexActiveAddr = (): string | null => current?.addr ?? null

/** Makes a new login the current one and keeps it for the next start. */
export async function holdSession(session: OsdexSession): Promise<void> {
  try {
    await secureStore.set(nameOf(session.addr), JSON.stringify(session))
  } catch {
    // Then it lasts until the app closes.
  }
  current = session // last, so that whoever waited for it goes on with this address
}

/** The exchange refused a login; a newer one, or one of another address, stays. */
export function refuseSession(token: string): void {
  refusedToken = token
  if (current?.token === token) current = null
}

/** The usable login of an address, which becomes the current one; null when there is none. */
export async function loadSession(address: string): Promise<OsdexSession | null> {
  const addr = address.toLowerCase()
  if (current?.addr === addr && isUsable(current)) return current
  try {
    const stored = JSON.parse((await secureStore.get(nameOf(addr))) ?? 'null')
    if (!stored?.token || stored.token === refusedToken || !isUsable(stored)) return null
    current = { addr, token: stored.token, exp: stored.exp }
    return current
  } catch {
    return null // the same as never stored
  }
}

/** Forgets the current login, and the stored one of the address (else of the current login). */
export async function osdexLogout(address = current?.addr): Promise<void> {
  current = null
  if (!address) return
  try {
    await secureStore.remove(nameOf(address))
  } catch {
    // It runs out by itself.
  }
}
