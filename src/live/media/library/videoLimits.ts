import type { PlayerConfig } from '../../../api/live'
import { extOf } from './fileNames'

type Limits = PlayerConfig['limits']
type Video = { size: number; seconds: number }

/** Larger videos are compressed, even if the service would accept them. */
const MAX_UNCOMPRESSED_KBPS = 1800

const maxBytes = (limits: Limits) => Math.max(1, limits?.videoMB || 300) * 1024 * 1024
const maxKbps = (limits: Limits) => Math.max(500, limits?.videoMaxKbps || 2000)
const kbpsOf = ({ size, seconds }: Video) => (size * 8) / seconds / 1000

/** Returns whether a video needs no compression. */
export function fitsUncompressed(video: Video & { name: string }, limits: Limits): boolean {
  const { name, size, seconds } = video
  const isKnownFormat = ['mp4', 'mov'].includes(extOf(name))
  return (
    isKnownFormat &&
    size > 0 &&
    size <= maxBytes(limits) &&
    kbpsOf({ size, seconds }) <= MAX_UNCOMPRESSED_KBPS
  )
}

/** Returns why the service would refuse a video, or null. */
export function videoRefusal(video: Video, limits: Limits): string | null {
  if (!video.size) return 'live.media.err.badFile'
  if (video.size > maxBytes(limits)) return 'live.media.err.videoTooLong'
  const isTooLarge = video.seconds > 0 && kbpsOf(video) > maxKbps(limits)
  return isTooLarge ? 'live.media.err.videoStillTooBig' : null
}
