/*
 * Keeps a downloaded file as a blob behind an object URL, which the other methods take as the
 * file's URI.
 */
import { DownloadError } from './DownloadError'
import type { LocalFiles } from './localFiles.types'
import { saveAs } from './saveAs'

const read = async (url: string) => {
  const response = await fetch(url)
  if (response.status !== 200) throw new DownloadError(response.status)
  return response.blob()
}

export const localFiles: LocalFiles = {
  download: async (url) => URL.createObjectURL(await read(url)),

  async share(fileUri, { name }) {
    await saveAs(fileUri, name)
    return false
  },

  // Any failed read gives null, not only a missing file.
  sizeOf: (fileUri) =>
    read(fileUri).then(
      ({ size }) => size,
      () => null,
    ),
}
