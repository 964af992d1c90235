const BACKGROUNDS = '#E6F2FF #E3F7FF #EAF0FF #E0F4FF #EEF6FF #E8FBFF #F0F4FF #E4F9FF'.split(' ')

/** From the top of the drop to its bottom. */
type Body = readonly [string, string, string]

const BODIES: readonly Body[] = [
  ['#0967F9', '#1399FA', '#1CCAFB'],
  ['#7A3FF2', '#9A6BFA', '#C3A4FF'],
  ['#E0457B', '#F2719C', '#FFA6BF'],
  ['#E8590C', '#FA8334', '#FFB673'],
  ['#0B8F6A', '#22B98C', '#73E0BC'],
  ['#C98A00', '#EBAE1E', '#FFD566'],
  ['#0A8CA8', '#22B5CE', '#7FE0EE'],
  ['#C93838', '#EB6257', '#FF9C8C'],
  ['#4B4FD9', '#7478F2', '#A9ACFF'],
  ['#5C8F0B', '#84B92B', '#B7DF6B'],
  ['#A33CC4', '#C465E0', '#E3A1F5'],
  ['#0F5E9C', '#3E8FCC', '#93C6EC'],
]

/** Hashes the seed with 32-bit FNV-1a, as a signed number. Never change it: avatars would change. */
export function avatarLook(seed: string): { background: string; body: Body } {
  const text = seed || 'w'
  let hash = 0x811c9dc5
  for (let i = 0; i < text.length; i++) {
    hash = Math.imul(hash ^ text.charCodeAt(i), 0x01000193)
  }
  return {
    background: BACKGROUNDS[Math.abs(hash) % BACKGROUNDS.length] as string,
    // The lowest digits have already determined the background.
    body: BODIES[(hash >>> 8) % BODIES.length] as Body,
  }
}
