const pathOf = (address: string) => address.replace(/[?#].*$/, '')

/** Returns the file extension for a picture or video. */
export function mediaExtension(address: string, kind: 'image' | 'video'): string {
  const ending = /\.([a-z\d]{2,5})$/i.exec(pathOf(address))?.[1]
  return ending?.toLowerCase() ?? (kind === 'image' ? 'jpg' : 'mp4')
}

/** File systems limit names to 255 bytes, and a Chinese character has three. */
const MAX_LENGTH = 70

/** Returns a valid file name for the name that the sender chose. */
export function safeFileName(name: string | undefined, address: string): string {
  const given = name || pathOf(address).split('/').pop() || 'file'
  const safe = given.replace(/[/\\:*?"<>|\p{Cc}]/gu, '_')
  const letters = [...safe]
  if (letters.length <= MAX_LENGTH) return safe
  // Other apps need the extension to detect the type.
  const ending = /\.[^.]{1,10}$/.exec(safe)?.[0] ?? ''
  return letters.slice(0, MAX_LENGTH - ending.length).join('') + ending
}
