type VideoCompression = {
  /** Pixels. */
  longestSide: number
  /** Bits per second. */
  bitrate: number
  /** Progress from 0 to 1. */
  onProgress: (part: number) => void
  /** Aborts the compression, which then rejects. */
  signal: AbortSignal
}

export type VideoFile = {
  /** Returns the duration of a local video. */
  seconds(uri: string): Promise<number>
  /** Writes a smaller copy and returns its URI. */
  compress(uri: string, options: VideoCompression): Promise<string>
}
