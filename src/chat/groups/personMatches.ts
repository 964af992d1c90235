import type { UserBrief } from '../../api/social'

/** Whether a search finds a person by name or handle; a blank one finds everybody. */
export function personMatches({ displayName, handle }: Partial<UserBrief>, search: string) {
  const words = search.trim().toLowerCase()
  return [displayName, handle].some((name) => (name ?? '').toLowerCase().includes(words))
}
