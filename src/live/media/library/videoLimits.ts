import type { PlayerConfig } from '../../../api/live'
import { extOf } from './fileNames'

type Limits = PlayerConfig['limits']
type Video = { size: number; seconds: number }

/** Larger videos are compressed, even if the service would accept them. */
const LIGHT_KBPS = 1800

const mostBytes = (limits: Limits) => Math.max(1, limits?.videoMB || 300) * 1024 * 1024
const mostKbps = (limits: Limits) => Math.max(500, limits?.videoMaxKbps || 2000)
const kbpsOf = ({ size, seconds }: Video) => (size * 8) / seconds / 1000

/** Returns whether a video needs no compression. */
export function isLight(video: Video & { name: string }, limits: Limits): boolean {
  const { name, size, seconds } = video
  const isKnownForm = ['mp4', 'mov'].includes(extOf(name))
  return (
    isKnownForm && size > 0 && size <= mostBytes(limits) && kbpsOf({ size, seconds }) <= LIGHT_KBPS
  )
}

/** Returns why the service would refuse a video, or null. */
export function videoRefusal(video: Video, limits: Limits): string | null {
  if (!video.size) return 'live.media.err.badFile'
  if (video.size > mostBytes(limits)) return 'live.media.err.videoTooLong'
  const isHeavy = video.seconds > 0 && kbpsOf(video) > mostKbps(limits)
  return isHeavy ? 'live.media.err.videoStillTooBig' : null
}
