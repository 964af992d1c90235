import { useEffect } from 'react'
import { canManageGroup } from '../../chat/store/groupRecords'
import { useChat } from '../../chat/store/useChat'

/** Returns the user's groups, those that they manage, and their direct chats. */
export function useMyGroups() {
  const conversations = useChat((chat) => chat.conversations)
  useEffect(() => void useChat.getState().loadConversations(), [])
  const groups = conversations.filter(({ type }) => type === 'group')
  const friends = conversations.filter(({ type }) => type === 'single')
  return { groups, friends, managed: groups.filter(({ myRole }) => canManageGroup(myRole)) }
}
