/*
 * Loads a profile, either another user's by handle or the signed-in user's own with valuation and
 * results, and brings both into one shape. The loaded answer is the only copy: setProfile and the
 * follow button change it in place instead of loading again. Following is shown first, then sent
 * to the service, and taken back if the request fails.
 */
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import {
  type PnlSummary,
  type ProfileStats,
  type ProfileValuation,
  Social,
  type SocialProfile,
} from '../../api/social'
import { useBusy } from '../../ui/useBusy'
import { useLoad } from '../../ui/useLoad'
import { useFeed } from '../kit/useFeed'

export type ShownProfile = {
  profile: SocialProfile
  valuation?: ProfileValuation
  /** The public data of another user. */
  stats?: ProfileStats
  /** The wallet address of another user. */
  address?: string
  /** The user's own results. */
  pnl?: PnlSummary
}

async function readProfile(handle?: string): Promise<ShownProfile> {
  // With a handle the array has one element, so pnl is undefined and the other fields of the
  // response pass through results. Without one, both requests run in parallel; a failed profile
  // fails the whole load, failed results don't.
  const [{ profile, ...results }, pnl] = handle
    ? [await Social.getProfile(handle)]
    : await Promise.all([
        Social.profile().then(({ profile, valuation }) => ({ profile, valuation })),
        Social.pnlMe().catch(() => undefined), // the profile is shown without it
      ])
  if (!profile) throw new Error('Could not load the profile: the response has none')
  return { profile, ...results, pnl }
}

/** Loads a profile. Without a handle, the signed-in user's own. */
export function useProfile(handle?: string) {
  // Part of the load key, because without a handle only the user id tells one account's profile
  // from another's.
  const userId = useSession(({ user }) => user?.id)
  const { load, retry, change } = useLoad(
    `${handle} ${userId}`,
    () => readProfile(handle),
    'profile',
  )
  const { busy, run } = useBusy()

  const setProfile = (profile: SocialProfile) => change((current) => ({ ...current, profile }))
  const showFollowing = (following: boolean) =>
    change((current) => ({ ...current, profile: withFollowing(current.profile, following) }))

  async function toggleFollow({ handle, following = false }: SocialProfile) {
    if (!requireLogin()) return
    showFollowing(!following)
    try {
      await (following ? Social.unfollow : Social.follow)({ handle })
      // Reached only after the service accepted the change, so the feed isn't told about a follow
      // that failed.
      useFeed.getState().followsChanged()
    } catch {
      // Takes the opposite step on the current answer instead of restoring a saved profile, which
      // would discard other changes made meanwhile. A count of 10 goes to 11 and back to 10.
      showFollowing(following) // the button shows the failure
    }
  }

  return {
    load,
    retry,
    setProfile,
    follow: { busy, toggle: (profile: SocialProfile) => run(() => toggleFollow(profile)) },
  }
}

/**
 * Moves the count along with the flag: from 10 to 11 or to 9. A missing count starts at 0, and the
 * result never falls below 0. The old flag isn't compared, so callers must pass a real change.
 */
function withFollowing(profile: SocialProfile, following: boolean): SocialProfile {
  const step = following ? 1 : -1
  return {
    ...profile,
    following,
    followerCount: Math.max(0, (profile.followerCount ?? 0) + step),
  }
}
