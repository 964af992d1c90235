import { randomBytes } from 'node:crypto'

const LIFE_MS = 10 * 60_000

/** Entries for each user or session. A new one replaces the oldest. */
const MAX_PER_USER = 10

/** Stores unfinished processes in memory under random names. */
export function pending<Value>() {
  const open = new Map<string, { value: Value; asker: number | string; expiresAt: number }>()
  const self = {
    /**
     * `asker` groups the entries for the limit. Use the session, proof or wallet if possible, so that a thief
     * with a stolen session can't replace the owner's entries. Key generation needs much memory, so it is
     * limited by user.
     */
    add(value: Value, owner: number | string): string {
      const now = Date.now()
      const ownNames: string[] = []
      for (const [name, entry] of open) {
        if (entry.expiresAt < now) open.delete(name)
        else if (entry.asker === owner) ownNames.push(name)
      }
      // maps keep the order of insertion
      if (ownNames[0] && ownNames.length >= MAX_PER_USER) open.delete(ownNames[0])
      const name = randomBytes(32).toString('base64url')
      open.set(name, { value, asker: owner, expiresAt: now + LIFE_MS })
      return name
    },
    /** Returns null if the name is unknown, used or expired. */
    get(name: string): Value | null {
      const entry = open.get(name)
      return entry && entry.expiresAt >= Date.now() ? entry.value : null
    },
    /** Returns the entry and deletes it. */
    take(name: string): Value | null {
      const value = self.get(name)
      open.delete(name)
      return value
    },
  }
  return self
}
