type UploadOptions = {
  method?: 'POST' | 'PUT'
  /** The part that is there, 0 to 1. */
  onProgress?: (part: number) => void
  /** Ends the upload, which then fails. */
  signal?: AbortSignal
}

/** Sends the bytes of a local file as they are. Any answer of the server is a result, no failure. */
export type UploadFile = (
  url: string,
  fileUri: string,
  headers: Record<string, string>,
  options?: UploadOptions,
) => Promise<{ status: number; body: string }>
