import { Social, type UserBrief } from '../../api/social'
import { useLoad } from '../../social/kit/useLoad'
import type { ListStatus } from './useFreshList'
import { useRested } from './useRested'

type Search = { users: UserBrief[]; status: ListStatus; retry: () => void }

/** The users whom a typed name finds. */
export function useUserSearch(text: string): Search {
  const words = useRested(text, 300)
  const { load, retry } = useLoad(words, async () =>
    words ? ((await Social.searchUsers(words)).users ?? []) : [],
  )
  const isTyping = words !== text.trim()
  return {
    users: !isTyping && load.status === 'ready' ? load.answer : [],
    status: isTyping ? 'loading' : load.status,
    retry,
  }
}
