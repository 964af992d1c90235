import type { PlayerSnapshot } from '../../api/live'

/** The playback rates and the intervals of automatic page turns that a room supports. */
export const RATES = [0.75, 1, 1.25, 1.5, 2]
export const INTERVALS_SEC = [0, 5, 10, 20, 30]

/** Returns the current position of a slot: milliseconds of audio or video, or the page of a document. */
export function expectedPos(snapshot: PlayerSnapshot, serverNowMs: number): number {
  const { media, state, anchorPos, anchorAt, rate = 1, loop } = snapshot
  if (!media) return anchorPos
  if (media.kind === 'pdf') return expectedPage(snapshot, serverNowMs)
  if (media.isLive) return 0
  if (state !== 'playing') return anchorPos

  const pos = anchorPos + Math.max(0, serverNowMs - anchorAt) * rate
  const duration = media.durationMs ?? 0
  if (duration <= 0 || pos < duration) return Math.floor(pos)
  return Math.floor(loop ? pos % duration : duration)
}

function expectedPage(snapshot: PlayerSnapshot, serverNowMs: number): number {
  const { media, state, anchorPos, anchorAt, intervalSec = 0, loop } = snapshot
  const pages = Math.max(1, media?.pages ?? 1)
  const turned =
    state === 'playing' && intervalSec > 0
      ? Math.max(0, Math.floor((serverNowMs - anchorAt) / (intervalSec * 1000)))
      : 0
  const page = anchorPos + turned
  if (page > pages && turned > 0 && loop) return ((page - 1) % pages) + 1
  return Math.min(pages, Math.max(1, page))
}
