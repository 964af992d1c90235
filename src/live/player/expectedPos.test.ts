/*
 * Checks the position of audio and documents at a chosen time after the anchor, including loops,
 * pauses and incomplete data.
 */
import { expect, test } from 'vitest'
import type { MediaItem, PlayerSnapshot } from '../../api/live'
import { expectedPos } from './expectedPos'

const audio: MediaItem = { id: 1, kind: 'audio', status: 'ready', durationMs: 15_000 }
const pdf: MediaItem = { id: 2, kind: 'pdf', status: 'ready', pages: 12 }

/**
 * Plays from position 0 unless a case says otherwise.
 */
const slot = (media: MediaItem | null, fields: Partial<PlayerSnapshot>): PlayerSnapshot => ({
  slot: 'main',
  version: 1,
  state: 'playing',
  anchorPos: 0,
  anchorAt: 100_000,
  media,
  ...fields,
})

// The first audio cases start at 5000 and run 10000 ms at rate 1.5, which gives 20000: cut to
// 15000, or 5000 with a loop. The pages start at 11 and turn three times in 35 seconds, which
// gives 14: cut to 12, or 2 when they repeat. At -50 ms the elapsed time counts as 0.
test.each([
  ['has reached its end', slot(audio, { anchorPos: 5000, rate: 1.5 }), 10_000, 15_000],
  ['repeats', slot(audio, { anchorPos: 5000, rate: 1.5, loop: true }), 10_000, 5000],
  ['plays at another rate', slot(audio, { rate: 1.25 }), 333, 416],
  ['is paused', slot(audio, { anchorPos: 700, state: 'paused' }), 10_000, 700],
  ['starts later than the clock says', slot(audio, { anchorPos: 700 }), -50, 700],
  ['has no length yet', slot({ ...audio, durationMs: null }, {}), 20_000, 20_000],
  ['is a live stream', slot({ ...audio, isLive: true }, { anchorPos: 700 }), 10_000, 0],
  ['has reached the last page', slot(pdf, { anchorPos: 11, intervalSec: 10 }), 35_000, 12],
  ['repeats its pages', slot(pdf, { anchorPos: 11, intervalSec: 10, loop: true }), 35_000, 2],
  [
    'turns its first page later than the clock says',
    slot(pdf, { anchorPos: 3, intervalSec: 10 }),
    -50,
    3,
  ],
  ['does not turn pages automatically', slot(pdf, { anchorPos: 3 }), 35_000, 3],
  ['has a document without a start page', slot(pdf, { state: 'paused' }), 0, 1],
  ['is empty', slot(null, { anchorPos: 9 }), 35_000, 9],
])('the position of a slot that %s', (_, snapshot, elapsedMs, expected) => {
  expect(expectedPos(snapshot, snapshot.anchorAt + elapsedMs)).toBe(expected)
})
