import type { MediaItem, MediaKind, PlayerSnapshot } from '../../api/live'
import { clockText } from '../../format/times'
import { INTERVALS_SEC, RATES } from '../player/expectedPos'
import type { LiveGlyphName } from '../ui/LiveGlyph'

const GLYPHS: Record<MediaKind, LiveGlyphName> = { pdf: 'doc', video: 'video', audio: 'music' }
export const mediaGlyph = (kind: MediaKind) => GLYPHS[kind]

const after = (values: number[], value: number) =>
  values[(values.indexOf(value) + 1) % values.length] ?? 0

/** After an unknown rate comes the slowest one. */
export const nextRate = (rate = 1) => after(RATES, rate)

/** The seconds for which a page is shown; 0 if pages are turned by hand. */
export const intervalOf = ({ state, intervalSec = 0 }: PlayerSnapshot) =>
  state === 'playing' ? intervalSec : 0

export const nextInterval = (snapshot: PlayerSnapshot) => after(INTERVALS_SEC, intervalOf(snapshot))

export const pageCount = (media: MediaItem) => Math.max(1, media.pages ?? 1)

export const pageUrl = ({ pageBase = '' }: MediaItem, page: number, isThumbnail = false) =>
  `${pageBase}/${isThumbnail ? 't' : 'p'}/${String(page).padStart(4, '0')}.jpg`

/** 65,000 → "1:05" */
export const mediaClock = (ms: number) =>
  clockText(Math.max(0, Math.floor(ms / 1000))).replace(/^0/, '')

/** Returns the media position for a touch on the seek bar. */
export const seekPos = (fromStart: number, width: number, durMs: number) =>
  Math.floor(Math.min(1, Math.max(0, fromStart / (width || 1))) * durMs)

/** Returns whether the stage shows a snapshot. Documents stay visible when they are stopped. */
export const isOnStage = (snapshot: PlayerSnapshot | null): snapshot is PlayerSnapshot =>
  !!snapshot?.media && (snapshot.state !== 'stopped' || snapshot.media.kind === 'pdf')
