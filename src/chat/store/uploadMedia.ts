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

/** Uploads the file of a message if it is local, and returns the body with the uploaded URL. */
export async function storedBody(type: MediaType, body: string): Promise<string> {
  const { url = '', ...fields } = bodyFields<'file' | 'image'>({ body }) as Partial<
    FileBody & ImageBody
  >
  // The file of a forwarded message is already uploaded.
  if (/^https?:/.test(url)) return body
  const stored = await uploadMedia(type, url, fields)
  const isLocalImage = type === 'image' && !url.startsWith('data:')
  const thumb = isLocalImage ? await uploadThumb(url) : undefined
  return JSON.stringify({ url: stored, ...fields, ...(thumb && { thumb }) })
}

/** Uploads a local file or a data URL, and returns its new URL. */
export async function uploadMedia(
  type: MediaType,
  url: string,
  { name, mime }: Partial<FileBody> = {},
): Promise<string> {
  const isLocal = !url.startsWith('data:')
  // The message may be older than the last restart, and the file may be gone.
  if (isLocal && (await localFiles.sizeOf(url).catch(() => 0)) === null) {
    throw new InvalidMessageError('文件已经不在这台设备上,请重新选择后发送')
  }
  const stored = isLocal
    ? await Im.uploadFile(url, { kind: type, name, mime: mime || MIME_TYPES[type] })
    : await Im.upload(url, type === 'file' ? { kind: type, name } : undefined)
  if (!stored?.url) throw new Error('Could not upload the file: the response has no URL')
  return stored.url
}

const THUMB_WIDTH = 640

/** Uploads a smaller copy of a local picture. If that fails, the message is sent without it. */
async function uploadThumb(url: string): Promise<string | undefined> {
  try {
    const { changePicture } = await import('../compose/pictures')
    const thumb = await changePicture(url, (picture) => picture.resize({ width: THUMB_WIDTH }), 0.7)
    return (await Im.uploadFile(thumb.uri, { kind: 'image', mime: MIME_TYPES.image })).url
  } catch {
    return undefined
  }
}
