type VideoCompression = {
  /** Pixels. */
  longestSide: number
  /** Bits a second. */
  bitrate: number
  /** The part that is done, 0 to 1. */
  onProgress: (part: number) => void
  /** Ends the compression, which then fails. */
  signal: AbortSignal
}

export type VideoFile = {
  /** The length of a local video. */
  seconds(uri: string): Promise<number>
  /** Writes a smaller copy and answers its address. */
  compress(uri: string, options: VideoCompression): Promise<string>
}
