/*
 * Reads the duration of videos and compresses them with react-native-compressor, which both
 * methods load through `compressor`.
 */
import type { VideoFile } from './videoFile.types'

// Imported when the user picks the first video.
const compressor = () => import('react-native-compressor')

export const videoFile: VideoFile = {
  seconds: async (uri) => (await (await compressor()).getVideoMetaData(uri)).duration,

  async compress(uri, { longestSide, bitrate, onProgress, signal }) {
    const { Video } = await compressor()
    // The signal may have been aborted during the import. It would not fire again for the listener
    // added below.
    if (signal.aborted) throw new Error('Compression stopped')
    const smaller = await Video.compress(
      uri,
      {
        compressionMethod: 'manual',
        maxSize: longestSide,
        bitrate,
        progressDivider: 2,
        getCancellationId: (id) =>
          signal.addEventListener('abort', () => Video.cancelCompression(id)),
      },
      onProgress,
    )
    return smaller.startsWith('/') ? `file://${smaller}` : smaller
  },
}
