import { randomBytes } from 'node:crypto'

const LIFE_MS = 10 * 60_000

/** Things begun and not yet ended, each under a random name. */
export function pending<Value>() {
  const open = new Map<string, { value: Value; expiresAt: number }>()
  const self = {
    add(value: Value): string {
      const now = Date.now()
      for (const [name, { expiresAt }] of open) {
        if (expiresAt >= now) break // the oldest stand first
        open.delete(name)
      }
      const name = randomBytes(32).toString('base64url')
      open.set(name, { value, expiresAt: now + LIFE_MS })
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
