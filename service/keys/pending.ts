import { randomBytes } from 'node:crypto'

const LIFE_MS = 10 * 60_000

/** Things begun and not yet ended, each under a random name that works once. */
export function pending<Value>() {
  const open = new Map<string, { value: Value; expiresAt: number }>()
  return {
    add(value: Value): string {
      const now = Date.now()
      for (const [name, { expiresAt }] of open) if (expiresAt < now) open.delete(name)
      const name = randomBytes(32).toString('base64url')
      open.set(name, { value, expiresAt: now + LIFE_MS })
      return name
    },
    /** Null for an unknown, used or expired name. */
    take(name: unknown): Value | null {
      const entry = open.get(String(name))
      open.delete(String(name))
      return entry && entry.expiresAt >= Date.now() ? entry.value : null
    },
  }
}
