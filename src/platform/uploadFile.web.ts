/*
 * Reads the picked file into a blob and sends it as the raw body of an `XMLHttpRequest`, whose
 * events settle the returned promise. The signal covers both steps: first the reading, then the
 * request.
 */
import type { UploadFile } from './uploadFile.types'

/** In browsers, picked files have blob or data URLs. */
export const uploadFile: UploadFile = async (url, fileUri, headers, options = {}) => {
  const { method = 'POST', onProgress, signal } = options
  const file = await (await fetch(fileUri, { signal })).blob()
  // `fetch` does not report upload progress.
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open(method, url)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    // `total` is 0 while the length is unknown, and dividing by it would give no usable share.
    request.upload.onprogress = ({ loaded, total }) => total && onProgress?.(loaded / total)
    // This event also comes for statuses such as 404 or 500, so callers must check `status`.
    request.onload = () => resolve({ status: request.status, body: request.responseText })
    request.onerror = () => reject(new TypeError('The upload failed.'))
    // Has the same name as the error of an aborted `fetch`, so callers can treat both steps alike.
    request.onabort = () => reject(new DOMException('The upload was ended.', 'AbortError'))
    signal?.addEventListener('abort', () => request.abort())
    request.send(file)
  })
}
