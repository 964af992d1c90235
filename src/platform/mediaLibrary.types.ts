export type MediaKind = 'photo' | 'video'

export type LibraryItem = {
  id: string
  uri: string
  fileName: string
  width: number
  height: number
  /** Seconds; 0 for photos. */
  duration: number
}

type LibraryPage = { items: LibraryItem[]; endCursor?: string; hasNextPage: boolean }

/** The photos and videos of the device. */
export type MediaLibrary = {
  /** Asks for access if necessary. "limited": the user has selected the items that the app may read. */
  requestAccess(): Promise<'all' | 'limited' | 'none'>
  /** Newest first. */
  page(query: { kind: MediaKind; first: number; after?: string }): Promise<LibraryPage>
  /** Returns the item's file if it is on this device. Does not download it from iCloud. */
  localFile(item: LibraryItem): Promise<string | null>
  onChange(listener: () => void): () => void
  /** Lets the user change the selected items. Absent if the system has no dialog for it. */
  changeSelection?: (kind: MediaKind) => Promise<void>
  /** Asks for permission to add items. */
  maySave(): Promise<boolean>
  /** Adds a local file. Browsers need the name, because they download it. */
  save(fileUri: string, name: string): Promise<void>
}
