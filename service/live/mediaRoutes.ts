/*
 * Serves a user's media library over HTTP: consent, listing, links, uploads and deletion. Links
 * and uploads both need consent and both become rows through media.add. An upload takes three
 * requests in order: announce the size, send the file, then complete it. Documents and uploaded
 * files are processed after the reply, so the app polls the item for its status, while a link to
 * audio or video is ready at once.
 */
import { Readable } from 'node:stream'
import type { FastifyRequest } from 'fastify'
import { z } from 'zod'
import type { Service } from '../context'
import { id, maybe, number, text, truncate, truncated, whole } from '../fields'
import { type App, type RequestOf, takes } from '../requests'
import { looksLikeScam } from '../scamFilter'
import { type Media, type MediaRow, mediaRefusal } from './media'
import { isOfKind, mostBytes } from './mediaConfig'
import { LIVE } from './paths'
import type { Player } from './player'
import { readAddress, readLink } from './readLink'

const kinds = z.enum(['audio', 'video', 'pdf'])
/** Enough bytes to detect the type of a file. */
const FIRST_BYTES = 64 * 1024

const byId = takes({ params: { id } })
type OfItem = RequestOf<{ id: number }>

/** The requests for the media library. */
export function mediaRoutes(service: Service, media: Media, player: Player) {
  const { app, db, origin, accounts, uploads } = service
  const userOf = (request: Pick<FastifyRequest, 'headers'>) => accounts.session(request).userId

  function requireOwnItem(request: OfItem): MediaRow {
    const userId = userOf(request)
    const item = media.find(request.params.id)
    // An item of another user gets the same answer as a missing one, so ids reveal nothing about
    // other libraries.
    if (item?.ownerId !== userId) throw mediaRefusal('notFound', 404)
    return item
  }

  const hasConsented = (userId: number) =>
    Boolean(db.row`select 1 from live_media_consents where userId = ${userId}`)

  function checkConsent(userId: number) {
    if (!hasConsented(userId)) throw mediaRefusal('needConsent', 403)
  }

  function titleFrom(name: string): string {
    const title = truncate(name.replace(/\.\w{1,5}$/, '').trim(), 120)
    if (looksLikeScam(title)) throw mediaRefusal('badTitle')
    // The extension is removed first, so "song.mp3" becomes "song", while ".mp3" leaves nothing
    // and becomes "Media".
    return title || 'Media'
  }

  app.get(`${LIVE}/media/consent`, (request) => ({ agreed: hasConsented(userOf(request)) }))
  app.post(`${LIVE}/media/consent`, (request) => {
    db.run`insert or ignore into live_media_consents values (${userOf(request)})`
  })

  const pages = takes({ query: { kind: maybe(kinds), cursor: maybe(id) } })
  app.get(`${LIVE}/media`, pages, (request) => {
    const { kind = null, cursor } = request.query
    // Pages run from the newest item to the oldest. The cursor is the last id already received,
    // and without one the largest safe integer lets every id through. Announced uploads stay
    // hidden until they are completed.
    const items = db.rows<MediaRow>`
      select * from live_media where ownerId = ${userOf(request)} and status <> 'open'
      and id < ${cursor || Number.MAX_SAFE_INTEGER}
      and (${kind} is null or kind = ${kind}) order by id desc limit 100`
    return { items: items.map(media.describe) }
  })

  app.get(`${LIVE}/media/:id`, byId, (request) => {
    const item = requireOwnItem(request)
    const { status, drawn, pages } = item
    // The page count is null until the first page is drawn, so no progress is sent before that.
    const isDrawing = status === 'processing' && pages
    return {
      media: media.describe(item),
      ...(isDrawing && { progress: { done: drawn, total: pages } }),
    }
  })

  app.post(
    `${LIVE}/media/url`,
    takes({ body: { kind: kinds, url: text(10_000) } }),
    async (request) => {
      const ownerId = userOf(request)
      checkConsent(ownerId)
      const { kind } = request.body
      const url = readAddress(request.body.url, uploads.isUpload)
      // This reads just the beginning, enough to check the type before a row is created.
      const { bytes, size } = await readLink(url, { most: FIRST_BYTES, isOwn: uploads.isUpload })
      if (!isOfKind(kind, bytes)) throw mediaRefusal('notMedia')
      const isDocument = kind === 'pdf'
      const maxBytes = mostBytes(kind)
      // An unknown size counts as 0 and passes here; the download below checks the real length.
      if (isDocument && (size ?? 0) > maxBytes) throw mediaRefusal('tooLarge')
      const item = media.add({
        ownerId,
        kind,
        title: titleFrom(nameIn(url)),
        status: isDocument ? 'processing' : 'ready',
        url: isDocument ? null : url.href,
        // Without a known size it is a live stream.
        isLive: !isDocument && size === null ? 1 : 0,
      })
      if (isDocument) {
        // The reply doesn't wait for this. Errors end up in the row as status "failed", since
        // process catches them itself.
        void media.process(item, async () => {
          // One byte more than allowed is requested, so a file that is too large can be told from
          // one of exactly the maximum size.
          const fullFile = await readLink(url, { most: maxBytes + 1, isOwn: uploads.isUpload })
          if (fullFile.bytes.length > maxBytes) throw mediaRefusal('tooLarge')
          return fullFile.bytes
        })
      }
      return { media: media.describe(item) }
    },
  )

  app.post(
    `${LIVE}/media/upload`,
    takes({ body: { kind: kinds, filename: truncated(), size: whole() } }),
    (request) => {
      const ownerId = userOf(request)
      checkConsent(ownerId)
      const { kind, filename, size } = request.body
      // A size of 0 marks a link in the library, and removing such an item leaves its stored file
      // alone, so an upload must announce a real size.
      if (!size) throw mediaRefusal('badFile')
      if (size > mostBytes(kind)) throw mediaRefusal('tooLarge')
      const title = titleFrom(filename)
      // The row exists before the file, because its id names both the upload address and the file
      // on disk. Adding it may remove the user's oldest unfinished uploads.
      const { id } = media.add({ ownerId, kind, title, size, status: 'open' })
      return { ok: true, mediaId: id, putUrl: `${origin}${LIVE}/media/${id}/file` }
    },
  )

  // Sending and completing a file both need the status "open", so neither works once processing
  // has begun.
  function requireUpload(request: OfItem): MediaRow {
    const item = requireOwnItem(request)
    if (item.status !== 'open') throw mediaRefusal('uploadExpired', 410)
    return item
  }

  // The only route for binary bodies, which are streamed to the disk.
  void app.register(async (scope: App) => {
    scope.removeAllContentTypeParsers()
    // The body is handed on as an unread stream. The parsers are changed inside a registered
    // scope, so the other routes keep theirs.
    scope.addContentTypeParser('*', (_request, body, done) => done(null, body))
    const file = { schema: { ...byId.schema, body: z.instanceof(Readable) } }
    scope.put(`${LIVE}/media/:id/file`, file, async (request) => {
      const { id, size } = requireUpload(request)
      // A missing header becomes NaN, which equals no size, so it is refused as well.
      if (Number(request.headers['content-length']) !== size) throw mediaRefusal('sizeMismatch')
      await media.keepFile(id, request.body)
    })
  })

  app.post(`${LIVE}/media/:id/complete`, byId, (request) => {
    const item = requireUpload(request)
    if (!media.hasArrived(item)) throw mediaRefusal('sizeMismatch')
    // The status changes before processing starts, so a repeated request fails in requireUpload
    // instead of converting the file twice.
    media.set(item.id, { status: 'processing' })
    void media.process(item)
    return { media: media.describe({ ...item, status: 'processing' }) }
  })

  /** The app of the member who plays an item reports its length. */
  const length = takes({ params: { id }, body: { durationMs: number } })
  app.patch(`${LIVE}/media/:id`, length, (request) => {
    const userId = userOf(request)
    const item = media.find(request.params.id)
    const isAllowed = item && (item.ownerId === userId || player.controls(userId, item.id))
    if (!isAllowed) throw mediaRefusal('notFound', 404)
    const durationMs = Math.round(request.body.durationMs)
    // Only the first usable length counts. A report of 0.4 rounds to 0 and is ignored, as are
    // later reports, live streams and documents.
    const isNews = durationMs > 0 && !item.durationMs && !item.isLive && item.kind !== 'pdf'
    if (isNews) {
      media.set(item.id, { durationMs })
      // Setting a row does not call the listeners, so they are told separately.
      media.changed(item.id)
    }
    return { ok: isNews }
  })

  app.delete(`${LIVE}/media/:id`, byId, (request) => {
    // Deleting is allowed during processing too: the conversion looks for the row as it goes and
    // stops when it is gone.
    media.remove(requireOwnItem(request))
  })
}

function nameIn({ pathname, host }: URL): string {
  // A path that ends in a slash has an empty last part, so the host becomes the name.
  const last = pathname.split('/').at(-1) || host
  try {
    return decodeURIComponent(last)
  } catch {
    // Malformed escapes such as "100%" make decoding throw, and the raw text is used instead.
    return last
  }
}
