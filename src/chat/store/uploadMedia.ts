import type { ImageManipulatorContext } from 'expo-image-manipulator'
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

// The browser twin is typed as its class.
type Manipulator = { manipulate(uri: string): ImageManipulatorContext }

/** Stores a smaller copy of a local picture. A picture is sent without one rather than not at all. */
export async function uploadThumb(url: string): Promise<string | undefined> {
  try {
    const { ImageManipulator, SaveFormat } = await import('expo-image-manipulator')
    const library = ImageManipulator as unknown as Manipulator
    const resized = await library.manipulate(url).resize({ width: THUMB_WIDTH }).renderAsync()
    const thumb = await resized.saveAsync({ format: SaveFormat.JPEG, compress: 0.7 })
    return (await Im.uploadFile(thumb.uri, { kind: 'image', mime: MIME_TYPES.image })).url
  } catch {
    return undefined
  }
}
