/*
 * Checks the 30-minute background limit of the tab session with a fake clock, one minute to either
 * side.
 */
import { expect, test, vi } from 'vitest'
import { browserSession } from './browserSession'

test.each([
  [29, false],
  [31, true],
])('tabs are discarded after %i minutes in the background: %s', (minutes, isDiscarded) => {
  vi.useFakeTimers()
  const tab = { id: browserSession.nextId(), url: 'https://a.test/', label: 'a.test' }
  browserSession.set([tab], tab.id)
  browserSession.onBackground()
  vi.advanceTimersByTime((minutes - 1) * 60_000)
  browserSession.onBackground() // phones report "inactive" first, then "background"
  // Completes the 29 or 31 minutes. Had the second background call restarted the count, just one
  // minute would have passed and neither case would expire.
  vi.advanceTimersByTime(60_000)
  expect(browserSession.onForeground()).toBe(isDiscarded)
  expect(browserSession.has()).toBe(!isDiscarded)
  expect(browserSession.onForeground()).toBe(false)
  vi.useRealTimers()
})
