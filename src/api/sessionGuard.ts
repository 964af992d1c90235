import { useSyncExternalStore } from 'react'

let version = 0
const listeners = new Set<() => void>()

/** Called when somebody signs in or out: responses to earlier requests are outdated. */
export function notifySessionChange(): void {
  version++
  for (const listener of listeners) listener()
}

/**
 * Detects stale responses. Call it before a request: the returned function tells whether the session is still the same. If
 * not, drop the response: it belongs to another user.
 */
export function sessionGuard(): () => boolean {
  const remembered = version
  return () => version === remembered
}

/** Returns a number that changes when somebody signs in or out. */
export function useSessionVersion(): number {
  return useSyncExternalStore(onSessionChange, () => version)
}

/** Returns the function to unsubscribe. */
export function onSessionChange(listener: () => void): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}
