/*
 * Loads the video into an element that is never added to the page, seeks to the wanted time and
 * draws that frame on a canvas of the same size, which is saved as a JPEG.
 */
import type { VideoThumbnail } from './videoThumbnail.types'

export const videoThumbnail: VideoThumbnail = async (videoUri, atMs) => {
  const video = document.createElement('video')
  video.muted = true
  video.playsInline = true
  // Must be called before the step that causes the event, or the event could be missed. Also
  // rejects on an error, so that an unreadable file doesn't leave the caller waiting.
  const waitForEvent = (event: string) =>
    new Promise((resolve, reject) => {
      video.addEventListener(event, resolve, { once: true })
      video.addEventListener('error', () => reject(new Error('Could not read the video')), {
        once: true,
      })
    })

  const loaded = waitForEvent('loadeddata')
  video.src = videoUri
  await loaded
  // The time is converted to seconds: 1000 ms in a video of 0.4 s seeks to 0.4. An unknown
  // duration (NaN) counts as 0.
  const seeked = waitForEvent('seeked')
  // For shorter videos, browsers use the last frame.
  video.currentTime = Math.min(atMs / 1000, video.duration || 0)
  await seeked

  const canvas = document.createElement('canvas')
  canvas.width = video.videoWidth
  canvas.height = video.videoHeight
  canvas.getContext('2d')?.drawImage(video, 0, 0)
  // The blob is null if the canvas can't be encoded, for example because a side is 0.
  const picture = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', 0.8))
  if (!picture) throw new Error('Could not save the frame')
  return URL.createObjectURL(picture)
}
