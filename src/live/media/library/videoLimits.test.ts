/*
 * Checks the two decisions about a video: whether it can be sent without compression, and why it
 * would be refused.
 */
import { expect, test } from 'vitest'
import { fitsUncompressed, videoRefusal } from './videoLimits'

const size = 100_000_000

// With 100,000,000 bytes, 400 s give 2000 kbps, above the bound of 1800, and 500 s give 1600. A
// limit of 90 MB is 94,371,840 bytes.
test.each([
  ['a heavy one', { name: 'a.mp4', size, seconds: 400 }, {}, false],
  ['a light one', { name: 'a.MOV', size, seconds: 500 }, {}, true],
  ['one whose length is not known', { name: 'a.mp4', size, seconds: 0 }, {}, false],
  ['another form', { name: 'a.webm', size, seconds: 500 }, {}, false],
  ['one above the service’s limit', { name: 'a.mp4', size, seconds: 500 }, { videoMB: 90 }, false],
])('%s is compressed only if necessary', (_, video, limits, light) => {
  expect(fitsUncompressed(video, limits)).toBe(light)
})

// A limit of 0 counts as not set, so 300 MB or 2000 kbps apply. A limit of 300 kbps is raised to
// 500: 65,000 bytes in 1 s are 520 kbps and refused, 60,000 are 480 and pass.
test.each([
  [{ size: 0, seconds: 9 }, undefined, 'live.media.err.badFile'],
  [{ size: 301 * 1024 * 1024, seconds: 9000 }, { videoMB: 0 }, 'live.media.err.videoTooLong'],
  [{ size, seconds: 533 }, { videoMaxKbps: 1000 }, 'live.media.err.videoStillTooBig'],
  [{ size, seconds: 533 }, { videoMaxKbps: 0 }, null],
  [{ size: 65_000, seconds: 1 }, { videoMaxKbps: 300 }, 'live.media.err.videoStillTooBig'],
  [{ size: 60_000, seconds: 1 }, { videoMaxKbps: 300 }, null],
  [{ size, seconds: 0 }, undefined, null],
])('%j within %j is refused with %j', (video, limits, refusal) => {
  expect(videoRefusal(video, limits)).toBe(refusal)
})
