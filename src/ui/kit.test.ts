/*
 * Checks three separate UI helpers: the background colour derived from a seed, the reuse of a
 * style set for the same factory, and how toasts replace each other over time.
 */
import { expect, test, vi } from 'vitest'
import { avatarLook } from './avatarLook'
import { useThemedStyles } from './theme'
import { toast, useToastStore } from './toast'

// The picture of an account must not change between versions.
test.each([
  ['', '#EAF0FF'],
  ['w', '#EAF0FF'],
  ['1', '#EEF6FF'],
  ['abc', '#E0F4FF'],
])('the avatar of %j has the background %s', (seed, background) => {
  expect(avatarLook(seed).background).toBe(background)
})

test('a style set is built once for all screens', () => {
  const factory = vi.fn(() => ({}))
  expect(useThemedStyles(factory)).toBe(useThemedStyles(factory))
  expect(factory).toHaveBeenCalledOnce()
})

test('a new toast restarts the timer', () => {
  vi.useFakeTimers()
  toast('first')
  vi.advanceTimersByTime(1000)
  toast('second', 5000)
  // An empty text is ignored: "second" keeps its full 5000 ms, and `seq` ends at 2 instead of 3.
  toast('')
  vi.advanceTimersByTime(4999)
  expect(useToastStore.getState().msg).toBe('second')
  vi.advanceTimersByTime(1)
  expect(useToastStore.getState()).toEqual({ msg: '', seq: 2 })
  vi.useRealTimers()
})
