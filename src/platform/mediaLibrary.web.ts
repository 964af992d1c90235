import { fake } from './fakes'
import type { LibraryItem, MediaKind, MediaLibrary } from './mediaLibrary.types'
import { saveAs } from './saveAs'

const listeners = new Set<() => void>()

// Browsers have no photo library: pages only get the files that the user picks. Tests can simulate one.
const device = fake('mediaLibrary', {
  access: 'all' as 'all' | 'limited' | 'none',
  photos: [] as LibraryItem[],
  videos: [] as LibraryItem[],
  /** The number of page loads that will fail. */
  failures: 0,
  selectionChanges: 0,
  change: () => {
    for (const listener of listeners) listener()
  },
})

export const mediaLibrary: MediaLibrary = {
  requestAccess: async () => device.access,

  async page({ kind, first, after }) {
    if (device.failures > 0) {
      device.failures -= 1
      throw new Error('Could not read the photo library')
    }
    const all = kind === 'video' ? device.videos : device.photos
    const start = Number(after ?? 0)
    const end = Math.min(start + first, all.length)
    return {
      items: all.slice(start, end),
      endCursor: String(end),
      hasNextPage: end < all.length,
    }
  },

  localFile: async (item) => item.uri,

  onChange(listener) {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  },

  async changeSelection(_kind: MediaKind) {
    device.selectionChanges += 1
  },

  maySave: async () => device.access !== 'none',

  /** Downloads the file instead. */
  save: saveAs,
}
