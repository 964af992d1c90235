import AsyncStorage from '@react-native-async-storage/async-storage'
import { cacheKey } from '../../account/sessionCache'
import { Im } from '../../api/im'
import { rememberTurn } from '../../api/sessionTurn'
import type { ChatActions, GetChat, SetChat } from './chatState'
import { addMessages, setMessages } from './conversationEdits'
import { firstSeq, mergeNewest } from './mergeMessages'
import { oneAtATime } from './oneAtATime'
import { type Conversation, mapConv, mapMsg } from './records'
import { renewList } from './renewList'

type Loads = Pick<
  ChatActions,
  | 'resync'
  | 'hydrate'
  | 'loadConversations'
  | 'loadHistory'
  | 'loadMore'
  | 'loadGroupLives'
  | 'loadBlocks'
  | 'loadFriendReqCount'
>

/**
 * The service's answer; null when there is none, or when somebody else is signed in by now. The
 * store then keeps what it has.
 */
export async function ask<T>(request: () => Promise<T>): Promise<T | null> {
  const isSameSession = rememberTurn()
  try {
    const answer = await request()
    return isSameSession() ? answer : null
  } catch {
    return null
  }
}

export function loads(set: SetChat, get: GetChat): Loads & { forget(): void } {
  const fetchingOlder = new Set<number>()
  let listLoaded = false
  /** The list as it was when the load under way began. */
  let before: Conversation[] = []

  const list = oneAtATime(async () => {
    before = get().conversations
    const isSameSession = rememberTurn()
    const answer = await ask(Im.conversations)
    if (!isSameSession()) return
    set({ listFailed: !answer?.conversations })
    if (!answer?.conversations) return
    listLoaded = true
    const conversations = renewList(before, get().conversations, answer.conversations.map(mapConv))
    set({ conversations })
    AsyncStorage.setItem(cacheKey.conversations, JSON.stringify(conversations)).catch(() => {})
  })

  return {
    forget() {
      list.forget()
      fetchingOlder.clear()
    },

    resync() {
      const { loadConversations, loadFriendReqCount, loadHistory, markRead, activeConvId } = get()
      void loadConversations()
      void loadFriendReqCount()
      if (activeConvId !== null) void loadHistory(activeConvId).then(() => markRead(activeConvId))
    },

    async hydrate() {
      if (get()._hydrated) return
      set({ _hydrated: true })
      const text = await ask(() => AsyncStorage.getItem(cacheKey.conversations))
      if (!text || listLoaded) return
      try {
        const conversations: Conversation[] = JSON.parse(text)
        if (!Array.isArray(conversations)) return
        before = conversations
        set({ conversations })
      } catch {
        // The service's list comes soon.
      }
    },

    loadConversations: list.run,

    async loadHistory(convId) {
      const answer = await ask(() => Im.messages(convId, { limit: 50 }))
      const page = answer?.messages?.map(mapMsg)
      if (page) set(setMessages(convId, (held) => mergeNewest(held, page)))
    },

    async loadMore(convId) {
      const beforeSeq = firstSeq(get().msgs[convId])
      if (fetchingOlder.has(convId) || beforeSeq === undefined || beforeSeq <= 1) return
      fetchingOlder.add(convId)
      const answer = await ask(() => Im.messages(convId, { beforeSeq, limit: 30 }))
      fetchingOlder.delete(convId)
      // The page must lead up to what is held now, not to what was held when it was asked for.
      if (!answer?.messages?.length || firstSeq(get().msgs[convId]) !== beforeSeq) return
      set(addMessages(convId, answer.messages.map(mapMsg)))
    },

    async loadGroupLives(convId) {
      const isSameSession = rememberTurn()
      const answer = await ask(() => Im.groupLives(convId))
      if (!isSameSession()) return
      set(({ groupLives }) => ({
        groupLives: {
          ...groupLives,
          [convId]: answer ? (answer.lives ?? []) : (groupLives[convId] ?? []),
        },
      }))
    },

    async loadBlocks() {
      const answer = await ask(Im.blocks)
      if (answer?.blocked) set({ blockedIds: answer.blocked.map(Number) })
    },

    async loadFriendReqCount() {
      const answer = await ask(Im.friendRequestCount)
      if (answer) set({ friendReqCount: Number(answer.count) || 0 })
    },
  }
}
