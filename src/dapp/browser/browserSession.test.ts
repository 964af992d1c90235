import { expect, test, vi } from 'vitest'
import { browserSession } from './browserSession'

test.each([
  [29, false],
  [31, true],
])('after %i minutes away the tabs are forgotten: %s', (minutes, isForgotten) => {
  vi.useFakeTimers()
  const tab = { id: browserSession.nextId(), url: 'https://a.test/', label: 'a.test' }
  browserSession.set([tab], tab.id)
  browserSession.onBackground()
  vi.advanceTimersByTime((minutes - 1) * 60_000)
  browserSession.onBackground() // phones say "inactive" and "background" one after the other
  vi.advanceTimersByTime(60_000)
  expect(browserSession.onForeground()).toBe(isForgotten)
  expect(browserSession.has()).toBe(!isForgotten)
  expect(browserSession.onForeground()).toBe(false)
  vi.useRealTimers()
})
