/*
 * Takes the frame with expo-video-thumbnails, at a time in milliseconds, and passes on only its
 * URI.
 */
import { getThumbnailAsync } from 'expo-video-thumbnails'
import type { VideoThumbnail } from './videoThumbnail.types'

export const videoThumbnail: VideoThumbnail = async (videoUri, time) =>
  (await getThumbnailAsync(videoUri, { time })).uri
