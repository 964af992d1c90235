import * as Clipboard from 'expo-clipboard'
import { useState } from 'react'
import { copyWithExpiry } from '../../platform/sensitiveClipboard'

export const SENSITIVE_CLIP_SECONDS = 60

/** Copies a secret and clears the clipboard later, unless it has changed. */
export async function copySensitive(secret: string) {
  if (copyWithExpiry(secret, SENSITIVE_CLIP_SECONDS)) return
  await Clipboard.setStringAsync(secret)
  setTimeout(async () => {
    try {
      if ((await Clipboard.getStringAsync()) === secret) await Clipboard.setStringAsync('')
    } catch {
      // Some systems don't allow reading the clipboard in the background.
    }
  }, SENSITIVE_CLIP_SECONDS * 1000)
}

/** State of a copy button, which shows for a moment that the secret was copied. */
export function useCopySensitive() {
  const [copied, setCopied] = useState<string>()
  async function copy(secret: string) {
    const isDone = await copySensitive(secret).then(
      () => true,
      () => false, // the button still offers to copy
    )
    if (!isDone) return
    setCopied(secret)
    setTimeout(() => setCopied((current) => (current === secret ? undefined : current)), 2000)
  }
  return { copied, copy }
}
