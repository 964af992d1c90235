const at = (bytes: Buffer, offset: number, text: string) =>
  bytes.toString('latin1', offset, offset + text.length) === text

const starts = (bytes: Buffer, ...values: number[]) =>
  values.every((value, index) => bytes[index] === value)

/** ISO media files name their type after "ftyp". */
function typeOfBrand(brand: string): string {
  if (/^(avif|avis)/.test(brand)) return 'image/avif'
  if (/^(heic|heix|mif1|msf1)/.test(brand)) return 'image/heic'
  if (/^M4[AB]/.test(brand)) return 'audio/mp4'
  if (/^qt/.test(brand)) return 'video/quicktime'
  if (/^3g/.test(brand)) return 'video/3gpp'
  return 'video/mp4'
}

/**
 * Detects the media type of a picture, sound or video from its first bytes. Returns null for all other
 * files, which browsers must not display.
 */
export function fileKind(bytes: Buffer): string | null {
  if (starts(bytes, 0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a)) return 'image/png'
  if (starts(bytes, 0xff, 0xd8, 0xff)) return 'image/jpeg'
  if (at(bytes, 0, 'GIF87a') || at(bytes, 0, 'GIF89a')) return 'image/gif'
  if (at(bytes, 0, 'RIFF') && at(bytes, 8, 'WEBP')) return 'image/webp'
  if (at(bytes, 0, 'RIFF') && at(bytes, 8, 'WAVE')) return 'audio/wav'
  if (at(bytes, 4, 'ftyp')) return typeOfBrand(bytes.toString('latin1', 8, 12))
  if (starts(bytes, 0x1a, 0x45, 0xdf, 0xa3)) return 'video/webm'
  if (at(bytes, 0, 'OggS')) return 'audio/ogg'
  if (at(bytes, 0, 'fLaC')) return 'audio/flac'
  if (at(bytes, 0, '#!AMR')) return 'audio/amr'
  if (at(bytes, 0, 'caff')) return 'audio/x-caf'
  if (at(bytes, 0, 'ID3')) return 'audio/mpeg'
  // Audio frames without a container. The mask ignores the version and the checksum.
  if (bytes[0] !== 0xff) return null
  const frame = (bytes[1] ?? 0) & 0xe6
  if (frame === 0xe2) return 'audio/mpeg'
  return frame === 0xe0 ? 'audio/aac' : null
}
