/*
 * Counts holders, so that capture is blocked for the first and allowed again after the last.
 */
import { allowScreenCaptureAsync, preventScreenCaptureAsync } from 'expo-screen-capture'
import type { ScreenGuard, UseBareSecret } from './screenGuard.types'

let holders = 0
let inForce = Promise.resolve()

export const screenGuard: ScreenGuard = {
  enable() {
    holders += 1
    if (holders === 1) inForce = preventScreenCaptureAsync().catch(() => {})
    // Later holders get the promise of the first and wait for the same block.
    return inForce
  },
  disable() {
    holders -= 1
    if (holders === 0) allowScreenCaptureAsync().catch(() => {})
  },
}

/** The system leaves guarded windows black by itself. */
export const useBareSecret: UseBareSecret = () => false
