const BACKGROUNDS = [
  '#E6F2FF',
  '#E3F7FF',
  '#EAF0FF',
  '#E0F4FF',
  '#EEF6FF',
  '#E8FBFF',
  '#F0F4FF',
  '#E4F9FF',
]

/** The same seed always gets the same background: 32-bit FNV-1a, read as a signed number. */
export function avatarBackground(seed: string): string {
  const text = seed || 'w'
  let hash = 0x811c9dc5
  for (let i = 0; i < text.length; i++) {
    hash = Math.imul(hash ^ text.charCodeAt(i), 0x01000193)
  }
  return BACKGROUNDS[Math.abs(hash) % BACKGROUNDS.length] as string
}
