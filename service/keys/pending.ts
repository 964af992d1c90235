import { randomBytes } from 'node:crypto'

const LIFE_MS = 10 * 60_000

/** Of one asker. The next takes the place of the oldest. */
const MAX_PER_USER = 10

/** Things begun and not yet ended, each under a random name. */
export function pending<Value>() {
  const open = new Map<string, { value: Value; asker: number | string; expiresAt: number }>()
  const self = {
    /**
     * Anybody could fill the memory who were not held to a few. Where the asker is a session, or an
     * e-mail code's proof, or a wallet, nobody with a stolen session drops what its owner has begun. New
     * keys, which take much memory, are asked for by a user.
     */
    add(value: Value, asker: number | string): string {
      const now = Date.now()
      const own: string[] = []
      for (const [name, entry] of open) {
        if (entry.expiresAt < now) open.delete(name)
        else if (entry.asker === asker) own.push(name)
      }
      if (own[0] && own.length >= MAX_PER_USER) open.delete(own[0]) // the oldest stand first
      const name = randomBytes(32).toString('base64url')
      open.set(name, { value, asker, expiresAt: now + LIFE_MS })
      return name
    },
    /** Null for an unknown, taken or expired name. */
    get(name: string): Value | null {
      const entry = open.get(name)
      return entry && entry.expiresAt >= Date.now() ? entry.value : null
    },
    /** The same, and the name works no more. */
    take(name: string): Value | null {
      const value = self.get(name)
      open.delete(name)
      return value
    },
  }
  return self
}
