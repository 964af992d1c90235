import { File, UploadType } from 'expo-file-system'
import type { UploadFile } from './uploadFile.types'

export const uploadFile: UploadFile = (url, fileUri, headers) =>
  new File(fileUri).upload(url, {
    httpMethod: 'POST',
    uploadType: UploadType.BINARY_CONTENT,
    headers,
  })
