import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createRequestThrottle, type RequestThrottle } from './requestThrottle'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Rejects a request, which the site repeats after this time. */
function refuse(patience: RequestThrottle, ...waits: number[]) {
  for (const wait of waits) {
    patience.heard('a.test', false)
    vi.advanceTimersByTime(wait)
    patience.isOver('a.test')
  }
}

test('a site that repeats its request after each rejection is ignored for a minute or until a reload', () => {
  const told = vi.fn()
  const patience = createRequestThrottle(told)
  refuse(patience, 100, 100)
  expect(patience.isOver('a.test')).toBe(false)
  expect(told).not.toHaveBeenCalled()
  refuse(patience, 100)
  expect(['a.test', 'a.test', 'b.test'].map(patience.isOver)).toEqual([true, true, false])
  expect(told).toHaveBeenCalledOnce()

  patience.restore()
  expect(patience.isOver('a.test')).toBe(false)
  refuse(patience, 100, 100, 100)
  vi.advanceTimersByTime(60_000)
  expect(patience.isOver('a.test')).toBe(false)
})

test('a user can cancel and retry without a limit', () => {
  const patience = createRequestThrottle(() => {})
  refuse(patience, 2500, 2500, 1500, 2500, 1500, 1500)
  expect(patience.isOver('a.test')).toBe(false)
})

test('a double tap answers a sheet once', () => {
  const patience = createRequestThrottle(() => {})
  const answer = vi.fn()
  for (const agreed of [false, false]) patience.once('a.test', answer)(agreed)
  expect(answer).toHaveBeenCalledOnce()
  expect(patience.isOver('a.test')).toBe(false)
})
