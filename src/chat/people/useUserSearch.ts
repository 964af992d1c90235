/*
 * Searches users once the typed text has come to rest.
 */
import { Social, type UserBrief } from '../../api/social'
import { type Load, useLoad } from '../../ui/useLoad'
import { useRested } from '../../ui/useRested'

type Search = { users: UserBrief[]; status: Load<unknown>['status']; retry: () => void }

/** The users whom a typed name finds. */
export function useUserSearch(text: string): Search {
  const words = useRested(text, 300)
  const { load, retry } = useLoad(words, async () =>
    words ? ((await Social.searchUsers(words)).users ?? []) : [],
  )
  // While the settled words differ from the trimmed input, the last answer belongs to older words.
  // It is hidden and the status is "loading". Empty words give an empty list without a request.
  const isTyping = words !== text.trim()
  return {
    users: !isTyping && load.status === 'ready' ? load.answer : [],
    status: isTyping ? 'loading' : load.status,
    retry,
  }
}
