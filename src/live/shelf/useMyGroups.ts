import { useEffect } from 'react'
import { runsGroup } from '../../chat/store/groupRecords'
import { useChat } from '../../chat/store/useChat'

/** The groups I am in, and those among them that I own or administer. */
export function useMyGroups() {
  const conversations = useChat((chat) => chat.conversations)
  useEffect(() => void useChat.getState().loadConversations(), [])
  const groups = conversations.filter(({ type }) => type === 'group')
  return { groups, managed: groups.filter(({ myRole }) => runsGroup(myRole)) }
}
