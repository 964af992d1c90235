type Size = { width: number; height: number }

/** Returns the size in the chat of a picture or video with w by h pixels. */
export function mediaSize({ w, h }: { w?: number; h?: number }): Size {
  if (!w || !h) return { width: 200, height: 200 }
  const ratio = w / h
  return ratio >= 1
    ? { width: 210, height: Math.max(96, Math.round(210 / ratio)) }
    : { width: Math.max(96, Math.round(264 * ratio)), height: 264 }
}

/** Shortens a file name, but keeps its extension. */
export function fileNameText(name: string): string {
  const letters = [...name.replace(/\s+/g, ' ')]
  if (letters.length <= 36) return letters.join('')
  return `${letters.slice(0, 22).join('')}…${letters.slice(-12).join('')}`
}

export function fileSizeText(bytes?: number): string {
  if (!bytes || bytes < 0) return ''
  if (bytes < 1024) return `${bytes} B`
  if (bytes < 1024 ** 2) return `${Math.round(bytes / 1024)} KB`
  return `${(bytes / 1024 ** 2).toFixed(1)} MB`
}
