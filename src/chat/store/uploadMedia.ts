import { Im } from '../../api/im'
import { localFiles } from '../../platform/localFiles'
import { bodyFields } from './bodyFields'
import type { FileBody, ImageBody, MediaType } from './records'
import { InvalidMessageError } from './sendQueues'

const MIME_TYPES: Record<MediaType, string> = {
  voice: 'audio/m4a',
  image: 'image/jpeg',
  video: 'video/mp4',
  file: 'application/octet-stream',
}

/** The body of a message with its file: one of this device is stored with the service first. */
export async function storedBody(type: MediaType, body: string): Promise<string> {
  const { url = '', ...fields } = bodyFields<'file' | 'image'>({ body }) as Partial<
    FileBody & ImageBody
  >
  // A forwarded one has been there from the start.
  if (/^https?:/.test(url)) return body
  const stored = await uploadMedia(type, url, fields)
  const isLocalImage = type === 'image' && !url.startsWith('data:')
  const thumb = isLocalImage ? await uploadThumb(url) : undefined
  return JSON.stringify({ url: stored, ...fields, ...(thumb && { thumb }) })
}

/** Stores a local file or a data URL and answers where it is now. */
export async function uploadMedia(
  type: MediaType,
  url: string,
  { name, mime }: Partial<FileBody> = {},
): Promise<string> {
  const isLocal = !url.startsWith('data:')
  // It may have been waiting since before a restart.
  if (isLocal && (await localFiles.sizeOf(url).catch(() => 0)) === null) {
    throw new InvalidMessageError('文件已经不在这台设备上,请重新选择后发送')
  }
  const stored = isLocal
    ? await Im.uploadFile(url, { kind: type, name, mime: mime || MIME_TYPES[type] })
    : await Im.upload(url, type === 'file' ? { kind: type, name } : undefined)
  if (!stored?.url) throw new Error('upload failed')
  return stored.url
}

const THUMB_WIDTH = 640

/** Stores a smaller copy of a local picture. A picture is sent without one rather than not at all. */
async function uploadThumb(url: string): Promise<string | undefined> {
  try {
    const { changePicture } = await import('../compose/pictures')
    const thumb = await changePicture(url, (picture) => picture.resize({ width: THUMB_WIDTH }), 0.7)
    return (await Im.uploadFile(thumb.uri, { kind: 'image', mime: MIME_TYPES.image })).url
  } catch {
    return undefined
  }
}
