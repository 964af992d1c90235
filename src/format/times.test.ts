/*
 * Checks dates, ages and durations against a fixed current time, which is passed in rather than
 * read from the clock. The language comes from the shared `useI18n` store, so tests set it there
 * before formatting. Dates are built and shown in the device's time zone, which keeps the expected
 * texts the same in every zone.
 */
import { afterEach, expect, test } from 'vitest'
import { type LangCode, useI18n } from '../i18n/i18n'
import { DAY, MINUTE } from '../platform/durations'
import {
  clockText,
  durationText,
  feedAge,
  formatDateTime,
  formatDay,
  formatShortDateTime,
  formatShortDay,
  timeAgo,
  timeLeft,
} from './times'

/**
 * Months count from 0, so this is noon on 30 June. A clock change of an hour can't move a date
 * counted back from noon to another day.
 */
const now = new Date(2026, 5, 30, 12)
// The store outlives a single test; without this reset, Chinese or Spanish would leak into the
// next one.
afterEach(() => {
  useI18n.setState({ lang: 'en' })
})

const march = new Date(2026, 2, 7, 9, 5)

test.each<[LangCode, string, string, string]>([
  ['en', 'Mar 7', '3/7 09:05', 'Mar 7, 2026 09:05'],
  ['zh', '3月7日', '3/7 09:05', '2026年3月7日 09:05'],
  ['de', '7. März', '7.3. 09:05', '7. März 2026 09:05'],
  ['fr', '7 mars', '07/03 09:05', '7 mars 2026 09:05'],
  ['es', '7 mar', '7/3 09:05', '7 mar 2026 09:05'],
])('in %s the seventh of March is %s, %s and %s', (lang, day, short, full) => {
  useI18n.setState({ lang })
  expect([formatDay(march, now), formatShortDateTime(march, now), formatDateTime(march)]).toEqual([
    day,
    short,
    full,
  ])
})

test('dates of other years include the year', () => {
  const date = new Date(2025, 11, 31, 9, 5)
  expect(formatDay(date, now)).toBe('Dec 31, 2025')
  expect(formatShortDay(date, now)).toBe('12/31/2025')
  expect(formatShortDateTime(date, now)).toBe('12/31/2025 09:05')
})

// Ages are rounded down, and times in the future count as now. At exactly 30 days the age gives
// way to a date, in ISO form for `timeAgo` and in the user's language for `feedAge`.
test.each([
  [MINUTE - 1, 'just now', '刚刚', 'now'],
  [-60 * MINUTE, 'just now', '刚刚', 'now'],
  [MINUTE, '1m', '1 分钟前', '1m'],
  [60 * MINUTE, '1h', '1 小时前', '1h'],
  [30 * DAY - 1, '29d', '29 天前', '29d'],
  [30 * DAY, '2026-05-31', '2026-05-31', 'May 31'],
])('%i ms ago is %s', (ms, english, chinese, short) => {
  const time = new Date(+now - ms).toISOString()
  expect([timeAgo(time, +now), feedAge(time, +now)]).toEqual([english, short])
  useI18n.setState({ lang: 'zh' })
  expect(timeAgo(time, +now)).toBe(chinese)
})

test('an invalid time has no age', () => {
  expect([timeAgo('soon', 0), timeAgo(undefined, 0), feedAge('', 0)]).toEqual(['', '', ''])
})

// `durationText` removes one leading zero from the clock text, so "1:00:05" stays as it is.
// `timeLeft` takes milliseconds and drops the seconds.
test.each([
  [65, '01:05', '1:05', '1m'],
  [3605, '1:00:05', '1:00:05', '1h0m'],
])('%i seconds are shown as %s, %s and %s', (seconds, clock, duration, left) => {
  expect([clockText(seconds), durationText(seconds), timeLeft(seconds * 1000)]).toEqual([
    clock,
    duration,
    left,
  ])
})
