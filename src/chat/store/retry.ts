import { AppState } from 'react-native'
import { onOnline } from '../../platform/onOnline'

const MIN_BACKOFF_MS = 2000
const MAX_BACKOFF_MS = 4000

/** Each one reloads missing data, and returns whether any was missing. */
const retries = new Set<() => boolean>()
let backoffMs = MIN_BACKOFF_MS
let isScheduled = false

export function addRetry(retry: () => boolean) {
  retries.add(retry)
  return () => void retries.delete(retry)
}

export const retryNow = () => [...retries].map((retry) => retry()).includes(true)

/** Retries with exponential backoff until nothing is missing. */
export function scheduleRetry() {
  if (isScheduled) return
  isScheduled = true
  setTimeout(() => {
    isScheduled = false
    // Not in the background: returning to the app reloads everything.
    const isMissing = AppState.currentState !== 'active' || retryNow()
    backoffMs = isMissing ? Math.min(MAX_BACKOFF_MS, backoffMs * 2) : MIN_BACKOFF_MS
    if (isMissing) scheduleRetry()
  }, backoffMs)
}

onOnline(retryNow)
