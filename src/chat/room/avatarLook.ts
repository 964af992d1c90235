const COLORS = [
  '#3B82F6',
  '#06B6D4',
  '#8B5CF6',
  '#F59E0B',
  '#10B981',
  '#EF4444',
  '#EC4899',
  '#3889ff',
] as const

/** What stands in for a picture: always the same colour and letter for the same name. */
export function avatarLook(name?: string | null): { color: string; letter: string } {
  const shown = (name || '?').trim()
  let hash = 0
  for (let i = 0; i < shown.length; i++) hash = (Math.imul(hash, 31) + shown.charCodeAt(i)) >>> 0
  const [first = '?'] = shown.replace(/^@/, '')
  return { color: COLORS[hash % COLORS.length] ?? COLORS[0], letter: first.toUpperCase() }
}
