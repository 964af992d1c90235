export type LocalFiles = {
  /** Downloads a URL into the cache. Returns the URI of the local file. */
  download(url: string, fileName: string): Promise<string>
  /**
   * Opens the share sheet for a local file. Returns false if the device has none. Browsers download the
   * file instead.
   */
  share(
    fileUri: string,
    details: { name: string; mimeType?: string; title?: string },
  ): Promise<boolean>
  /** Returns the size in bytes, or null if the file doesn't exist. */
  sizeOf(fileUri: string): Promise<number | null>
}
