/*
 * Checks with a fake clock that createRequestThrottle ignores a tab only after quick repetitions,
 * that time or a reset ends this, and that a sheet counts one answer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createRequestThrottle, type RequestThrottle } from './requestThrottle'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Rejects a request, which the site repeats after this time. */
function refuse(throttle: RequestThrottle, ...waits: number[]) {
  for (const wait of waits) {
    throttle.recordAnswer('a.test', false)
    vi.advanceTimersByTime(wait)
    // Asking marks the rejection as repeated if less than 2 seconds have passed, which the next
    // rejection then counts.
    throttle.isIgnored('a.test')
  }
}

test('a site that repeats its request after each rejection is ignored for a minute or until a reload', () => {
  const onIgnored = vi.fn()
  const throttle = createRequestThrottle(onIgnored)
  // The second rejection carries one repetition. Only the third carries two, which is the limit.
  refuse(throttle, 100, 100)
  expect(throttle.isIgnored('a.test')).toBe(false)
  expect(onIgnored).not.toHaveBeenCalled()
  refuse(throttle, 100)
  expect(['a.test', 'a.test', 'b.test'].map(throttle.isIgnored)).toEqual([true, true, false])
  expect(onIgnored).toHaveBeenCalledOnce()

  throttle.reset()
  expect(throttle.isIgnored('a.test')).toBe(false)
  refuse(throttle, 100, 100, 100)
  vi.advanceTimersByTime(60_000)
  expect(throttle.isIgnored('a.test')).toBe(false)
})

test('a user can cancel and retry without a limit', () => {
  const throttle = createRequestThrottle(() => {})
  // A pause of 2,500 ms resets the count, so it never exceeds one here.
  refuse(throttle, 2500, 2500, 1500, 2500, 1500, 1500)
  expect(throttle.isIgnored('a.test')).toBe(false)
})

test('a double tap answers a sheet once', () => {
  const throttle = createRequestThrottle(() => {})
  const answer = vi.fn()
  for (const agreed of [false, false]) throttle.once('a.test', answer)(agreed)
  expect(answer).toHaveBeenCalledOnce()
  expect(throttle.isIgnored('a.test')).toBe(false)
})
