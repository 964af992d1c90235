/*
 * Serves the device's photos and videos page by page and saves new files among them. A caller asks
 * for access, then passes each page's endCursor back as `after` to get the next one. Reading and
 * saving ask for separate permissions.
 */
import * as Library from 'expo-media-library/legacy'
import { Platform } from 'react-native'
import type { MediaLibrary } from './mediaLibrary.types'
import { showSystemSheet } from './transitions'

export const mediaLibrary: MediaLibrary = {
  async requestAccess() {
    // The system's picker on Android needs no permission.
    if (Platform.OS === 'android') return 'all'
    const result = await Library.requestPermissionsAsync(false, ['photo', 'video'])
    // Limited access also counts as granted, so it has to be told apart before `granted` is read.
    if (result.accessPrivileges === 'limited') return 'limited'
    return result.granted ? 'all' : 'none'
  },

  async page({ kind, first, after }) {
    const { assets, endCursor, hasNextPage } = await Library.getAssetsAsync({
      first,
      after,
      mediaType: kind,
      sortBy: [[Library.SortBy.creationTime, false]],
    })
    const items = assets.map(({ id, uri, filename, width, height, duration }) => ({
      id,
      uri,
      fileName: filename,
      width,
      height,
      duration,
    }))
    return { items, endCursor, hasNextPage }
  },

  async localFile({ id }) {
    const info = await Library.getAssetInfoAsync(id, { shouldDownloadFromNetwork: false })
    return info.localUri ?? null
  },

  onChange(listener) {
    const subscription = Library.addListener(listener)
    return () => subscription.remove()
  },

  changeSelection: (kind) =>
    showSystemSheet(() => Library.presentPermissionsPickerAsync([kind]), undefined),

  maySave: async () => (await Library.requestPermissionsAsync(true)).granted,

  async save(fileUri) {
    // The second way runs only when the first fails; if it fails too, the caller gets its error.
    await Library.saveToLibraryAsync(fileUri).catch(() => Library.createAssetAsync(fileUri))
  },
}
