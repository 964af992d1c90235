/*
 * Checks with a fake clock when createPatience ignores a tab, how often it reports that, and that
 * a sheet passes on only its first answer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPatience } from './patience'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a site that was refused twice in a row is ignored until it is loaded again, or for a minute', () => {
  const told = vi.fn()
  const patience = createPatience(told)
  // The agreement clears the first refusal, so only the last one counts.
  for (const agreed of [false, true, false]) patience.heard('a.test', agreed)
  expect(patience.isOver('a.test')).toBe(false)
  patience.heard('a.test', false)
  expect(told).not.toHaveBeenCalled()
  // The second question for a.test comes within ten seconds of the notice, so it stays unreported.
  expect(['a.test', 'a.test', 'b.test'].map(patience.isOver)).toEqual([true, true, false])
  expect(told).toHaveBeenCalledOnce()

  patience.restore()
  expect(patience.isOver('a.test')).toBe(false)
  for (const agreed of [false, false]) patience.heard('a.test', agreed)
  vi.advanceTimersByTime(60_000)
  expect(patience.isOver('a.test')).toBe(false)
})

test('a sheet that is tapped twice is answered once', () => {
  const patience = createPatience(() => {})
  const answer = vi.fn()
  for (const agreed of [false, false]) patience.once('a.test', answer)(agreed)
  expect(answer).toHaveBeenCalledOnce()
  expect(patience.isOver('a.test')).toBe(false)
})
