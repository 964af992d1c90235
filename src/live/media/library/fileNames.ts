import type { MediaKind } from '../../../api/live'
import { formatClock, isoDay } from '../../../format/times'

const NAMES: Record<MediaKind, { word: string; extension: string }> = {
  audio: { word: 'Audio', extension: 'm4a' },
  video: { word: 'Video', extension: 'mp4' },
  pdf: { word: 'Document', extension: 'pdf' },
}

const BY_TYPE: Record<string, string> = {
  'video/quicktime': 'mov',
  'video/mp4': 'mp4',
  'application/pdf': 'pdf',
}

/** Returns the extension of a file name or URL in lower case. */
export const extOf = (name: string): string =>
  /\.([a-z0-9]{1,5})$/.exec((name.split('?')[0] ?? '').toLowerCase())?.[1] ?? ''

export const withoutExt = (name: string) => name.replace(/\.[a-z0-9]{1,5}$/i, '')

/** For files that come without a name: "Video 2024-05-01 09.07.mp4". */
export function fallbackName(kind: MediaKind, uri: string, now = new Date()): string {
  const { word, extension } = NAMES[kind]
  return `${word} ${isoDay(now)} ${formatClock(now).replace(':', '.')}.${extOf(uri) || extension}`
}

/** Returns a name for the upload. The service needs an extension to detect the type. */
export function uploadName(
  kind: MediaKind,
  { name, uri, mimeType = '' }: { name?: string; uri: string; mimeType?: string },
): string {
  const original = name || fallbackName(kind, uri)
  const extension = extOf(original) || extOf(uri) || BY_TYPE[mimeType]
  return extension ? `${extOf(original) ? withoutExt(original) : original}.${extension}` : original
}
