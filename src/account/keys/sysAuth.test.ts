/*
 * Follows two overlapping prompts through runSysAuth on a fake clock, which also sets Date.now. It
 * checks the count of open prompts first, then the grace period.
 */
import { expect, test, vi } from 'vitest'
import { isSysAuthActive, runSysAuth } from './sysAuth'

test('a system prompt counts as active until shortly after it has closed', async () => {
  vi.useFakeTimers()
  expect(isSysAuthActive('inactive')).toBe(false)
  let cancel = () => {}
  const refused = runSysAuth(
    () =>
      new Promise((_, reject) => {
        cancel = () => reject(new Error('user_cancel'))
      }),
  )
  // Ends while the first prompt is still open, so the count falls to 1, not 0.
  await runSysAuth(async () => {})
  vi.advanceTimersByTime(60_000)
  expect(isSysAuthActive('inactive')).toBe(true)
  expect(isSysAuthActive('background')).toBe(true)
  cancel()
  await expect(refused).rejects.toThrow('user_cancel')
  expect(isSysAuthActive('background')).toBe(false) // the user has left the app
  // The last millisecond within the 1,500 of the grace period.
  vi.advanceTimersByTime(1_499)
  expect(isSysAuthActive('inactive')).toBe(true)
  vi.advanceTimersByTime(1)
  expect(isSysAuthActive('inactive')).toBe(false)
  vi.useRealTimers()
})
