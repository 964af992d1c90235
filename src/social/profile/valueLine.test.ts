/*
 * Checks the chart's path, the side of its lowest label and the choice of a point by touch. Paths
 * are compared as exact strings, so changed margins or rounding break these cases.
 */
import { expect, test } from 'vitest'
import { pointAt, valueLine } from './valueLine'

// In the first case 10 is the lowest value, at 24 + 98 = 122, and 30 the highest, at 24. 20 lies
// halfway, at 24 + 49 = 73.
test.each([
  { values: [10, 30, 20], width: 100, line: 'M0.0,122.0 L50.0,24.0 L100.0,73.0' },
  { values: [5, 5], width: 90, line: 'M0.0,122.0 L90.0,122.0' }, // constant value
  { values: [7], width: 90, line: undefined },
  { values: [7, 8], width: 0, line: undefined }, // before the layout is known
])('the line of $values on $width points is $line', ({ values, width, line }) => {
  expect(valueLine(values, width)?.line).toBe(line)
})

// In the last case the points are 50 apart and each label zone is 60 wide. The start covers 20 and
// 40, the end 10 and 30; the end is lower, so the label goes to the start.
test.each([
  [[10, 30, 20, 40], 'end'],
  [[40, 20, 30, 10], 'start'],
  // A rise with a low near the end.
  [[20, 40, 40, 40, 40, 10, 30], 'start'],
] as const)('the lowest value of %j has its label at the %s', (values, side) => {
  expect(valueLine(values, 300)?.lowestLabel).toBe(side)
})

// With 3 points, 24 gives 0.48 and rounds to 0, while 26 gives 0.52 and rounds to 1. 130 gives 3
// after rounding and is limited to 2.
test.each([
  [-20, 0],
  [24, 0],
  [26, 1],
  [130, 2],
])('a touch at %i of 100 selects point %i of 3', (x, index) => {
  expect(pointAt(x, 100, 3)).toBe(index)
})
