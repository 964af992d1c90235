import * as Clipboard from 'expo-clipboard'
import { useState } from 'react'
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

/** For a button that says for a moment which secret it has copied. */
export function useCopySensitive() {
  const [copied, setCopied] = useState<string>()
  async function copy(secret: string) {
    const isDone = await copySensitive(secret).then(
      () => true,
      () => false, // the button goes on offering the copy
    )
    if (!isDone) return
    setCopied(secret)
    setTimeout(() => setCopied((now) => (now === secret ? undefined : now)), 2000)
  }
  return { copied, copy }
}
