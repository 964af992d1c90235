import { expect, test } from 'vitest'
import type { MediaItem, PlayerSnapshot } from '../../api/live'
import { expectedPos } from './expectedPos'

const audio: MediaItem = { id: 1, kind: 'audio', status: 'ready', durationMs: 15_000 }
const pdf: MediaItem = { id: 2, kind: 'pdf', status: 'ready', pages: 12 }

const slot = (media: MediaItem | null, fields: Partial<PlayerSnapshot>): PlayerSnapshot => ({
  slot: 'main',
  version: 1,
  state: 'playing',
  anchorPos: 0,
  anchorAt: 100_000,
  media,
  ...fields,
})

test.each([
  ['stops at its end', slot(audio, { anchorPos: 5000, rate: 1.5 }), 10_000, 15_000],
  ['starts again', slot(audio, { anchorPos: 5000, rate: 1.5, loop: true }), 10_000, 5000],
  ['moves at its rate, in whole milliseconds', slot(audio, { rate: 1.25 }), 333, 416],
  ['waits while paused', slot(audio, { anchorPos: 700, state: 'paused' }), 10_000, 700],
  ['does not go back before its anchor', slot(audio, { anchorPos: 700 }), -50, 700],
  ['has no length yet', slot({ ...audio, durationMs: null }, {}), 20_000, 20_000],
  ['is a live stream', slot({ ...audio, isLive: true }, { anchorPos: 700 }), 10_000, 0],
  ['stays on the last page', slot(pdf, { anchorPos: 11, intervalSec: 10 }), 35_000, 12],
  ['begins at page 1 again', slot(pdf, { anchorPos: 11, intervalSec: 10, loop: true }), 35_000, 2],
  ['turns no page early', slot(pdf, { anchorPos: 3, intervalSec: 10 }), -50, 3],
  ['turns no page by itself', slot(pdf, { anchorPos: 3 }), 35_000, 3],
  ['has no page 0', slot(pdf, { state: 'paused' }), 0, 1],
  ['holds nothing', slot(null, { anchorPos: 9 }), 35_000, 9],
])('a slot that %s', (_, snapshot, elapsedMs, expected) => {
  expect(expectedPos(snapshot, snapshot.anchorAt + elapsedMs)).toBe(expected)
})
