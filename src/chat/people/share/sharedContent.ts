import { toFileUri } from '../../../api/transport'
import type { SharedFile, ShareIntent } from '../../../platform/shareIntent.types'

/** Returns the shared text. Many apps send a link both as text and as URL. */
export function sharedText({ text, webUrl }: Partial<ShareIntent>): string {
  const parts = [text, webUrl].map((part) => part?.trim()).filter(Boolean)
  return [...new Set(parts)].join('\n')
}

type FileMessage =
  | { type: 'image'; url: string; w?: number; h?: number }
  | { type: 'video'; url: string; fields: { w?: number; h?: number; dur?: number } }
  | { type: 'file'; url: string; fields: { name?: string; size?: number; mime: string } }

/** Converts a shared file to a message. Unknown sizes are 0. */
export function fileMessage(file: SharedFile): FileMessage {
  const { path, mimeType: mime = 'application/octet-stream', fileName: name } = file
  const url = toFileUri(path)
  const w = file.width || undefined
  const h = file.height || undefined
  if (mime.startsWith('image/')) return { type: 'image', url, w, h }
  if (mime.startsWith('video/')) {
    // Apps share milliseconds, messages contain seconds.
    const dur = Math.round((file.duration ?? 0) / 1000) || undefined
    return { type: 'video', url, fields: { w, h, dur } }
  }
  return { type: 'file', url, fields: { name, size: file.size || undefined, mime } }
}
