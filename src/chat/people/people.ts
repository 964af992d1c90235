import { Im } from '../../api/im'
import { Social, type UserBrief } from '../../api/social'

/** What a person is called; empty for one who has no name at all. */
export const personName = ({ displayName, handle }: Partial<UserBrief>): string =>
  displayName || (handle ? `@${handle}` : '')

/** Whether a search finds a person by name or handle; a blank one finds everybody. */
export function personMatches({ displayName, handle }: Partial<UserBrief>, search: string) {
  const words = search.trim().toLowerCase()
  return [displayName, handle].some((name) => (name ?? '').toLowerCase().includes(words))
}

export const askFriends = async () => (await Im.friends()).friends ?? []

/** Whom the user follows, the first hundred. */
export async function followedPeople(): Promise<UserBrief[]> {
  const { profile } = await Social.profile()
  if (!profile?.handle) return []
  const { list = [] } = await Social.relations(profile.handle, 'following', 100, 0)
  return list
}

/** A person or a chat to choose. */
export type Choice = {
  key: string
  name: string
  about?: string
  url?: string | null
  /** Missing for a group. */
  person?: Partial<UserBrief>
  disabled?: boolean
}

/** `reason`: why this one cannot be chosen. */
export function personChoice(person: UserBrief, reason = ''): Choice {
  const { userId, displayName, handle } = person
  const name = [personName(person), reason].filter(Boolean).join(' · ')
  const about = displayName && handle ? `@${handle}` : undefined
  return { key: String(userId), name, about, person, disabled: !!reason }
}

/** The list with one more or one less, in the order in which they were chosen. */
export const toggled = <Item>(chosen: readonly Item[], item: Item): Item[] =>
  chosen.includes(item) ? chosen.filter((each) => each !== item) : [...chosen, item]
