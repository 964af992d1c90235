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
  /** "limited": the user lets the app see some items only. Asks when that is still open. */
  requestAccess(): Promise<'all' | 'limited' | 'none'>
  /** Newest first. */
  page(query: { kind: MediaKind; first: number; after?: string }): Promise<LibraryPage>
  /** The item's file on this device, if it has one; does not download it from a cloud. */
  localFile(item: LibraryItem): Promise<string | null>
  onChange(listener: () => void): () => void
  /** Lets the user change which items the app may see; absent where the system has no such dialog. */
  changeSelection?: (kind: MediaKind) => Promise<void>
  /** Asks for leave to add items. */
  maySave(): Promise<boolean>
  /** Adds a local file. The name is for systems where a library is a folder of files. */
  save(fileUri: string, name: string): Promise<void>
}
