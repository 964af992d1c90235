const at = (bytes: Buffer, offset: number, text: string) =>
  bytes.toString('latin1', offset, offset + text.length) === text

const starts = (bytes: Buffer, ...values: number[]) =>
  values.every((value, index) => bytes[index] === value)

/** ISO media files name what they are after "ftyp". */
function brandKind(brand: string): string {
  if (/^(avif|avis)/.test(brand)) return 'image/avif'
  if (/^(heic|heix|mif1|msf1)/.test(brand)) return 'image/heic'
  if (/^M4[AB]/.test(brand)) return 'audio/mp4'
  if (/^qt/.test(brand)) return 'video/quicktime'
  if (/^3g/.test(brand)) return 'video/3gpp'
  return 'video/mp4'
}

/**
 * The media type of a raster picture, a sound or a film, judged by the bytes it begins with; null
 * for everything else, which nobody's browser may open by itself.
 */
export function fileKind(bytes: Buffer): string | null {
  if (starts(bytes, 0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a)) return 'image/png'
  if (starts(bytes, 0xff, 0xd8, 0xff)) return 'image/jpeg'
  if (at(bytes, 0, 'GIF87a') || at(bytes, 0, 'GIF89a')) return 'image/gif'
  if (at(bytes, 0, 'RIFF') && at(bytes, 8, 'WEBP')) return 'image/webp'
  if (at(bytes, 0, 'RIFF') && at(bytes, 8, 'WAVE')) return 'audio/wav'
  if (at(bytes, 4, 'ftyp')) return brandKind(bytes.toString('latin1', 8, 12))
  if (starts(bytes, 0x1a, 0x45, 0xdf, 0xa3)) return 'video/webm'
  if (at(bytes, 0, 'OggS')) return 'audio/ogg'
  if (at(bytes, 0, 'fLaC')) return 'audio/flac'
  if (at(bytes, 0, '#!AMR')) return 'audio/amr'
  if (at(bytes, 0, 'caff')) return 'audio/x-caf'
  if (at(bytes, 0, 'ID3')) return 'audio/mpeg'
  // Frames of a sound without a container; the mask leaves out version and checksum.
  if (bytes[0] !== 0xff) return null
  const frame = (bytes[1] ?? 0) & 0xe6
  if (frame === 0xe2) return 'audio/mpeg'
  return frame === 0xe0 ? 'audio/aac' : null
}
