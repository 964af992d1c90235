/*
 * Checks which measurement sets the clock offset, and that impossible round trips are dropped.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { clockNow, clockReady, clockReset, clockSample, clockSeed } from './clock'

// The samples live in the module, so they would leak into the next test. The frozen time makes the
// offsets exact.
beforeEach(() => {
  vi.useFakeTimers({ now: 50_000 })
  clockReset()
})

const offset = () => clockNow() - Date.now()
/** Adds a measurement. The clock of the service is `ahead` ms ahead. */
const measure = (ahead: number, rtt: number) => clockSample(1000, 1000 + rtt / 2 + ahead, rtt)

test('the fastest of the last eight measurements counts, and the older of two equal ones', () => {
  clockSeed(50_900)
  expect([offset(), clockReady()]).toEqual([900, false])
  measure(1, 80)
  measure(2, 40)
  measure(3, 40)
  clockSeed(99_000)
  expect([offset(), clockReady()]).toEqual([2, true])

  // These six make nine samples, so the one with offset 1 drops out. The tenth then pushes out
  // offset 2, and 3 is the fastest left.
  for (let ahead = 4; ahead <= 9; ahead++) measure(ahead, 100)
  expect(offset()).toBe(2)
  measure(10, 100)
  expect(offset()).toBe(3)
})

test.each([-1, 10_001, Number.NaN])('a round trip of %d ms is ignored', (rtt) => {
  measure(5, rtt)
  expect([offset(), clockReady()]).toEqual([0, false])
})
