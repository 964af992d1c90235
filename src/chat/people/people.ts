import { Im } from '../../api/im'
import { Social, type UserBrief } from '../../api/social'

/** Returns the name of a person, or an empty text. */
export const personName = ({ displayName, handle }: Partial<UserBrief>): string =>
  displayName || (handle ? `@${handle}` : '')

/** Returns whether a person matches a search by name or handle. */
export function personMatches({ displayName, handle }: Partial<UserBrief>, search: string) {
  const query = search.trim().toLowerCase()
  return [displayName, handle].some((name) => (name ?? '').toLowerCase().includes(query))
}

export const askFriends = async () => (await Im.friends()).friends ?? []

/** Loads the first hundred people whom the user follows. */
export async function followedPeople(): Promise<UserBrief[]> {
  const { profile } = await Social.profile()
  if (!profile?.handle) return []
  const { list = [] } = await Social.relations(profile.handle, 'following', 100, 0)
  return list
}

/** A selectable person or chat. */
export type Choice = {
  key: string
  name: string
  about?: string
  url?: string | null
  /** Undefined for a group. */
  person?: Partial<UserBrief>
  disabled?: boolean
}

/** `reason` says why the person can't be selected. */
export function personChoice(person: UserBrief, reason = ''): Choice {
  const { userId, displayName, handle } = person
  const name = [personName(person), reason].filter(Boolean).join(' · ')
  const about = displayName && handle ? `@${handle}` : undefined
  return { key: String(userId), name, about, person, disabled: !!reason }
}

/** Adds or removes a key, and keeps the order of selection. */
export const toggled = <Item>(chosen: readonly Item[], item: Item): Item[] =>
  chosen.includes(item) ? chosen.filter((each) => each !== item) : [...chosen, item]
