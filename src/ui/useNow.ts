import { useSyncExternalStore } from 'react'
import { MINUTE } from '../platform/durations'
import { repeatWhileVisible } from '../platform/repeatWhileVisible'

const listeners = new Set<() => void>()
let stop = () => {}

/** All components share one timer, because a feed shows dozens of ages. */
function subscribe(listener: () => void) {
  if (listeners.size === 0) {
    stop = repeatWhileVisible(() => {
      for (const listener of [...listeners]) listener()
    }, MINUTE)
  }
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
    if (listeners.size === 0) stop()
  }
}

/** Returns the time in milliseconds, and renders the component again every minute. */
export function useNow(): number {
  'use no memo' // the result changes without any new input
  useSyncExternalStore(subscribe, () => Math.floor(Date.now() / MINUTE))
  return Date.now()
}

/** Returns the start of the day, and renders the component again at midnight. */
export function useToday(): Date {
  return new Date(useSyncExternalStore(subscribe, () => new Date().setHours(0, 0, 0, 0)))
}
