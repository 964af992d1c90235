import { Social, type UserBrief } from '../../api/social'

/** Whom the user follows, the first hundred. */
export async function followedPeople(): Promise<UserBrief[]> {
  const { profile } = await Social.profile()
  if (!profile?.handle) return []
  const { list = [] } = await Social.relations(profile.handle, 'following', 100, 0)
  return list
}
