/** Posts the bytes of a local file as they are. Any answer of the server is a result, no failure. */
export type UploadFile = (
  url: string,
  fileUri: string,
  headers: Record<string, string>,
) => Promise<{ status: number; body: string }>
