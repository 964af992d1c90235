import { deleteAsync } from 'expo-file-system/legacy'

/** Removes a temporary file of this app. */
export function discardFile(uri: string): void {
  // If this fails, the system deletes the file with the cache folder.
  deleteAsync(uri, { idempotent: true }).catch(() => {})
}
