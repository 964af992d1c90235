/*
 * Runs a real service and checks how it stores and serves uploads. Most tests save bytes through
 * the service object and then fetch the returned URL or ask about it, so no request body is
 * involved; the last test uses the HTTP route instead. The pictures and videos are handwritten
 * strings in which each character is one byte, holding just the headers a case needs. All tests
 * share one server and one owner, which have to exist before the first save. The tests about
 * quotas and pending requests sign in users of their own.
 */
import { request } from 'node:http'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { DAY, wait } from '../../src/platform/durations'
import { startService, type TestService } from '../testClient'

/**
 * Assigned before the first test runs, but after the tables of test.each are built, so the tables
 * can't use them.
 */
let server: TestService
let ownerId: number
beforeAll(async () => {
  server = await startService()
  ownerId = server.signIn('ann@example.test').userId
})
afterAll(() => server.end())

/**
 * Has to be converted as latin1. UTF-8 would turn \x89 into two bytes and spoil the signature.
 */
const png = '\x89PNG\r\n\x1a\n'

test.each([
  [png, 'inline', 'image/png'],
  ['\0\0\0\x18ftypisom', 'inline', 'video/mp4'],
  ['\0\0\0\x18ftypM4A ', 'inline', 'audio/mp4'],
  ['<svg xmlns="http://www.w3.org/2000/svg" onload="alert(1)"/>', 'attachment', null],
  ['<script>alert(1)</script>', 'attachment', null],
  ['\xff\xfeh\0i\0', 'attachment', null],
])('the content type of %j depends only on its content', async (content, shown, type) => {
  // Each case has the same name, so a .png ending can't explain the different types.
  const url = server.service.uploads.save(Buffer.from(content, 'latin1'), {
    ownerId,
    name: 'photo.png',
  })
  expect(new URL(url).origin).not.toBe(server.service.origin)
  const { headers } = await fetch(url)
  expect(headers.get('content-type')).toBe(type ?? 'application/octet-stream')
  expect(headers.get('content-disposition')).toContain(shown)
  expect(headers.get('x-content-type-options')).toBe('nosniff')
})

// Only the headers claim these sizes; there are no pixels behind them. The PNG declares 0x4e20 =
// 20,000 pixels per side, so 400 million. Lossless WebP stores 14 bits per side, less one, so its
// largest picture has 16,384 * 16,384 = 268 million. The JPEG has another segment and a fill byte
// before its size.
test.each([
  ['PNG', `${png}\0\0\0\rIHDR\0\0\x4e\x20\0\0\x4e\x20`],
  ['GIF', 'GIF89a\xff\xff\xff\xff'],
  ['JPEG', '\xff\xd8\xff\xe0\0\x04ab\xff\xff\xc2\0\x0b\x08\xff\xff\xff\xff'],
  ['WebP', 'RIFF\0\0\0\0WEBPVP8X\x0a\0\0\0\0\0\0\0\xff\xff\0\xff\xff\0'],
  ['AVIF', '\0\0\0\x0cftypavif\0\0\0\x14ispe\0\0\0\0\0\0\xff\xff\0\0\xff\xff'],
  ['lossless WebP', 'RIFF\0\0\0\0WEBPVP8L\x0a\0\0\0\x2f\xff\xff\xff\x0f'],
])('a %s with too many pixels is refused', (_, content) => {
  const send = () => server.service.uploads.save(Buffer.from(content, 'latin1'), { ownerId })
  expect(send).toThrow('文件无法读取')
})

/**
 * One GIF frame of 1000 x 1000 pixels: e8 03 is 1000 with the low byte first.
 */
const frame = '!\xf9\x04\0\0\0\0\0,\0\0\0\0\xe8\x03\xe8\x03\0\x02\x01D\0'
const animatedGif = (frames: number) => `GIF89a\xe8\x03\xe8\x03\0\0\0${frame.repeat(frames)};`

