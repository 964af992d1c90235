import { useSyncExternalStore } from 'react'
import { MINUTE } from '../platform/durations'
import { repeatWhileVisible } from '../platform/repeatWhileVisible'

const waiters = new Set<() => void>()
let stop = () => {}

/** One clock for all: a feed shows dozens of ages. */
function subscribe(redraw: () => void) {
  if (waiters.size === 0) {
    stop = repeatWhileVisible(() => {
      for (const tell of [...waiters]) tell()
    }, MINUTE)
  }
  waiters.add(redraw)
  return () => {
    waiters.delete(redraw)
    if (waiters.size === 0) stop()
  }
}

/** The time in milliseconds. Whatever asks for it is drawn anew each minute. */
export function useNow(): number {
  'use no memo' // it goes by the clock
  useSyncExternalStore(subscribe, () => Math.floor(Date.now() / MINUTE))
  return Date.now()
}

/** The beginning of the day. Whatever asks for it is drawn anew at midnight. */
export function useToday(): Date {
  return new Date(useSyncExternalStore(subscribe, () => new Date().setHours(0, 0, 0, 0)))
}
