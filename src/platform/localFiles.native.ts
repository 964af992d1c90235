/*
 * Downloads files into the cache, offers them to other apps and measures them. A download yields
 * the local URI that the other two methods take.
 */
import { cacheDirectory, deleteAsync, downloadAsync, getInfoAsync } from 'expo-file-system/legacy'
import { isAvailableAsync, shareAsync } from 'expo-sharing'
import { DownloadError } from './DownloadError'
import type { LocalFiles } from './localFiles.types'
import { showSystemSheet } from './transitions'

export const localFiles: LocalFiles = {
  async download(url, fileName) {
    const { status, uri } = await downloadAsync(
      url,
      `${cacheDirectory}${encodeURIComponent(fileName)}`,
    )
    // Only 200 counts: a 204 or 206 is deleted as well and ends in a DownloadError with that
    // status.
    if (status === 200) return uri
    // The file contains the server's error response.
    await deleteAsync(uri, { idempotent: true })
    throw new DownloadError(status)
  },

  async share(fileUri, { mimeType, title }) {
    if (!(await isAvailableAsync())) return false
    await showSystemSheet(() => shareAsync(fileUri, { mimeType, dialogTitle: title }), undefined)
    // True does not tell whether the user sent the file.
    return true
  },

  async sizeOf(fileUri) {
    const info = await getInfoAsync(fileUri)
    return info.exists ? info.size : null
  },
}
