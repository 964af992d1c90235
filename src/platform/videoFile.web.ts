/*
 * Measures and compresses videos in the browser with mediabunny. Both methods get their input from
 * `open` and must dispose of it themselves, whether they succeed or fail.
 */
import type { VideoFile } from './videoFile.types'

/** In browsers, picked files have blob URLs. */
async function open(uri: string) {
  // Imported when the user picks the first video.
  const tools = await import('mediabunny')
  const source = new tools.BlobSource(await (await fetch(uri)).blob())
  return { tools, input: new tools.Input({ source, formats: [tools.MP4, tools.QTFF, tools.WEBM] }) }
}

export const videoFile: VideoFile = {
  async seconds(uri) {
    const { input } = await open(uri)
    return input.computeDuration().finally(() => input.dispose())
  },

  async compress(uri, { longestSide, bitrate, onProgress, signal }) {
    const { tools, input } = await open(uri)
    try {
      const track = await input.getPrimaryVideoTrack()
      if (!track) throw new Error('Expected a file with a video track')
      // The display size includes the rotation, so a video recorded upright counts as tall.
      const width = await track.getDisplayWidth()
      const height = await track.getDisplayHeight()
      // Never enlarges: with a limit of 1280, a video of 1920 × 1080 becomes 1280 × 720, while one
      // of 640 × 480 keeps its size.
      const longest = Math.min(longestSide, Math.max(width, height))
      const target = new tools.BufferTarget()
      // `forceTranscode` encodes the video again even where its data could be copied, so that the
      // bitrate takes effect.
      const conversion = await tools.Conversion.init({
        input,
        output: new tools.Output({ format: new tools.Mp4OutputFormat(), target }),
        // The other side scales with it.
        video: {
          [width > height ? 'width' : 'height']: longest,
          quality: new tools.Quality({ bitrate }),
          forceTranscode: true,
        },
      })
      // An abort during the steps above would not reach the listener that is added next.
      if (signal.aborted) throw new Error('Compression stopped')
      signal.addEventListener('abort', () => void conversion.cancel())
      conversion.onProgress = onProgress
      // Fills `target`, whose buffer is null until the output is complete.
      await conversion.execute()
      return URL.createObjectURL(new Blob([target.buffer ?? ''], { type: 'video/mp4' }))
    } finally {
      input.dispose()
    }
  },
}
