/*
 * Checks the suggested times and the conversion between picker positions and Unix seconds, in a
 * fixed time zone that has clock changes.
 */
import { expect, test, vi } from 'vitest'
import { pickerTime, suggestedTimes, timeOf } from './times'

vi.stubEnv('TZ', 'Europe/Berlin')
/**
 * Cuts the weekday and the seconds off the local date string, leaving for example 'Jul 03 2027
 * 20:00'.
 */
const clock = (time: number) => new Date(time * 1000).toString().slice(4, 21)

test.each([
  ['2027-07-03T19:59:30', 'Jul 03 2027 20:00'],
  ['2027-07-03T20:00:00', 'Jul 04 2027 20:00'],
  ['2027-12-31T21:00:00', 'Jan 01 2028 20:00'],
])('at %s, "tonight" is %s', (now, tonight) => {
  expect(clock(suggestedTimes(new Date(now))[2]?.time ?? 0)).toBe(tonight)
})

test('the picker starts at the chosen time, or one hour from now', () => {
  const now = new Date('2027-07-03T23:58:00')
  // One hour after 23:58 is 0:58 on the next day, and 58 rounds down to 55.
  expect(pickerTime(null, now)).toEqual({ day: 1, hour: 0, minute: 55 })
  const chosen = new Date('2027-07-05T09:07:00').getTime() / 1000
  expect(pickerTime(chosen, now)).toEqual({ day: 2, hour: 9, minute: 5 })
})

test('times are correct on days with a clock change', () => {
  const now = new Date('2027-03-27T12:00:00')
  const picked = timeOf({ day: 1, hour: 20, minute: 30 }, now)
  expect(clock(picked)).toBe('Mar 28 2027 20:30')
  expect(pickerTime(picked, now)).toEqual({ day: 1, hour: 20, minute: 30 })
})
