/*
 * Sorts people into two sections, where a one-to-one chat outranks friendship and friendship
 * outranks following.
 */
import type { UserBrief } from '../../../api/social'
import type { Conversation } from '../../store/records'

/** Returns recent contacts, then friends and followed people, without duplicates. */
export function peopleToPick(
  conversations: readonly Conversation[],
  friends: readonly UserBrief[],
  followed: readonly UserBrief[],
) {
  const recent = conversations.flatMap(({ type, peer }) =>
    type === 'single' && peer ? [peer] : [],
  )
  const seen = new Set(recent.map(({ userId }) => userId))
  // The set grows during the filter, so a friend who is also followed is kept once, at the
  // friend's position.
  const contacts = [...friends, ...followed].filter(({ userId }) => {
    const isNew = !seen.has(userId)
    seen.add(userId)
    return isNew
  })
  return { recent, contacts }
}
