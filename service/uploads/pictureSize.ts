/**
 * How many pixels a picture claims to have; 0 when it is none, or does not say so where it should. A
 * few bytes can claim as many as no phone has memory for.
 */
export function pixelsOf(bytes: Buffer, type: string | null): number {
  const big = (at: number) => (at + 2 <= bytes.length ? bytes.readUInt16BE(at) : 0)
  const small = (at: number) => (at + 2 <= bytes.length ? bytes.readUInt16LE(at) : 0)

  if (type === 'image/png') return (big(16) * 65536 + big(18)) * (big(20) * 65536 + big(22))
  if (type === 'image/gif') return small(6) * small(8)
  if (type === 'image/webp') {
    const form = bytes.toString('latin1', 12, 16)
    if (form === 'VP8 ') return (small(26) & 0x3fff) * (small(28) & 0x3fff)
    const packed = small(21) + small(23) * 65536
    if (form === 'VP8L') return ((packed & 0x3fff) + 1) * (((packed >>> 14) & 0x3fff) + 1)
    const side = (at: number) => small(at) + (bytes[at + 2] ?? 0) * 65536 + 1
    return side(24) * side(27)
  }
  // These may consist of several pictures, each with a box of its size.
  if (type === 'image/avif' || type === 'image/heic') {
    let most = 0
    for (let at = bytes.indexOf('ispe'); at >= 0; at = bytes.indexOf('ispe', at + 16)) {
      const [wide, high] = [at + 8, at + 12].map((side) => big(side) * 65536 + big(side + 2))
      most = Math.max(most, (wide ?? 0) * (high ?? 0))
    }
    return most
  }
  if (type !== 'image/jpeg') return 0
  // Segments follow each other, with any number of filling bytes between; the one that begins a frame
  // names its size.
  let at = 2
  while (bytes[at] === 0xff) {
    const kind = bytes[at + 1] ?? 0
    const isFrame = kind >= 0xc0 && kind <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(kind)
    if (isFrame) return big(at + 5) * big(at + 7)
    at += kind === 0xff ? 1 : 2 + big(at + 2)
  }
  return 0
}

/** How many pictures follow each other in one that moves. */
export function framesOf(bytes: Buffer, type: string | null): number {
  if (type === 'image/gif') return gifFrames(bytes)
  // Films that call themselves pictures.
  if (/^(avis|msf1)$/.test(bytes.toString('latin1', 8, 12))) return Number.POSITIVE_INFINITY
  const mark = { 'image/png': 'fcTL', 'image/webp': 'ANMF' }[type ?? '']
  const frames = mark ? bytes.toString('latin1').split(mark).length - 1 : 0
  return Math.max(1, frames)
}

function gifFrames(bytes: Buffer): number {
  const colors = (flags = 0) => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0)
  let frames = 0
  let at = 13 + colors(bytes[10])
  for (let kind = bytes[at]; kind === 0x21 || kind === 0x2c; kind = bytes[at]) {
    frames += Number(kind === 0x2c)
    at += kind === 0x2c ? 11 + colors(bytes[at + 9]) : 2
    // Data comes in pieces that begin with their length; an empty one is the last.
    while (bytes[at]) at += 1 + (bytes[at] ?? 0)
    at++
  }
  return Math.max(1, frames)
}
