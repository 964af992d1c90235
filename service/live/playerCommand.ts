/*
 * Defines the commands for a player slot and works out what each one changes, without saving
 * anything. The caller passes the current snapshot and one time for the whole command, and merges
 * the returned fields into the snapshot. Positions are milliseconds for audio and video, but page
 * numbers from 1 for documents.
 */
import { z } from 'zod'
import type { MediaItem, PlayerSnapshot } from '../../src/api/live'
import { expectedPos, INTERVALS_SEC, RATES } from '../../src/live/player/expectedPos'
import { flag, id } from '../fields'
import { refuseKey } from './refuse'

/** A command for a slot. */
export const command = z.discriminatedUnion('action', [
  z.object({ action: z.literal('load'), mediaId: id }),
  z.object({ action: z.enum(['play', 'pause', 'stop', 'clear']) }),
  z.object({ action: z.literal('seek'), pos: z.number() }),
  z.object({ action: z.literal('rate'), rate: z.number() }),
  z.object({ action: z.literal('loop'), loop: flag }),
  z.object({ action: z.literal('page'), page: z.number() }),
  z.object({ action: z.literal('interval'), intervalSec: z.number() }),
])
export type Command = z.output<typeof command>

type Change = Partial<Omit<PlayerSnapshot, 'slot' | 'version' | 'media'>>

const refusePlayer = (reason: string) => refuseKey(`live.player.err.${reason}`, 409)

/**
 * The state of an empty slot. `loaded` also starts from it, so the rate, loop and interval of the
 * previous item don't carry over.
 */
export const nothing = {
  state: 'stopped',
  anchorPos: 0,
  rate: 1,
  loop: false,
  intervalSec: 0,
  media: null,
} as const

/** Audio and video start at once, documents at their first page. */
export const loaded = (media: MediaItem, anchorAt: number) => {
  const start = media.kind === 'pdf' ? { state: 'paused', anchorPos: 1 } : { state: 'playing' }
  return { ...nothing, ...start, anchorAt, media } as Partial<PlayerSnapshot>
}

/** Returns what a command changes. Throws if it does not fit the item. */
export function playerCommand(snapshot: PlayerSnapshot, command: Command, now: number): Change {
  const { media, rate = 1, loop } = snapshot
  if (!media) throw refusePlayer('noMedia')
  const isDocument = media.kind === 'pdf'
  // The position reached by now. Commands that change state or rate save it as the new anchor, so
  // that time already played is not counted again under the new settings.
  const here = expectedPos(snapshot, now)
  const from = (anchorPos: number): Change => ({ anchorPos, anchorAt: now })

  switch (command.action) {
    case 'play': {
      // Play starts again at 0 after the end: with a duration of 60000, position 60000 restarts
      // and 59999 continues. Looping items and those of unknown duration are never over.
      const isOver = !isDocument && !loop && media.durationMs && here >= media.durationMs
      return { ...from(isOver ? 0 : here), state: 'playing' }
    }
    case 'pause':
      return { ...from(here), state: 'paused' }
    case 'stop':
      // A document stays at its page, other media return to the start.
      return { ...from(isDocument ? here : 0), state: 'stopped' }
    case 'seek': {
      if (isDocument || media.isLive) throw refusePlayer('cannotSeek')
      const end = media.durationMs ?? Number.POSITIVE_INFINITY
      // With a duration of 60000, a pos of 75000 becomes 60000 and -5 becomes 0. The state is not
      // part of the change, so playing media play on from there.
      return from(Math.floor(Math.min(end, Math.max(0, command.pos))))
    }
    case 'rate': {
      const newRate = RATES.find((value) => value === command.rate)
      if (isDocument || media.isLive || !newRate) throw refusePlayer('cannotRate')
      return { ...from(here), rate: newRate }
    }
    case 'loop':
      return { ...from(here), loop: command.loop, rate }
    case 'page': {
      if (!isDocument) throw refusePlayer('notPdf')
      const last = Math.max(1, media.pages ?? 1)
      // In a document of 12 pages, 15 becomes 12, 0 becomes 1 and 3.7 becomes 3.
      return from(Math.min(last, Math.max(1, Math.floor(command.page))))
    }
    case 'interval': {
      const interval = INTERVALS_SEC.find((value) => value === command.intervalSec)
      if (!isDocument || interval === undefined) throw refusePlayer('notPdf')
      return { ...from(here), intervalSec: interval }
    }
    // Load and clear end up here, so the caller has to handle them first.
    default:
      throw refusePlayer('generic')
  }
}
