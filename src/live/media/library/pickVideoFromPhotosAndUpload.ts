/*
 * Takes a video from the photo library to the user's media library. It is sent as it is if its
 * format, size and bit rate allow that; otherwise it is compressed to a new file, measured again
 * and sent. Both ways go through the same inner upload, which checks the limits first.
 */
import type { MediaItem, PlayerConfig } from '../../../api/live'
import { pickFromLibrary } from '../../../media/pickFromLibrary'
import { discardFile } from '../../../platform/discardFile'
import { videoFile } from '../../../platform/videoFile'
import { uploadName, withoutExt } from './fileNames'
import { MediaFlowError } from './MediaFlowError'
import { type Flow, startFlow } from './startFlow'
import { type FlowProgress, fileSize, uploadToLibrary } from './uploadToLibrary'
import { fitsUncompressed, videoRefusal } from './videoLimits'

const COMPRESSED = { longestSide: 1280, bitrate: 1_500_000 }

/** Uploads a video from the photo library, compressed if it is too large. */
export const pickVideoFromPhotosAndUpload = (
  progress: FlowProgress,
  limits: PlayerConfig['limits'],
): Flow<MediaItem> =>
  startFlow(async (signal) => {
    const picked = await pick()
    if (!picked) return null
    // Size and length are 0 if neither the picker nor the file gives them. A length of 0 makes the
    // bit rate infinite, so such a video is compressed.
    const video = {
      uri: picked.uri,
      name: uploadName('video', { ...picked, name: picked.fileName }),
      size: await fileSize(picked.uri, picked.fileSize),
      seconds: picked.duration || (await secondsOf(picked.uri)),
    }
    if (signal.aborted) return null

    if (fitsUncompressed(video, limits)) return upload(video)
    progress.onCompress?.(0)
    const uri = await videoFile
      .compress(video.uri, {
        ...COMPRESSED,
        // Late reports after a cancel are dropped, and the others are held within 0 to 1.
        onProgress: (part) => {
          if (!signal.aborted) progress.onCompress?.(Math.min(1, Math.max(0, part)))
        },
        signal,
      })
      .catch(() => {
        throw new MediaFlowError('live.media.err.compressFailed')
      })
    try {
      // The await keeps the compressed file until the upload has ended; without it, the finally
      // block would discard the file at once.
      return await upload({
        uri,
        name: `${withoutExt(video.name)}.mp4`,
        size: await fileSize(uri),
        seconds: video.seconds || (await secondsOf(uri)),
      })
    } finally {
      discardFile(uri)
    }

    async function upload(file: typeof video) {
      const refusal = videoRefusal(file, limits)
      if (refusal) throw new MediaFlowError(refusal)
      if (!signal.aborted) progress.onUploadStart?.()
      return uploadToLibrary('video', file, progress, signal)
    }
  })

async function pick() {
  const result = await pickFromLibrary({ mediaType: 'video' }).catch(() => null)
  // A failed picker call is reported like a denied permission; other outcomes without a video end
  // the flow quietly.
  if (!result || result.status === 'denied') {
    throw new MediaFlowError('live.media.err.photosDenied')
  }
  return result.status === 'ok' ? result.assets[0] : undefined
}

const secondsOf = (uri: string) => videoFile.seconds(uri).catch(() => 0)