// The limit is 25 million pixels over all frames: 20 frames of one million pass, 30 don't. The
// huge PNG has 100 million, which can still be saved but not listed. The AVIF video measures 1 x
// 1, so its refusal can't come from its dimensions.
test.each([
  ['short animated GIF', animatedGif(20), true],
  ['long animated GIF', animatedGif(30), false],
  ['long animated PNG', `${png}\0\0\0\rIHDR\0\0\x03\xe8\0\0\x03\xe8${'fcTL'.repeat(30)}`, false],
  ['AVIF video', '\0\0\0\x0cftypavis\0\0\0\x14ispe\0\0\0\0\0\0\0\x01\0\0\0\x01', false],
  ['huge PNG', `${png}\0\0\0\rIHDR\0\0\x27\x10\0\0\x27\x10`, false],
])('lists accept only small pictures: %s', (_, content, shown) => {
  const { uploads } = server.service
  const url = uploads.save(Buffer.from(content, 'latin1'), { ownerId })
  expect(uploads.isSmallPicture(url)).toBe(shown)
})

/**
 * Builds a 12-byte directory entry of EXIF, high byte first: tag, type, count, then the value or
 * its offset.
 */
const entry = (tag: number, type: number, count: number, value: number) => {
  const bytes = Buffer.alloc(12)
  bytes.writeUInt16BE(tag, 0)
  bytes.writeUInt16BE(type, 2)
  bytes.writeUInt32BE(count, 4)
  // Type 3 is a 16-bit number. It takes the first two of the four value bytes, and the others stay
  // zero.
  if (type === 3) bytes.writeUInt16BE(value, 8)
  else bytes.writeUInt32BE(value, 8)
  return bytes.toString('latin1')
}
/**
 * The orientation has to survive, or photos would appear rotated once their metadata is gone.
 */
const upright = entry(0x0112, 3, 1, 6)
/** The EXIF data of a camera, with the location in a nested directory. */
const exif = `MM\0*\0\0\0\x08\0\x02${upright}${entry(0x8825, 4, 1, 38)}\0\0\0\0\0\x01${entry(2, 2, 9, 56)}\0\0\0\0Grey Lane`
/**
 * Declares 65,535 entries but contains 5000, each with the largest possible count. A parser that
 * trusts either number runs past the end.
 */
const endlessExif = `MM\0*\0\0\0\x08\xff\xff${entry(1, 2, 0xffffffff, 0).repeat(5000)}`

test.each([
  ['JPEG', `\xff\xd8\xff\xe1\0\x50Exif\0\0${exif}\xff\xd9`, upright],
  ['PNG', `${png}\0\0\0\rIHDR\0\0\0\x01\0\0\0\x01\0\0\0\x41eXIf${exif}`, upright],
  ['WebP', `RIFF\0\0\0\0WEBPVP8L\0\0\0\0\x2f\0\0\0\0EXIF\x41\0\0\0${exif}`, upright],
  ['HEIC', `\0\0\0\x0cftypheic\0\0\0\x06Exif\0\0${exif}`, upright],
  ['edited JPEG', '\xff\xd8\xff\xe1\0\x50<x:xmpmeta>Grey Lane</x:xmpmeta>\xff\xd9', '\xff\xd9'],
  ['JPEG of a photo editor', '\xff\xd8\xff\xed\0\x19Photoshop 3.0\0Grey Lane\xff\xd9', '\xff\xd9'],
  [
    'video with a date',
    '\0\0\0\x0cftypisom\0\0\0\x24moov\0\0\0\x1cmvhd\x01\0\0\0Grey Lane, 1999\0\0\0\x08mdat',
    'mdat',
  ],
  ['video', '\0\0\0\x0cftypisom\0\0\0\x19moov\0\0\0\x11udtaGrey Lane\0\0\0\x08mdat', 'mdat'],
  ['malicious JPEG', `\xff\xd8\xff\xe1\0\x50Exif\0\0${endlessExif.repeat(50)}`, '\xff\xd8'],
])('the location is removed from a %s', async (_, content, kept) => {
  const url = server.service.uploads.save(Buffer.from(content, 'latin1'), { ownerId })
  const stored = Buffer.from(await (await fetch(url)).arrayBuffer()).toString('latin1')
  // The metadata is overwritten, not cut out, so offsets elsewhere in the file remain valid.
  expect(stored).toHaveLength(content.length)
  expect(stored).not.toContain('Grey Lane')
  expect(stored).toContain(kept)
})

