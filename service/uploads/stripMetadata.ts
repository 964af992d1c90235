/** The size of each EXIF value type in bytes. */
const SIZES = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8]
const ORIENTATION = 0x0112
/** The thumbnail, which may show parts that were cropped later. The next entry contains its length. */
const THUMBNAIL = 0x0201
/** Nested directories: camera settings, GPS position and interoperability. */
const NESTED_DIRECTORIES = [0x8769, 0x8825, 0xa005]
const ENTRY_BYTES = 12
/** The cost of checking one possible position, in bytes that could be deleted in the same time. */
const CHECK_COST = 100
/** Longer texts are split into several parts, with picture data between them. */
const MAX_TEXT_LENGTH = 65_000

/**
 * Removes the date, location and device (EXIF and similar data) from a picture or video. Keeps the orientation, and overwrites
 * instead of deleting, so that all offsets stay valid.
 */
export function stripMetadata(original: Buffer, type: string | null): Buffer {
  if (!type) return original
  const bytes = Buffer.from(original)
  if (type.startsWith('image/')) {
    wipeExif(bytes)
    wipeXmp(bytes)
  } else if (bytes.toString('latin1', 4, 8) === 'ftyp') {
    wipeBoxes(bytes, 0, bytes.length, ['moov', 'trak', 'mdia'])
  }
  return bytes
}

/** Yields all offsets of a text. */
function* offsetsOf(bytes: Buffer, letters: string) {
  let at = bytes.indexOf(letters, 0, 'latin1')
  while (at >= 0) {
    yield at
    at = bytes.indexOf(letters, at + letters.length, 'latin1')
  }
}

function wipeExif(bytes: Buffer) {
  // Limits the work, because a malicious file could refer to its whole content many times.
  let budget = 2 * bytes.length

  function wipe(from: number, length: number) {
    const end = Math.min(from + length, bytes.length)
    budget -= Math.max(0, end - from)
    if (budget > 0 && from < end) bytes.fill(0, from, end)
  }

  function wipeDirectories(start: number) {
    const isLittle = bytes[start] === 0x49
    const read = (at: number, size: 2 | 4) => {
      if (at + size > bytes.length) return 0
      return isLittle ? bytes.readUIntLE(at, size) : bytes.readUIntBE(at, size)
    }
    const directories = [read(start + 4, 4)]
    for (const directory of directories) {
      const first = start + directory + 2
      const end = first + read(first - 2, 2) * ENTRY_BYTES
      if (read(end, 4)) directories.push(read(end, 4))
      // A malicious directory can declare more entries than the file contains.
      for (let at = first; at < end && budget > 0; at += ENTRY_BYTES, budget -= ENTRY_BYTES) {
        const tag = read(at, 2)
        const value = read(at + 8, 4)
        const length = (SIZES[read(at + 2, 2)] ?? 0) * read(at + 4, 4)
        if (tag === ORIENTATION) continue
        if (NESTED_DIRECTORIES.includes(tag)) directories.push(value)
        else if (tag === THUMBNAIL) wipe(start + value, read(at + ENTRY_BYTES + 8, 4))
        else if (length > 4) wipe(start + value, length)
        wipe(at + 4, 8)
      }
      budget -= ENTRY_BYTES
      if (budget <= 0) return
    }
  }

  for (const marker of ['Exif\0\0', 'eXIf', 'EXIF']) {
    for (const offset of offsetsOf(bytes, marker)) {
      budget -= CHECK_COST // a malicious file could consist of markers only
      if (budget <= 0) return
      const headerOffset = bytes.toString('latin1', offset, offset + 24).search(/II\*\0|MM\0\*/)
      if (headerOffset > 0) wipeDirectories(offset + headerOffset)
    }
  }
}

function wipeXmp(bytes: Buffer) {
  // Photo editors store the location there.
  for (const offset of offsetsOf(bytes, 'Photoshop 3.0\0')) {
    const isSegment = bytes.toString('latin1', offset - 4, offset - 2) === '\xff\xed'
    if (isSegment) bytes.subarray(offset, offset - 2 + bytes.readUInt16BE(offset - 2)).fill(0)
  }
  const close = '</x:xmpmeta>'
  let end = 0
  for (const start of offsetsOf(bytes, '<x:xmpmeta')) {
    if (end < start) end = bytes.indexOf(close, start)
    if (end < 0) return
    if (end - start < MAX_TEXT_LENGTH) bytes.fill(' ', start, end)
  }
}

/** Removes metadata boxes of a video. Players skip boxes with the type "free". */
function wipeBoxes(bytes: Buffer, from: number, end: number, [holder, ...inside]: string[]) {
  for (let at = from; at + 8 <= end; ) {
    const name = bytes.toString('latin1', at + 4, at + 8)
    const short = bytes.readUInt32BE(at)
    const isLong = short === 1 && at + 16 <= end
    const length = isLong ? Number(bytes.readBigUInt64BE(at + 8)) : short || end - at
    const next = Math.min(end, at + length)
    if (length < 8) return
    if (name === holder) wipeBoxes(bytes, at + (isLong ? 16 : 8), next, inside)
    if (/^(mv|tk|md)hd$/.test(name)) {
      const timesEnd = at + (bytes[at + 8] ? 28 : 20)
      bytes.subarray(at + 12, Math.min(next, timesEnd)).fill(0)
    }
    if (name === 'udta' || name === 'meta') {
      bytes.write('free', at + 4)
      bytes.fill(0, at + 8, next)
    }
    at = next
  }
}
