/*
 * Checks when a return from the background asks for the owner again, and that a stored app lock
 * takes effect at startup.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { expect, test, vi } from 'vitest'
import { isLongAway } from './isLongAway'

test.each([
  ['was used again soon', 59_000, 59_000, false],
  ['was asleep, which stops the uptime', 61_000, 5_000, true],
  ['has a clock that was turned back', 1_000, 61_000, true],
  ['has a clock that was turned back after a sleep', 1_000, 30_000, true],
  ['corrected its clock', 8_000, 10_000, false],
])(
  'the time in the background is measured correctly if the phone %s',
  (_case, clock, count, locks) => {
    // Starting from zero makes clock and count the elapsed times. After 1,000 and 30,000 ms
    // neither reaches 60,000, but 1,000 is below 30,000 - 5,000, so it locks.
    expect(isLongAway({ clock: 0, count: 0 }, { clock, count })).toBe(locks)
  },
)

test('the app starts locked if the app lock is on', async () => {
  vi.spyOn(AsyncStorage, 'getItem').mockResolvedValue('1')
  // Imported after the spy, because the store reads the storage while its module loads.
  const { useAppLock } = await import('../../platform/useAppLock')
  await vi.waitUntil(() => useAppLock.getState().hydrated)
  expect(useAppLock.getState().locked).toBe(true)
})