// Following each of the 5000 entries to a directory of 65,535 would take about 328 million steps.
test("a malicious picture doesn't block the service", () => {
  const lists = 5000
  const bytes = Buffer.alloc(24 + lists * 12 + 6)
  // The TIFF part begins at byte 12 and puts its first directory 8 bytes later, hence the count at
  // 20 and the entries from 22.
  bytes.write('\xff\xd8\xff\xe1\0\0Exif\0\0II*\0\x08\0\0\0', 'latin1')
  bytes.writeUInt16LE(lists, 20)
  // Each entry refers to the last two bytes, which declare 65,535 entries.
  for (let at = 22; at < 22 + lists * 12; at += 12) {
    bytes.writeUInt16LE(0x8769, at)
    // Offsets count from the start of the TIFF part, hence the 12 subtracted.
    bytes.writeUInt32LE(bytes.length - 2 - 12, at + 8)
  }
  bytes.writeUInt16LE(65_535, bytes.length - 2)
  // Measures processor time instead of elapsed time, so that other programs on the machine don't
  // matter.
  const before = process.cpuUsage()
  server.service.uploads.save(bytes, { ownerId })
  expect(process.cpuUsage(before).user).toBeLessThan(1_000_000) // microseconds
})

test('uploads are limited per month, not for the lifetime of an account', () => {
  const { uploads, db } = server.service
  const { userId } = server.signIn('film-maker@example.test')
  const save = () => uploads.save(Buffer.from(png, 'latin1'), { ownerId: userId })
  save()
  // Exactly the limit, so even the 8 bytes of the next file are too many.
  db.run`update uploads set bytes = ${2 * 1024 ** 3} where owner_id = ${userId}`
  expect(save).toThrow('本月上传已达 2 GB 上限')
  db.run`update uploads set created_at = created_at - ${31 * DAY} where owner_id = ${userId}`
  expect(save).not.toThrow()
})

// The file has the positions 0 to 5. An end beyond that is cut to 5, a start at 6 can't be
// satisfied, and an unknown unit gets the whole file.
test.each([
  ['bytes=0-1', 206, 'ab'],
  ['bytes=4-', 206, 'ef'],
  ['bytes=-3', 206, 'def'],
  ['bytes=2-99', 206, 'cdef'],
  ['bytes=6-', 416, ''],
  ['lines=1-2', 200, 'abcdef'],
])('ranges of a file: %s', async (range, status, content) => {
  const url = server.service.uploads.save(Buffer.from('abcdef'), { ownerId })
  const response = await fetch(url, { headers: { range } })
  expect([response.status, await response.text()]).toEqual([status, content])
})

test('large requests need a session, and each user can only send a few at a time', async () => {
  const data = `data:image/png;base64,${'A'.repeat(2 * 1024 * 1024)}`
  const send = (token?: string) =>
    server.call('POST', '/api/im/v1/im/upload', { token, body: { data } })
  expect((await send()).status).toBe(401)

  const { token } = server.signIn('greedy@example.test')
  // Each request announces a large body but sends one byte, so it stays unfinished and keeps its
  // place.
  const pendingRequests = Array.from({ length: 4 }, () => {
    const pending = request(`${server.service.origin}/api/im/v1/im/upload`, {
      method: 'POST',
      headers: {
        authorization: `Bearer ${token}`,
        'content-type': 'application/json',
        'content-length': data.length,
      },
    })
    // Destroying the requests below raises errors, which would end the process without a listener.
    pending.on('error', () => undefined)
    pending.write('{')
    return pending
  })
  await wait(200)
  let isDone = false
  const fifth = send(token).finally(() => {
    isDone = true
  })
  // Other users and the user's other sessions aren't affected.
  for (const name of ['ann', 'greedy']) {
    expect((await send(server.signIn(`${name}@example.test`).token)).status).toBe(200)
  }
  // The other sessions got their answers while the fifth request was still waiting, so it's held
  // back, not refused.
  expect(isDone).toBe(false)
  for (const half of pendingRequests) half.destroy()
  expect((await fifth).status).toBe(200)
})
