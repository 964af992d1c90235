/**
 * Reads the duration of an MP4 or QuickTime file in milliseconds from its header; null if unknown.
 */
export function videoDuration(bytes: Buffer): number | null {
  const header = bytes.indexOf('mvhd', 0, 'latin1')
  if (header < 0 || header + 36 > bytes.length) return null
  const isLong = bytes[header + 4] === 1
  const scale = bytes.readUInt32BE(header + (isLong ? 24 : 16))
  const length = isLong
    ? Number(bytes.readBigUInt64BE(header + 28))
    : bytes.readUInt32BE(header + 20)
  return scale && length ? Math.round((length / scale) * 1000) : null
}
