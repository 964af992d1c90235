import { useSyncExternalStore } from 'react'

let turn = 0
const listeners = new Set<() => void>()

/** Somebody signs in or out: whatever was asked before belongs to the past. */
export function beginTurn(): void {
  turn++
  for (const tell of listeners) tell()
}

/**
 * Call it before waiting. The function it returns tells afterwards whether the same session still
 * runs; if not, what arrived belongs to somebody who is no longer signed in.
 */
export function rememberTurn(): () => boolean {
  const remembered = turn
  return () => turn === remembered
}

/** A number that changes whenever somebody signs in or out. */
export function useSessionTurn(): number {
  return useSyncExternalStore(onTurn, () => turn)
}

/** Answers how to stop listening. */
export function onTurn(tell: () => void): () => void {
  listeners.add(tell)
  return () => {
    listeners.delete(tell)
  }
}
