/*
 * Checks the small calculations behind the player controls: the next rate and interval, clock
 * texts, seek positions and page URLs.
 */
import { expect, test } from 'vitest'
import type { PlayerSnapshot } from '../../api/live'
import { mediaClock, nextInterval, nextRate, pageUrl, seekPos } from './playerRules'

// After 2, the last rate, the list starts over; 3 is not in it, which leads to the first entry
// too.
test.each([
  [1, 1.25],
  [2, 0.75],
  [3, 0.75],
])('the next rate after %d is %d', (rate, next) => {
  expect(nextRate(rate)).toBe(next)
})

// A document that is not playing counts as interval 0, whatever its snapshot says, so 5 comes
// next.
test.each([
  ['playing', 30, 0],
  ['playing', 5, 10],
  ['paused', 10, 5], // back to the first interval
] as const)(
  'a tap on the interval of a document that is %s changes it from %d to %d seconds',
  (state, now, next) => {
    const snapshot: PlayerSnapshot = {
      slot: 'main',
      version: 1,
      state,
      anchorPos: 1,
      anchorAt: 0,
      intervalSec: now,
    }
    expect(nextInterval(snapshot)).toBe(next)
  },
)

test.each([
  [65_999, '1:05'],
  [3_725_000, '1:02:05'],
  [600_000, '10:00'],
  [-5, '0:00'],
])('%d ms are shown as %j', (ms, text) => {
  expect(mediaClock(ms)).toBe(text)
})

// Touches beyond the bar are held at its ends.
test.each([
  [-20, 0],
  [33, 3300],
  [140, 10_000],
])('a touch at %d of 100 points seeks to %d of 10,000 ms', (x, pos) => {
  expect(seekPos(x, 100, 10_000)).toBe(pos)
})

test('the file names of pages have four digits', () => {
  const media = { id: 1, kind: 'pdf', status: 'ready', pageBase: 'https://a.example/d' } as const
  expect(pageUrl(media, 7)).toBe('https://a.example/d/p/0007.jpg')
  expect(pageUrl(media, 120, true)).toBe('https://a.example/d/t/0120.jpg')
})
