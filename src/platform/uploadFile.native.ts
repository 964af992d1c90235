/*
 * Sends a local file as the raw body of a request, with expo-file-system.
 */
import { File, UploadType } from 'expo-file-system'
import type { UploadFile } from './uploadFile.types'

export const uploadFile: UploadFile = (url, fileUri, headers, options = {}) => {
  const { method = 'POST', onProgress, signal } = options
  return new File(fileUri).upload(url, {
    httpMethod: method,
    uploadType: UploadType.BINARY_CONTENT,
    headers,
    signal,
    onProgress: ({ bytesSent, totalBytes }) => {
      // Without a known total there is no share to report. 50 of 200 bytes give 0.25, and the
      // result is capped at 1.
      if (totalBytes > 0) onProgress?.(Math.min(1, bytesSent / totalBytes))
    },
  })
}
