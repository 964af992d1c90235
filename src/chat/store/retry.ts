import { AppState } from 'react-native'
import { onOnline } from '../../platform/onOnline'

const MIN_BACKOFF_MS = 2000
const MAX_BACKOFF_MS = 4000

/** Everybody who may miss something: asks for it again, and answers whether it is missing. */
const retries = new Set<() => boolean>()
let backoffMs = MIN_BACKOFF_MS
let isScheduled = false

export function addRetry(again: () => boolean) {
  retries.add(again)
  return () => void retries.delete(again)
}

/** The service can be reached: whatever has failed before is tried again. */
export const retryNow = () => [...retries].map((again) => again()).includes(true)

/** Something has failed. It is tried again soon, then after twice the time, until nothing is missing. */
export function scheduleRetry() {
  if (isScheduled) return
  isScheduled = true
  setTimeout(() => {
    isScheduled = false
    // Nobody waits for a hidden app; coming back to it is a try of its own.
    const isMissing = AppState.currentState !== 'active' || retryNow()
    backoffMs = isMissing ? Math.min(MAX_BACKOFF_MS, backoffMs * 2) : MIN_BACKOFF_MS
    if (isMissing) scheduleRetry()
  }, backoffMs)
}

onOnline(retryNow)
