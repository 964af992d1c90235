import { fake } from './fakes'
import type { ScreenGuard } from './screenGuard.types'

// No page can keep the browser from taking pictures; a test can see when a phone would.
const guard = fake('screenGuard', { holders: 0 })

export const screenGuard: ScreenGuard = {
  async enable() {
    guard.holders += 1
  },
  disable() {
    guard.holders -= 1
  },
}
