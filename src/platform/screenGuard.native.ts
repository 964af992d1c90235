import { allowScreenCaptureAsync, preventScreenCaptureAsync } from 'expo-screen-capture'
import type { ScreenGuard } from './screenGuard.types'

let holders = 0
let inForce = Promise.resolve()

export const screenGuard: ScreenGuard = {
  enable() {
    holders += 1
    if (holders === 1) inForce = preventScreenCaptureAsync().catch(() => {})
    return inForce
  },
  disable() {
    holders -= 1
    if (holders === 0) allowScreenCaptureAsync().catch(() => {})
  },
}
