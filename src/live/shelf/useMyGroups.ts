import { useEffect } from 'react'
import { runsGroup } from '../../chat/store/groupRecords'
import { useChat } from '../../chat/store/useChat'

/** The groups I am in, those among them that I own or administer, and my chats with one person. */
export function useMyGroups() {
  const conversations = useChat((chat) => chat.conversations)
  useEffect(() => void useChat.getState().loadConversations(), [])
  const groups = conversations.filter(({ type }) => type === 'group')
  const friends = conversations.filter(({ type }) => type === 'single')
  return { groups, friends, managed: groups.filter(({ myRole }) => runsGroup(myRole)) }
}
