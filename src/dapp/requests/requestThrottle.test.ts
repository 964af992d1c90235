import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createRequestThrottle, type RequestThrottle } from './requestThrottle'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** The user refuses, and the site asks again after so long. */
function refuse(patience: RequestThrottle, ...waits: number[]) {
  for (const wait of waits) {
    patience.heard('a.test', false)
    vi.advanceTimersByTime(wait)
    patience.isOver('a.test')
  }
}

test('a site that asks again at every refusal is ignored until it is loaded again, or for a minute', () => {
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

test('whoever cancels and taps again is asked as often as that', () => {
  const patience = createRequestThrottle(() => {})
  refuse(patience, 2500, 2500, 1500, 2500, 1500, 1500)
  expect(patience.isOver('a.test')).toBe(false)
})

test('a sheet that is tapped twice is answered once', () => {
  const patience = createRequestThrottle(() => {})
  const answer = vi.fn()
  for (const agreed of [false, false]) patience.once('a.test', answer)(agreed)
  expect(answer).toHaveBeenCalledOnce()
  expect(patience.isOver('a.test')).toBe(false)
})
