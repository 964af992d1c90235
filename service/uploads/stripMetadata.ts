/** Bytes that a value of each type takes, by the number of the type. */
const SIZES = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8]
const ORIENTATION = 0x0112
/** A small copy, which may show what was cut off since. Its length is the next entry. */
const SMALL_COPY = 0x0201
/** Lists inside the list: of the camera, of the place, and of how both are written. */
const INNER = [0x8769, 0x8825, 0xa005]
const ENTRY = 12
/** What it costs to look whether a list begins at some place, in bytes that could be wiped meanwhile. */
const LOOK = 100
/** No longer text is in one piece: there would be parts of the picture in between. */
const MAX_TEXT_LENGTH = 65_000

/**
 * A picture or a film without what its device wrote into it: where, when and with what it was taken.
 * Which way up it stands is kept, and so is the place of every other byte.
 */
export function stripMetadata(original: Buffer, type: string | null): Buffer {
  if (!type) return original
  const bytes = Buffer.from(original)
  if (type.startsWith('image/')) {
    wipeLists(bytes)
    wipeTexts(bytes)
  } else if (bytes.toString('latin1', 4, 8) === 'ftyp') {
    wipeBoxes(bytes, 0, bytes.length, ['moov', 'trak', 'mdia'])
  }
  return bytes
}

/** Every place of some letters. */
function* places(bytes: Buffer, letters: string) {
  let at = bytes.indexOf(letters, 0, 'latin1')
  while (at >= 0) {
    yield at
    at = bytes.indexOf(letters, at + letters.length, 'latin1')
  }
}

function wipeLists(bytes: Buffer) {
  // A forged list could name the whole file again and again.
  let left = 2 * bytes.length

  function wipe(from: number, length: number) {
    const end = Math.min(from + length, bytes.length)
    left -= Math.max(0, end - from)
    if (left > 0 && from < end) bytes.fill(0, from, end)
  }

  function wipeAt(start: number) {
    const isLittle = bytes[start] === 0x49
    const read = (at: number, size: 2 | 4) => {
      if (at + size > bytes.length) return 0
      return isLittle ? bytes.readUIntLE(at, size) : bytes.readUIntBE(at, size)
    }
    const lists = [read(start + 4, 4)]
    for (const list of lists) {
      const first = start + list + 2
      const end = first + read(first - 2, 2) * ENTRY
      if (read(end, 4)) lists.push(read(end, 4))
      // What a list claims to hold may lie beyond the file, and take as long as the rest.
      for (let at = first; at < end && left > 0; at += ENTRY, left -= ENTRY) {
        const tag = read(at, 2)
        const value = read(at + 8, 4)
        const length = (SIZES[read(at + 2, 2)] ?? 0) * read(at + 4, 4)
        if (tag === ORIENTATION) continue
        if (INNER.includes(tag)) lists.push(value)
        else if (tag === SMALL_COPY) wipe(start + value, read(at + ENTRY + 8, 4))
        else if (length > 4) wipe(start + value, length)
        wipe(at + 4, 8)
      }
      left -= ENTRY
      if (left <= 0) return
    }
  }

  for (const mark of ['Exif\0\0', 'eXIf', 'EXIF']) {
    for (const place of places(bytes, mark)) {
      left -= LOOK // a forged file could consist of marks alone
      if (left <= 0) return
      const ahead = bytes.toString('latin1', place, place + 24).search(/II\*\0|MM\0\*/)
      if (ahead > 0) wipeAt(place + ahead)
    }
  }
}

function wipeTexts(bytes: Buffer) {
  // Editors name the town there.
  for (const place of places(bytes, 'Photoshop 3.0\0')) {
    const isSegment = bytes.toString('latin1', place - 4, place - 2) === '\xff\xed'
    if (isSegment) bytes.subarray(place, place - 2 + bytes.readUInt16BE(place - 2)).fill(0)
  }
  const close = '</x:xmpmeta>'
  let end = 0
  for (const start of places(bytes, '<x:xmpmeta')) {
    if (end < start) end = bytes.indexOf(close, start)
    if (end < 0) return
    if (end - start < MAX_TEXT_LENGTH) bytes.fill(' ', start, end)
  }
}

/** A film keeps such notes in boxes of their own, which players pass over once they are named free. */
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
