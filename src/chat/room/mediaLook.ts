type Size = { width: number; height: number }

/** How large a picture or a video of w by h pixels stands in the chat. */
export function mediaSize({ w, h }: { w?: number; h?: number }): Size {
  if (!w || !h) return { width: 200, height: 200 }
  const ratio = w / h
  return ratio >= 1
    ? { width: 210, height: Math.max(96, Math.round(210 / ratio)) }
    : { width: Math.max(96, Math.round(264 * ratio)), height: 264 }
}

export function fileSizeText(bytes?: number): string {
  if (!bytes || bytes < 0) return ''
  if (bytes < 1024) return `${bytes} B`
  if (bytes < 1024 ** 2) return `${Math.round(bytes / 1024)} KB`
  return `${(bytes / 1024 ** 2).toFixed(1)} MB`
}
