type UploadOptions = {
  method?: 'POST' | 'PUT'
  /** Progress from 0 to 1. */
  onProgress?: (part: number) => void
  /** Aborts the upload, which then rejects. */
  signal?: AbortSignal
}

/** Uploads a local file. Resolves for every HTTP status. */
export type UploadFile = (
  url: string,
  fileUri: string,
  headers: Record<string, string>,
  options?: UploadOptions,
) => Promise<{ status: number; body: string }>
