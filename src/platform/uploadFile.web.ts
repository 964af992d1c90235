import type { UploadFile } from './uploadFile.types'

/** A picked file has a blob or data address here. */
export const uploadFile: UploadFile = async (url, fileUri, headers) => {
  const file = await (await fetch(fileUri)).blob()
  const response = await fetch(url, { method: 'POST', headers, body: file })
  return { status: response.status, body: await response.text() }
}
