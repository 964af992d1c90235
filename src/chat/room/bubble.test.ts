/*
 * Checks how the parts of a message bubble turn raw values into sizes and texts, mainly at the
 * limits and with missing or invalid input.
 */
import { expect, test } from 'vitest'
import { durationText } from '../../format/times'
import { bodyFields } from '../store/bodyFields'
import { fileSizeText, mediaSize } from './mediaLook'
import { previewText } from './previewText'

// 3000 x 1000 scaled to a width of 210 would be only 70 high, so the height is raised to 96. A
// picture with a missing side becomes a square of 200.
test.each([
  [{ w: 1000, h: 500 }, 210, 105],
  [{ w: 3000, h: 1000 }, 210, 96],
  [{ w: 100, h: 1000 }, 96, 264],
  [{ w: 100 }, 200, 200],
])('a picture of %j pixels is shown at %i x %i', (pixels, width, height) => {
  expect(mediaSize(pixels)).toEqual({ width, height })
})

test.each([
  [75, '1:15'],
  [5, '0:05'],
  [0, ''],
  [-3, ''],
])('a duration of %s seconds is shown as %j', (seconds, text) =>
  expect(durationText(seconds)).toBe(text),
)

// 1536 bytes are 1.5 KB and round up to 2. One byte below a megabyte still counts in KB, which
// gives "1024 KB".
test.each([
  [0, ''],
  [1023, '1023 B'],
  [1536, '2 KB'],
  [1024 ** 2 - 1, '1024 KB'],
  [1024 ** 2, '1.0 MB'],
])('a size of %s bytes is shown as %j', (bytes, text) => expect(fileSizeText(bytes)).toBe(text))

// A label is translated only when it is the whole preview, not when more text follows.
test.each([
  [undefined, ''],
  ['[视频]', 'Video'],
  ['[视频] later', '[视频] later'],
  ['[]', '[]'],
])('the preview %j is shown as %j', (preview, shown) =>
  expect(previewText(preview, () => 'Video')).toBe(shown),
)

// Converting this title to a string would throw, because its toString is not a function. Such a
// field is dropped, as is a count that is no number, while "7" and 5 are converted to the expected
// types.
test('an invalid body does not break its card', () => {
  const body = JSON.stringify({
    convId: '7',
    title: { toString: 1 },
    intro: 5,
    memberCount: 'many',
  })
  expect(bodyFields<'group'>({ body })).toEqual({ convId: 7, intro: '5' })
  expect(bodyFields<'group'>({ body: 'no JSON' })).toEqual({})
})
