import { useSyncExternalStore } from 'react'

let version = 0
const listeners = new Set<() => void>()

/** Somebody signs in or out: whatever was asked before belongs to the past. */
export function notifySessionChange(): void {
  version++
  for (const tell of listeners) tell()
}

/**
 * Call it before waiting. The function it returns tells afterwards whether the same session still
 * runs; if not, what arrived belongs to somebody who is no longer signed in.
 */
export function sessionGuard(): () => boolean {
  const remembered = version
  return () => version === remembered
}

/** A number that changes whenever somebody signs in or out. */
export function useSessionVersion(): number {
  return useSyncExternalStore(onSessionChange, () => version)
}

/** Answers how to stop listening. */
export function onSessionChange(tell: () => void): () => void {
  listeners.add(tell)
  return () => {
    listeners.delete(tell)
  }
}
