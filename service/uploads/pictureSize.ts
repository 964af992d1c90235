/**
 * Returns the number of pixels that a picture declares, or 0 if it is invalid. A file of a few bytes can
 * declare more pixels than fit into a phone's memory.
 */
export function pixelsOf(bytes: Buffer, type: string | null): number {
  const readBigEndian = (at: number) => (at + 2 <= bytes.length ? bytes.readUInt16BE(at) : 0)
  const readLittleEndian = (at: number) => (at + 2 <= bytes.length ? bytes.readUInt16LE(at) : 0)

  if (type === 'image/png')
    return (
      (readBigEndian(16) * 65536 + readBigEndian(18)) *
      (readBigEndian(20) * 65536 + readBigEndian(22))
    )
  if (type === 'image/gif') return readLittleEndian(6) * readLittleEndian(8)
  if (type === 'image/webp') {
    const form = bytes.toString('latin1', 12, 16)
    if (form === 'VP8 ') return (readLittleEndian(26) & 0x3fff) * (readLittleEndian(28) & 0x3fff)
    const packed = readLittleEndian(21) + readLittleEndian(23) * 65536
    if (form === 'VP8L') return ((packed & 0x3fff) + 1) * (((packed >>> 14) & 0x3fff) + 1)
    const side = (at: number) => readLittleEndian(at) + (bytes[at + 2] ?? 0) * 65536 + 1
    return side(24) * side(27)
  }
  // These formats can contain several pictures, each with its own size.
  if (type === 'image/avif' || type === 'image/heic') {
    let maxPixels = 0
    for (
      let offset = bytes.indexOf('ispe');
      offset >= 0;
      offset = bytes.indexOf('ispe', offset + 16)
    ) {
      const [wide, high] = [offset + 8, offset + 12].map(
        (side) => readBigEndian(side) * 65536 + readBigEndian(side + 2),
      )
      maxPixels = Math.max(maxPixels, (wide ?? 0) * (high ?? 0))
    }
    return maxPixels
  }
  if (type !== 'image/jpeg') return 0
  // JPEG segments follow each other, with optional fill bytes. Those that start a frame contain the size.
  let offset = 2
  while (bytes[offset] === 0xff) {
    const kind = bytes[offset + 1] ?? 0
    const isFrame = kind >= 0xc0 && kind <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(kind)
    if (isFrame) return readBigEndian(offset + 5) * readBigEndian(offset + 7)
    offset += kind === 0xff ? 1 : 2 + readBigEndian(offset + 2)
  }
  return 0
}

/** Returns the number of frames of an animation. */
export function framesOf(bytes: Buffer, type: string | null): number {
  if (type === 'image/gif') return gifFrames(bytes)
  // These are videos in a picture format.
  if (/^(avis|msf1)$/.test(bytes.toString('latin1', 8, 12))) return Number.POSITIVE_INFINITY
  const frameMarker = { 'image/png': 'fcTL', 'image/webp': 'ANMF' }[type ?? '']
  const frames = frameMarker ? bytes.toString('latin1').split(frameMarker).length - 1 : 0
  return Math.max(1, frames)
}

function gifFrames(bytes: Buffer): number {
  const colors = (flags = 0) => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0)
  let frames = 0
  let offset = 13 + colors(bytes[10])
  for (let kind = bytes[offset]; kind === 0x21 || kind === 0x2c; kind = bytes[offset]) {
    frames += Number(kind === 0x2c)
    offset += kind === 0x2c ? 11 + colors(bytes[offset + 9]) : 2
    // Data consists of blocks that start with their length. An empty block ends it.
    while (bytes[offset]) offset += 1 + (bytes[offset] ?? 0)
    offset++
  }
  return Math.max(1, frames)
}
