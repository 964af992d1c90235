import { Im } from '../../api/im'
import type { MediaType } from './records'

const MIME_TYPES: Record<MediaType, string> = {
  voice: 'audio/m4a',
  image: 'image/jpeg',
  video: 'video/mp4',
  file: 'application/octet-stream',
}

/** Stores a local file or a data URL and answers where it is now. */
export async function uploadMedia(
  type: MediaType,
  url: string,
  { name, mime }: { name?: string; mime?: string } = {},
): Promise<string> {
  const stored = url.startsWith('data:')
    ? await Im.upload(url, type === 'file' ? { kind: type, name } : undefined)
    : await Im.uploadFile(url, { kind: type, name, mime: mime || MIME_TYPES[type] })
  if (!stored?.url) throw new Error('upload failed')
  return stored.url
}

const THUMB_WIDTH = 640

/** Stores a smaller copy of a local picture. A picture is sent without one rather than not at all. */
export async function uploadThumb(url: string): Promise<string | undefined> {
  try {
    const { changePicture } = await import('../compose/pictures')
    const thumb = await changePicture(url, (picture) => picture.resize({ width: THUMB_WIDTH }), 0.7)
    return (await Im.uploadFile(thumb.uri, { kind: 'image', mime: MIME_TYPES.image })).url
  } catch {
    return undefined
  }
}
