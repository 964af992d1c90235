/*
 * Checks the geometry of the editor with worked numbers, including drags far beyond the canvas and
 * a crop at the picture's edge.
 */
import { expect, test } from 'vitest'
import { cropPixels, fitCanvas, moveBox, resizeBox } from './geometry'

// The wide picture is limited by the width: 390 / 2 = 195. The tall one is limited by the height:
// 600 / 3 = 200. An unreadable picture counts as 1 by 1.
test.each([
  ['wide', { width: 4000, height: 2000 }, { width: 390, height: 195 }],
  ['tall', { width: 1000, height: 3000 }, { width: 200, height: 600 }],
  ['unreadable', { width: 1, height: 1 }, { width: 390, height: 390 }],
])('a %s picture is scaled to fit the stage', (_, picture, canvas) => {
  expect(fitCanvas(picture, { width: 390, height: 600 })).toEqual(canvas)
})

const canvas = { width: 300, height: 200 }
const box = { x: 100, y: 50, w: 100, h: 100 }

test('the crop box stays on the canvas and has a minimum size', () => {
  expect(moveBox(box, 500, 500, canvas)).toEqual({ ...box, x: 200, y: 100 })
  expect(moveBox(box, -500, -500, canvas)).toEqual({ ...box, x: 0, y: 0 })
  expect(resizeBox(box, 500, 500, canvas)).toEqual({ ...box, w: 200, h: 150 })
  expect(resizeBox(box, -500, -500, canvas)).toEqual({ ...box, w: 40, h: 40 })
})

test('a crop stays within the pixels of the picture', () => {
  // The rounded canvas can be slightly higher than the picture.
  const picture = { width: 1000, height: 665 }
  // The scale is 1000 / 300, so y and height both become 333. Only 665 - 333 = 332 rows remain,
  // which limits the height.
  const corner = { x: 200, y: 100, w: 100, h: 100 }
  expect(cropPixels(corner, picture, canvas)).toEqual({
    originX: 667,
    originY: 333,
    width: 333,
    height: 332,
  })
})
