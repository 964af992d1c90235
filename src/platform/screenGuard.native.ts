import { allowScreenCaptureAsync, preventScreenCaptureAsync } from 'expo-screen-capture'
import type { ScreenGuard } from './screenGuard.types'

let holders = 0

export const screenGuard: ScreenGuard = {
  enable() {
    holders += 1
    // A device that cannot block it still shows the screen.
    if (holders === 1) preventScreenCaptureAsync().catch(() => {})
  },
  disable() {
    holders -= 1
    if (holders === 0) allowScreenCaptureAsync().catch(() => {})
  },
}
