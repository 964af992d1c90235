import { useEffect, useSyncExternalStore } from 'react'
import { Social, type TrustBadge } from '../../api/social'

const GATHER_MS = 40

/** Null for a token that was looked up and has none. Kept as long as the app runs. */
const badges = new Map<string, TrustBadge | null>()
const asked = new Set<string>()
const waiters = new Set<() => void>()

function subscribe(redraw: () => void) {
  waiters.add(redraw)
  return () => void waiters.delete(redraw)
}

/** A list shows dozens of tokens at once: one request asks for all of them. */
function ask(key: string) {
  if (asked.size === 0) setTimeout(lookUp, GATHER_MS)
  asked.add(key)
}

async function lookUp() {
  const keys = [...asked]
  asked.clear()
  try {
    const answer = await Social.badgesLookup(
      keys.map((key) => {
        const colon = key.indexOf(':')
        return { chain: key.slice(0, colon), contract: key.slice(colon + 1) }
      }),
    )
    for (const key of keys) {
      const found = answer.badges?.[key]
      badges.set(key, found ? { badge: found.badge, reason: found.reason } : null)
    }
  } catch {
    // No badge for now. The next card asks again: a warning must not be lost for good.
  }
  for (const redraw of [...waiters]) redraw()
}

/** The key under which a token's badge is looked up. Native coins and perpetual markets have none. */
export function contractKeyOf(tokenKey?: string | null): string | null {
  const [, chain, contract] = tokenKey?.toLowerCase().match(/^([^:]+):(.+)$/s) ?? []
  if (!chain || !contract) return null
  return /^0x[0-9a-f]{40}$/.test(contract) || contract.length >= 30 ? `${chain}:${contract}` : null
}

/** What the service says of a token's trustworthiness; null while nothing is known. */
export function useTokenBadge(tokenKey?: string | null): TrustBadge | null {
  const key = contractKeyOf(tokenKey)
  useEffect(() => {
    if (key && !badges.has(key)) ask(key)
  }, [key])
  return useSyncExternalStore(subscribe, () => (key && badges.get(key)) || null)
}
