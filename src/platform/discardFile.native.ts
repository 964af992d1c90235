import { deleteAsync } from 'expo-file-system/legacy'

/** Removes a temporary file of this app. */
export function discardFile(uri: string): void {
  // What stays behind goes when the system empties the cache folder.
  deleteAsync(uri, { idempotent: true }).catch(() => {})
}
