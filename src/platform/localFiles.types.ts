export type LocalFiles = {
  /** Downloads a web address into the cache. Answers the address of the local file. */
  download(url: string, fileName: string): Promise<string>
  /**
   * Offers a local file to other apps. Answers false where there is no such dialog; a browser puts
   * the file into its download folder instead.
   */
  share(
    fileUri: string,
    details: { name: string; mimeType?: string; title?: string },
  ): Promise<boolean>
  /** In bytes; null when there is no such file. */
  sizeOf(fileUri: string): Promise<number | null>
}
