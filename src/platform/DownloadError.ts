/** A server did not hand out a file. */
export class DownloadError extends Error {
  constructor(readonly status: number) {
    super(`The server answered ${status}.`)
  }
}
