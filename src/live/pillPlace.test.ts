/*
 * Checks that a pill keeps an allowed offset and otherwise stops at the limit.
 */
import { expect, test } from 'vitest'
import { clampOffset } from './pillPlace'

// The pill starts at 85, 696.
const phone = { width: 390, height: 844 }

// The limits are (390 - 220) / 2 - 10 = 75 sideways, 96 - 30 = 66 down and 50 - 696 = -646 up.
test.each([
  [
    { x: 30, y: -200 },
    { x: 30, y: -200 },
  ],
  [
    { x: 500, y: 500 },
    { x: 75, y: 66 },
  ],
  [
    { x: -500, y: -900 },
    { x: -75, y: -646 },
  ],
])('a pill dropped at %o moves to %o', (dropped, expected) => {
  expect(clampOffset(dropped, phone)).toEqual(expected)
})
