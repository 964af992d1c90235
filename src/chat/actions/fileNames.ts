const pathOf = (address: string) => address.replace(/[?#].*$/, '')

/** The ending under which a picture or video is saved. */
export function mediaExtension(address: string, kind: 'image' | 'video'): string {
  const ending = /\.([a-z\d]{2,5})$/i.exec(pathOf(address))?.[1]
  return ending?.toLowerCase() ?? (kind === 'image' ? 'jpg' : 'mp4')
}

/** Systems refuse longer names, and a Chinese character counts three times. */
const MAX_LENGTH = 70

/** A name that every file system takes, whatever the sender called the file. */
export function safeFileName(name: string | undefined, address: string): string {
  const given = name || pathOf(address).split('/').pop() || 'file'
  const safe = given.replace(/[/\\:*?"<>|\p{Cc}]/gu, '_')
  const letters = [...safe]
  if (letters.length <= MAX_LENGTH) return safe
  // The ending tells other apps what the file is.
  const ending = /\.[^.]{1,10}$/.exec(safe)?.[0] ?? ''
  return letters.slice(0, MAX_LENGTH - ending.length).join('') + ending
}
