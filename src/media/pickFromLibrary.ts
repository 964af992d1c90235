import type { ImageManipulatorContext } from 'expo-image-manipulator'
import { translated } from '../i18n/i18n'
import { mediaLibrary } from '../platform/mediaLibrary'
import type { LibraryItem, MediaKind } from '../platform/mediaLibrary.types'
import { pickedSeconds } from '../platform/pickedSeconds'
import { type ImagePickerAsset, pickMedia } from '../platform/pickers'
import { toast } from '../ui/toast'

type PickOptions = {
  mediaType?: MediaKind
  base64?: boolean
  quality?: number
  allowsEditing?: boolean
  aspect?: [number, number]
}

/** The options of a request, including defaults. */
export type PickRequest = PickOptions &
  Required<Pick<PickOptions, 'mediaType' | 'base64' | 'quality'>>

export type PickedMedia = {
  uri: string
  width: number
  height: number
  mimeType?: string
  fileName?: string
  fileSize?: number
  /** Seconds. */
  duration?: number
  base64?: string
}

export type MediaPickResult =
  { status: 'denied' } | { status: 'canceled' } | { status: 'ok'; assets: PickedMedia[] }

type Host = (request: PickRequest | null) => void

let host: Host | null = null
let resolvePick: ((result: MediaPickResult) => void) | null = null

/** Registers the sheet for users who allow access to selected photos only. */
export function _subscribeMediaPicker(next: Host): () => void {
  host = next
  return () => {
    if (host === next) host = null
  }
}

export function _resolveMediaPicker(result: MediaPickResult) {
  const answer = resolvePick
  resolvePick = null
  host?.(null)
  answer?.(result)
}

/** Whether the file is empty or has another type: browsers let users pick any file. */
const isUnreadable = (asset: ImagePickerAsset, mediaType: MediaKind) =>
  !asset.uri || asset.fileSize === 0 || (mediaType === 'photo' && !asset.width && !asset.height)

function picked(asset: ImagePickerAsset): PickedMedia {
  return {
    uri: asset.uri,
    width: asset.width,
    height: asset.height,
    mimeType: asset.mimeType,
    fileName: asset.fileName ?? undefined,
    fileSize: asset.fileSize,
    duration: asset.duration ? pickedSeconds(asset.duration) : undefined,
    base64: asset.base64 ?? undefined,
  }
}

/** Lets the user pick a photo or a video. */
export async function pickFromLibrary(options: PickOptions = {}): Promise<MediaPickResult> {
  const { mediaType = 'photo', base64 = false } = options
  const quality = options.quality ?? (mediaType === 'video' ? 0.7 : 1)
  const request: PickRequest = { ...options, mediaType, base64, quality }

  const access = await mediaLibrary.requestAccess()
  if (access === 'none') return { status: 'denied' }
  if (access === 'limited' && host) {
    // There is one sheet, so a new request cancels the previous one.
    resolvePick?.({ status: 'canceled' })
    const open = host
    return new Promise((resolve) => {
      resolvePick = resolve
      open(request)
    })
  }

  const result = await pickMedia({
    mediaTypes: mediaType === 'video' ? ['videos'] : ['images'],
    quality,
    base64,
    selectionLimit: 1,
    allowsEditing: options.allowsEditing,
    aspect: options.aspect,
  }).catch(() => null) // The file is neither a picture nor a video.
  if (result?.canceled) return { status: 'canceled' }
  if (!result || result.assets.some((asset) => isUnreadable(asset, mediaType))) {
    toast(translated('文件无法读取,请换一个'))
    return { status: 'canceled' }
  }
  const assets = result.assets.map(picked)
  if (!options.allowsEditing) return { status: 'ok', assets }
  return {
    status: 'ok',
    assets: await Promise.all(assets.map((asset) => toAvatar(asset, request))),
  }
}

const PHOTO_WIDTH = 2048
/** The maximum size in which avatars are displayed. */
const AVATAR_WIDTH = 1024

// The browser version has other types.
type Manipulator = { manipulate(uri: string): ImageManipulatorContext }

async function resized(uri: string, width: number, { quality, base64 }: PickRequest) {
  const { ImageManipulator, SaveFormat } = await import('expo-image-manipulator')
  const library = ImageManipulator as unknown as Manipulator
  const photo = await library.manipulate(uri).resize({ width }).renderAsync()
  const file = await photo.saveAsync({ format: SaveFormat.JPEG, compress: quality, base64 })
  return { uri: file.uri, base64: file.base64, mimeType: 'image/jpeg' }
}

async function toAvatar(asset: PickedMedia, request: PickRequest): Promise<PickedMedia> {
  if (asset.width <= AVATAR_WIDTH) return asset
  // If it can't be resized, the original works too.
  const avatar = await resized(asset.uri, AVATAR_WIDTH, request).catch(() => null)
  const height = Math.round((asset.height * AVATAR_WIDTH) / asset.width)
  return avatar ? { ...asset, ...avatar, width: AVATAR_WIDTH, height } : asset
}

/** Converts an item of the photo library into a picked file. */
export async function _materializeAsset(
  item: LibraryItem,
  options: PickRequest,
): Promise<PickedMedia> {
  const uri = (await mediaLibrary.localFile(item).catch(() => null)) ?? item.uri
  const { width, height, fileName } = item
  const duration = item.duration ? Math.round(item.duration) : undefined
  const media: PickedMedia = { uri, width, height, fileName, duration }
  if (options.mediaType === 'video') return { ...media, mimeType: 'video/mp4' }
  try {
    return { ...media, ...(await resized(uri, PHOTO_WIDTH, options)) }
  } catch {
    return media // If it can't be resized, the original works too.
  }
}
