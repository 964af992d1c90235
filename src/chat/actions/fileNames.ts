const pathOf = (address: string) => address.replace(/[?#].*$/, '')

/** Returns the file extension for a picture or video. */
export function mediaExtension(address: string, kind: 'image' | 'video'): string {
  const extension = /\.([a-z\d]{2,5})$/i.exec(pathOf(address))?.[1]
  return extension?.toLowerCase() ?? (kind === 'image' ? 'jpg' : 'mp4')
}

/** File systems limit names to 255 bytes, and a Chinese character has three. */
const MAX_LENGTH = 70

/** Returns a valid file name for the name that the sender chose. */
export function safeFileName(name: string | undefined, address: string): string {
  const original = name || pathOf(address).split('/').pop() || 'file'
  const safe = original.replace(/[/\\:*?"<>|\p{Cc}]/gu, '_')
  const letters = [...safe]
  if (letters.length <= MAX_LENGTH) return safe
  // Other apps need the extension to detect the type.
  const extension = /\.[^.]{1,10}$/.exec(safe)?.[0] ?? ''
  return letters.slice(0, MAX_LENGTH - extension.length).join('') + extension
}
