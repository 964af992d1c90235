/** A server refused a download. */
export class DownloadError extends Error {
  constructor(readonly status: number) {
    super(`The server answered ${status}.`)
  }
}
