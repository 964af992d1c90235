import { randomBytes } from 'node:crypto'
import {
  createReadStream,
  createWriteStream,
  existsSync,
  mkdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import type { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { z } from 'zod'
import type { MediaItem, MediaKind } from '../../src/api/live'
import { serialQueue } from '../../src/platform/serialQueue'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { takes } from '../requests'
import { nowSec } from './core'
import { isOfKind, playerConfig } from './mediaConfig'
import { refuseKey } from './refuse'
import { renderInProcess } from './renderInProcess'
import { videoDuration } from './videoDuration'

const LIBRARY = 100
/** The maximum number of unprocessed documents per user. */
const MAX_PROCESSING = 3
/** The maximum number of unfinished uploads per user. */
const MAX_OPEN = 5
/** How long abandoned uploads and failed items are kept. */
const FORGOTTEN_SEC = 3600

export type MediaRow = {
  id: number
  ownerId: number
  kind: MediaKind
  title: string
  url: string | null
  /** "open": the file is not uploaded yet. */
  status: 'open' | 'processing' | 'ready' | 'failed'
  err: string | null
  /** The announced size in bytes; 0 for a link. */
  size: number
  /** The folder with the rendered pages. */
  folder: string | null
  pages: number | null
  /** The number of rendered pages. */
  drawn: number
  aspect: number | null
  durationMs: number | null
  isLive: 0 | 1
  createdAt: number
}

export const mediaRefusal = (reason: string, status = 400) =>
  refuseKey(`live.media.err.${reason}`, status)

export type Media = ReturnType<typeof media>

/** The media library of each user. */
export function media({ app, db, dataDir, origin, accounts, uploads }: Service) {
  db.exec(`
    create table if not exists live_media (
      id integer primary key autoincrement, ownerId integer not null, kind text not null,
      title text not null, url text, status text not null, err text, size integer not null,
      folder text, pages integer, drawn integer not null default 0, aspect real,
      durationMs integer, isLive integer not null default 0, createdAt integer not null);
    create index if not exists live_media_of_owner on live_media (ownerId, id);
    create table if not exists live_media_consents (userId integer primary key);
    update live_media set status = 'failed', err = 'live.media.err.convertFailed'
      where status = 'processing';
  `)
  const uploadFolder = join(dataDir, 'live-uploads')
  const documents = join(dataDir, 'live-pages')
  for (const folder of [uploadFolder, documents])
    mkdirSync(folder, { recursive: true, mode: 0o700 })
  const pagesRoot = `${origin.replace('localhost', '127.0.0.1')}/live-pages`

  const listeners: ((mediaId: number) => void)[] = []
  const stopping = new AbortController()
  app.addHook('onClose', async () => stopping.abort())
  const drawing = serialQueue()

  const arrivingFile = (id: number) => join(uploadFolder, String(id))

  const find = (id: number) => db.row<MediaRow>`select * from live_media where id = ${id}` ?? null

  function describe(item: MediaRow): MediaItem {
    const { id, kind, title, url, status, err, folder, pages, aspect, durationMs, isLive } = item
    return {
      id,
      kind,
      title,
      url: url ?? undefined,
      status: status === 'open' ? 'processing' : status,
      err: err ?? undefined,
      pages: pages ?? undefined,
      pageBase: folder ? `${pagesRoot}/${folder}` : undefined,
      aspect: aspect ?? undefined,
      durationMs,
      isLive: Boolean(isLive),
    }
  }

  const set = (id: number, change: Partial<MediaRow>) => db.update('live_media', change, { id })

  type New = Pick<MediaRow, 'ownerId' | 'kind' | 'title' | 'status'> & Partial<MediaRow>
  function add(item: New): MediaRow {
    removeAbandoned()
    const { held, processing } = db.one<{ held: number; processing: number }>`
      select count(*) filter (where status <> 'failed') as held,
        count(*) filter (where status = 'processing') as processing
      from live_media where ownerId = ${item.ownerId}`
    if (held >= LIBRARY) throw mediaRefusal('libraryFull', 409)
    if (processing >= MAX_PROCESSING) throw mediaRefusal('busy', 429)
    const givenUp = db
      .prepare(
        `select * from live_media where ownerId = ? and status = 'open'
         order by id desc limit -1 offset ${MAX_OPEN - 1}`,
      )
      .all(item.ownerId) as MediaRow[]
    for (const oldItem of givenUp) remove(oldItem)
    return db.insert('live_media', { size: 0, ...item, createdAt: nowSec() })
  }

  function removeAbandoned() {
    const abandoned = db.rows<MediaRow>`
      select * from live_media where status in ('open', 'failed')
      and createdAt < ${nowSec() - FORGOTTEN_SEC}`
    for (const item of abandoned) remove(item)
  }

  function remove({ id, ownerId, url, folder, size }: MediaRow) {
    db.run`delete from live_media where id = ${id}`
    // The file behind a link may also belong to a chat.
    if (size) uploads.delete(url, ownerId)
    rmSync(arrivingFile(id), { force: true })
    if (folder) rmSync(join(documents, folder), { recursive: true, force: true })
    for (const listener of listeners) listener(id)
  }

  /** Ignores items that were deleted during processing. */
  function checkWanted(id: number) {
    if (!find(id)) throw mediaRefusal('notFound', 404)
  }

  async function convert({ id, kind, ownerId, title }: MediaRow) {
    checkWanted(id)
    const bytes = readFileSync(arrivingFile(id))
    if (!isOfKind(kind, bytes)) throw mediaRefusal('badFormat')
    if (kind === 'pdf') return drawPages(id)
    const durationMs = videoDuration(bytes)
    const kbps = durationMs ? (bytes.length * 8) / durationMs : 0
    if (kind === 'video' && kbps > playerConfig.limits.videoMaxKbps) {
      throw mediaRefusal('bitrateTooHigh')
    }
    const url = uploads.save(bytes, { ownerId, name: title })
    set(id, { url, durationMs, status: 'ready' })
  }

  async function drawPages(id: number) {
    const folder = randomBytes(20).toString('hex')
    const place = join(documents, folder)
    try {
      const options = {
        folder: place,
        signal: stopping.signal,
        mostPages: playerConfig.limits.pdfPages,
        onPage(drawn: number, total: number) {
          checkWanted(id)
          set(id, { drawn, pages: total })
        },
      }
      const { pages, aspect } = await drawing(() => renderInProcess(arrivingFile(id), options))
      checkWanted(id)
      set(id, { folder, pages, aspect, drawn: pages, status: 'ready' })
    } catch (error) {
      rmSync(place, { recursive: true, force: true })
      throw error
    }
  }

  const page = takes({
    params: {
      folder: z.string().regex(/^[0-9a-f]{40}$/),
      size: z.enum(['p', 't']),
      page: z.string().regex(/^\d{4}\.jpg$/),
    },
  })
  app.get(
    '/live-pages/:folder/:size/:page',
    { ...page, config: { userContent: true } },
    (request, reply) => {
      const { folder, size, page } = request.params
      const file = join(documents, folder, size, page)
      if (!existsSync(file)) throw mediaRefusal('notFound', 404)
      return reply
        .headers({
          'content-type': 'image/jpeg',
          'x-content-type-options': 'nosniff',
          'access-control-allow-origin': origin,
          'cache-control': 'private, max-age=31536000, immutable',
        })
        .send(createReadStream(file))
    },
  )

  accounts.onDelete((userId) => {
    const items = db.rows`select * from live_media where ownerId = ${userId}`
    for (const item of items as MediaRow[]) remove(item)
    db.run`delete from live_media_consents where userId = ${userId}`
  })

  return {
    find,
    describe,
    set,
    add,
    remove,
    keepFile: (id: number, body: Readable) =>
      pipeline(body, createWriteStream(arrivingFile(id), { mode: 0o600 })),
    /** Returns whether the file of an item is complete. */
    hasArrived: ({ id, size }: MediaRow) =>
      statSync(arrivingFile(id), { throwIfNoEntry: false })?.size === size,
    /**
     * Processes a file, after downloading it with `fetch` if needed. The app polls for the progress.
     */
    async process(item: MediaRow, fetch?: () => Promise<Buffer>) {
      const file = arrivingFile(item.id)
      try {
        if (fetch) writeFileSync(file, await fetch(), { mode: 0o600 })
        await convert(item)
      } catch (error) {
        if (stopping.signal.aborted) return // marked as failed at the next start
        const err = error instanceof ServiceError ? error.errKey : undefined
        if (!err) console.error('Could not convert a media file', error)
        set(item.id, { status: 'failed', err: err ?? 'live.media.err.convertFailed' })
      } finally {
        rmSync(file, { force: true })
      }
    },
    /** Calls the listener when an item has changed or was deleted. */
    onChange: (listener: (mediaId: number) => void) => void listeners.push(listener),
    changed(id: number) {
      for (const listener of listeners) listener(id)
    },
  }
}
