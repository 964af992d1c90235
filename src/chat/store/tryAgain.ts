import { AppState } from 'react-native'

const FIRST_MS = 2000
const LONGEST_MS = 16_000

/** Everybody who may miss something: asks for it again, and answers whether it is missing. */
const needs = new Set<() => boolean>()
let wait = FIRST_MS
let isPlanned = false

export function addNeed(again: () => boolean) {
  needs.add(again)
  return () => void needs.delete(again)
}

/** The service can be reached: whatever has failed before is tried again. */
export const tryAgain = () => [...needs].map((again) => again()).includes(true)

/** Something has failed. It is tried again soon, then after twice the time, until nothing is missing. */
export function tryAgainSoon() {
  if (isPlanned) return
  isPlanned = true
  setTimeout(() => {
    isPlanned = false
    // Nobody waits for a hidden app; coming back to it is a try of its own.
    const isMissing = AppState.currentState !== 'active' || tryAgain()
    wait = isMissing ? Math.min(LONGEST_MS, wait * 2) : FIRST_MS
    if (isMissing) tryAgainSoon()
  }, wait)
}
