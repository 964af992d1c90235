import { randomBytes } from 'node:crypto'
import { createReadStream, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { z } from 'zod'
import { DAY } from '../../src/platform/durations'
import type { Service, Uploads } from '../context'
import { ServiceError } from '../errors'
import { maybe, text, truncate, truncated } from '../fields'
import { type App, takes } from '../requests'
import { dataUrlBytes } from './dataUrl'
import { fileKind } from './fileKind'
import { framesOf, pixelsOf } from './pictureSize'
import { stripMetadata } from './stripMetadata'

/**
 * A data URL of 25 MB takes about 33.3 MB, which leaves room for the name and the JSON around it.
 */
const MB = 1024 * 1024
/** Videos can have 25 MB. As a data URL, they are a third longer. */
const MAX_BODY_BYTES = 36 * MB
/** More than common cameras produce. */
const MAX_PIXELS = 120_000_000
/**
 * Limits pictures in lists, because phones load dozens of them at once. Counts the pixels of all frames,
 * because animations play repeatedly.
 */
const MAX_IN_LISTS = { bytes: 5 * MB, pixels: 25_000_000 }
/** The limit per user in 30 days, about 80 videos. */
const MAX_MONTHLY_BYTES = 2048 * MB

/** Stores the files of users. Anybody with the URL can read a file, but nobody can guess the URL. */
export function uploads(service: Service): Uploads {
  const { app, db, dataDir, origin, accounts } = service
  const folder = join(dataDir, 'uploads')
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  // The index contains every column that the monthly sum needs, so the sum doesn't have to read
  // the table. A null type marks content that wasn't recognized.
  db.exec(`
    create table if not exists uploads (
      name text primary key, owner_id integer not null, type text, file_name text,
      bytes integer not null, created_at integer not null default 0);
    create index if not exists uploads_of_owner on uploads (owner_id, created_at, bytes);
  `)
  // The different host makes a different origin, so an uploaded file can't act with the rights of
  // the app's pages.
  const baseUrl = `${origin.replace('localhost', '127.0.0.1')}/uploads/`

  const find = (name: string) =>
    db.row<{ type: string | null; fileName: string | null }>`select type, file_name as fileName
      from uploads where name = ${name}`

  /** URLs may contain another port from an earlier start. */
  const nameFromUrl = (address: unknown) =>
    typeof address === 'string'
      ? /^http:\/\/127\.0\.0\.1(?::\d+)?\/uploads\/(\w+)$/.exec(address)?.[1]
      : undefined

  // Deletes the row first, so the file is no longer served even if removing it fails. A file
  // that's already gone is no error.
  function remove(name: string) {
    db.run`delete from uploads where name = ${name}`
    rmSync(join(folder, name), { force: true })
  }

  // Only the rows know who owns a file, so they must still exist when this runs.
  accounts.onDelete((userId) => {
    db.values<string>`select name from uploads where owner_id = ${userId}`.forEach(remove)
  })

  const self: Uploads = {
    save(bytes, { ownerId, name: fileName }) {
      const type = fileKind(bytes)
      if (!bytes.length || pixelsOf(bytes, type) > MAX_PIXELS) {
        throw new ServiceError(400, '文件无法读取,请换一个', 'BAD_FILE')
      }
      // total() returns 0 for a user without uploads, where sum() would return null. The window
      // slides with the clock, and deleted files no longer count. Nothing is awaited between this
      // sum and the insert, so two uploads can't both pass on the same sum.
      const uploaded = db.value<number>`select total(bytes) from uploads
        where owner_id = ${ownerId} and created_at > ${Date.now() - 30 * DAY}`
      if (uploaded + bytes.length > MAX_MONTHLY_BYTES) {
        throw new ServiceError(413, '本月上传已达 2 GB 上限,请过几天再试', 'NO_SPACE')
      }
      // 160 random bits, written as 40 hex digits. The name is all that protects a file, since
      // reading needs no session.
      const name = randomBytes(20).toString('hex')
      // Comes before the insert, so a failed write leaves no row that points to nothing.
      writeFileSync(join(folder, name), stripMetadata(bytes, type), { mode: 0o600 })
      db.run`insert into uploads values (${name}, ${ownerId}, ${type},
        ${(fileName && truncate(fileName)) || null}, ${bytes.length}, ${Date.now()})`
      return baseUrl + name
    },
    // Stricter than nameFromUrl: the address must have the current port, and the file must still
    // exist.
    isUpload(address): address is string {
      // Another port of the reader's device could belong to any program.
      if (typeof address !== 'string' || !address.startsWith(baseUrl)) return false
      const name = nameFromUrl(address)
      return name !== undefined && find(name) !== undefined
    },
    isSmallPicture(address): address is string {
      if (!self.isUpload(address)) return false
      const file = join(folder, nameFromUrl(address) ?? '')
      // Checks the size on disk first, so that large files are never read into memory.
      if (statSync(file).size > MAX_IN_LISTS.bytes) return false
      const bytes = readFileSync(file)
      const type = fileKind(bytes)
      return pixelsOf(bytes, type) * framesOf(bytes, type) <= MAX_IN_LISTS.pixels
    },
    // Accepts URLs with an earlier port too. Does nothing if the file is missing or belongs to
    // somebody else.
    delete(address, ownerId) {
      const name = nameFromUrl(address)
      const isOwned =
        name && db.row`select 1 from uploads where name = ${name} and owner_id = ${ownerId}`
      if (isOwned) remove(name)
    },
  }

  app.get(
    '/uploads/:name',
    { ...takes({ params: { name: text() } }), config: { userContent: true } },
    (request, reply) => {
      const { name } = request.params
      const file = find(name)
      // The name comes from the request. Only names with a row get past this line, so no other
      // path reaches the disk.
      if (!file) throw new ServiceError(404, '文件不存在', 'NO_FILE')
      const path = join(folder, name)
      const { size } = statSync(path)
      const { type, fileName } = file
      // Set before the range is parsed, so that partial and refused answers carry them too.
      // Unrecognized content is offered as a download, and nosniff keeps browsers from guessing a
      // type for it. Caching for a year works because a stored file never changes under its name.
      reply.headers({
        'content-type': type ?? 'application/octet-stream',
        'content-disposition': `${type ? 'inline' : 'attachment'}${
          fileName ? `; filename*=UTF-8''${encodeURIComponent(fileName)}` : ''
        }`,
        'x-content-type-options': 'nosniff',
        'content-security-policy': "default-src 'none'; media-src 'self'; sandbox",
        'access-control-allow-origin': origin,
        'cache-control': 'private, max-age=31536000, immutable',
        'accept-ranges': 'bytes',
      })
      const range = parseRange(request.headers.range, size)
      if (range === 'none') {
        return reply.code(416).header('content-range', `bytes */${size}`).send()
      }
      if (!range) return reply.header('content-length', size).send(createReadStream(path))
      // Both ends are inclusive, here and in createReadStream, hence the + 1. "bytes=2-99" of 6
      // bytes gives 2 to 5, so a length of 4.
      const { start, end } = range
      return reply
        .code(206)
        .headers({
          'content-range': `bytes ${start}-${end}/${size}`,
          'content-length': end - start + 1,
        })
        .send(createReadStream(path, range))
    },
  )

  const upload = { bodyLimit: MAX_BODY_BYTES }

  app.post(
    '/api/im/v1/im/upload',
    { ...takes({ body: { data: z.string(), name: maybe(truncated()) } }), ...upload },
    (request) => {
      const { userId } = accounts.session(request)
      const { data, name } = request.body
      return { url: self.save(dataUrlBytes(data), { ownerId: userId, name }) }
    },
  )

  // The only requests here that accept a binary body.
  void app.register(async (scope: App) => {
    // Registered in a scope of its own, because the parser would otherwise apply to the other
    // routes as well.
    scope.addContentTypeParser('*', { parseAs: 'buffer' }, (_request, bytes, done) =>
      done(null, bytes),
    )
    // Refuses bodies that another parser has already turned into something else, such as JSON.
    const bytes = { schema: { body: z.instanceof(Buffer) } }
    scope.post('/api/im/v1/im/upload-bin', { ...bytes, ...upload }, (request) => {
      const { userId } = accounts.session(request)
      const name = decodeName(request.headers['x-media-name'])
      return { url: self.save(request.body, { ownerId: userId, name }) }
    })
  })

  return self
}

/**
 * The name arrives percent-encoded in a header, because the body is the file itself. A malformed
 * one is dropped, and the upload continues without a name.
 */
function decodeName(name: unknown): string | undefined {
  try {
    return typeof name === 'string' ? decodeURIComponent(name).replaceAll('\0', '') : undefined
  } catch {
    return undefined
  }
}

/**
 * Parses "bytes=0-99", "bytes=100-" or "bytes=-50". Returns null for other headers, which get the whole
 * file.
 */
function parseRange(
  header: string | undefined,
  size: number,
): { start: number; end: number } | 'none' | null {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (!from && !to) return null
  // Without a start, the second number counts from the end: "bytes=-3" of 6 bytes starts at 3, and
  // "bytes=-50" at 0.
  const start = from ? Number(from) : Math.max(0, size - Number(to))
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1
  // Also catches "bytes=-0" and reversed ranges such as "bytes=5-2".
  return start > end ? 'none' : { start, end }
}
