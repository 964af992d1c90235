import { useEffect, useSyncExternalStore } from 'react'
import { Social, type TrustBadge } from '../../api/social'

const BATCH_DELAY_MS = 40

/** Null for tokens without a badge. Cached until the app closes. */
const badges = new Map<string, TrustBadge | null>()
const requested = new Set<string>()
const listeners = new Set<() => void>()

function subscribe(listener: () => void) {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Combines the lookups of a whole list into one request. */
function loadBatch(key: string) {
  if (requested.size === 0) setTimeout(loadBadges, BATCH_DELAY_MS)
  requested.add(key)
}

async function loadBadges() {
  const keys = [...requested]
  requested.clear()
  try {
    const response = await Social.badgesLookup(
      keys.map((key) => {
        const colon = key.indexOf(':')
        return { chain: key.slice(0, colon), contract: key.slice(colon + 1) }
      }),
    )
    for (const key of keys) {
      const found = response.badges?.[key]
      badges.set(key, found ? { badge: found.badge, reason: found.reason } : null)
    }
  } catch {
    // The next card retries, so that no warning is lost.
  }
  for (const listener of [...listeners]) listener()
}

/** Returns the key for the lookup. Native coins and perpetual markets have no badge. */
export function contractKeyOf(tokenKey?: string | null): string | null {
  const [, chain, contract] = tokenKey?.toLowerCase().match(/^([^:]+):(.+)$/s) ?? []
  if (!chain || !contract) return null
  return /^0x[0-9a-f]{40}$/.test(contract) || contract.length >= 30 ? `${chain}:${contract}` : null
}

/** Returns the badge of a token, or null if it is unknown. */
export function useTokenBadge(tokenKey?: string | null): TrustBadge | null {
  const key = contractKeyOf(tokenKey)
  useEffect(() => {
    if (key && !badges.has(key)) loadBatch(key)
  }, [key])
  return useSyncExternalStore(subscribe, () => (key && badges.get(key)) || null)
}
