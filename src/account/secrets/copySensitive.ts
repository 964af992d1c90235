import * as Clipboard from 'expo-clipboard'
import { copyWithExpiry } from '../../platform/sensitiveClipboard'

export const SENSITIVE_CLIP_SECONDS = 60

/** Copies a secret and takes it off the clipboard again, unless something else was copied since. */
export async function copySensitive(secret: string) {
  if (copyWithExpiry(secret, SENSITIVE_CLIP_SECONDS)) return
  await Clipboard.setStringAsync(secret)
  setTimeout(async () => {
    try {
      if ((await Clipboard.getStringAsync()) === secret) await Clipboard.setStringAsync('')
    } catch {
      // A clipboard that cannot be read now is the system's to clear.
    }
  }, SENSITIVE_CLIP_SECONDS * 1000)
}
