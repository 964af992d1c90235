/*
 * Loads the conversation list, message histories and small counts from the service into the store,
 * and fills the list from the device's cache until the service has answered. The list and each
 * history run one load at a time, so calls during a load share the next one. The state can change
 * while a request runs, so the list and the histories compare a snapshot from its start with the
 * current store before they merge. When the list or a history fails to load, a retry is scheduled.
 */
import { cacheKey } from '../../account/sessionCache'
import { ApiError } from '../../api/ApiError'
import { Im } from '../../api/im'
import { readCache, writeCache } from '../../platform/cache'
import { useRp } from '../../redpacket/packets/useRp'
import type { ChatActions, ChatState } from './chatState'
import { coalesceLoads } from './coalesceLoads'
import { addMessages, setMessages } from './conversationEdits'
import { mergeConversations } from './mergeConversations'
import { firstSeq, merge, mergeNewest, withoutDeleted } from './mergeMessages'
import { type Conversation, mapConv, mapMsg } from './records'
import { retryNow, scheduleRetry } from './retry'
import type { SessionScope } from './sessionScope'

const PAGE = 50
const OLDER_PAGE = 100

export function loads({ set, get, ask }: SessionScope) {
  // Each conversation has its own single flight, so opening one chat doesn't wait for the history
  // of another.
  const histories = new Map<number, ReturnType<typeof coalesceLoads>>()
  const fetchingOlder = new Set<number>()
  // Set by the first list from the service. A cache read that finishes later must not replace that
  // list.
  let listLoaded = false
  /** The list when the current load began. */
  let before: Conversation[] = []

  const list = coalesceLoads(async () => {
    // mergeConversations compares objects by identity with this snapshot: a conversation that was
    // replaced during the request counts as changed here, and wins unless the service's lastSeq is
    // higher.
    before = get().conversations
    const response = await ask(Im.conversations)
    set({ listFailed: !response?.conversations })
    if (!response?.conversations) return scheduleRetry()
    listLoaded = true
    const conversations = mergeConversations(
      before,
      get().conversations,
      response.conversations.map(mapConv),
    )
    set({ conversations })
    // Messages may be recalled while this device is offline, so the cache holds no text.
    const withoutText = { lastMsgPreview: null, lastMsgSender: null }
    const cached = conversations.map((each) => ({ ...each, ...withoutText }))
    void writeCache(cacheKey.conversations, cached)
  })

  /** Loads a page, and returns the position of its first message, or 0 if there is nothing older. */
  async function reloadPage(convId: number, limit: number, before?: number): Promise<number> {
    // Only messages known before the request can count as deleted. One that arrives during the
    // request may be absent from the page and still exist.
    const atRequest = get().msgs[convId] ?? []
    const { messages } = await Im.messages(convId, { beforeSeq: before, limit })
    if (!messages) throw new Error('Could not load messages: the response has none')
    const page = messages.map(mapMsg)
    // A page shorter than the limit reaches the start of the conversation and covers it from 0. If
    // 20 of 50 messages come back, starting at 5, stored messages before 5 were deleted too.
    const from = page.length < limit ? 0 : (firstSeq(page) ?? 0)
    const join = before === undefined ? mergeNewest : merge
    set(
      setMessages(convId, (current) =>
        join(withoutDeleted(current, atRequest, page, { from, before }), page),
      ),
    )
    return from
  }

  async function reloadHistory(convId: number) {
    // The store has one history state, for the open conversation. The user may have switched
    // during the load, and a result for another conversation must not change it.
    const setHistory = (history: ChatState['history']) => {
      if (get().activeConvId === convId) set({ history })
    }
    setHistory('loading')
    try {
      let from = await reloadPage(convId, PAGE)
      setHistory('ready')
      retryNow()
      // Also reloads the older pages in the store, to remove messages deleted there.
      while ((firstSeq(get().msgs[convId]) ?? from) < from) {
        // With messages 1 to 209 in the store, the newest page starts at 160, the next at 60, and
        // the last has only 59 messages, so from becomes 0 and the loop ends.
        from = await reloadPage(convId, OLDER_PAGE, from)
      }
    } catch (error) {
      const hasLeft = error instanceof ApiError && error.status === 404
      // After the newest page has set the state to ready, a failure in an older page leaves the
      // messages on screen. A 404 means that the user no longer has access.
      if (get().history === 'loading') setHistory(hasLeft ? 'closed' : 'failed')
      scheduleRetry()
    }
  }

  return {
    resync() {
      const { activeConvId } = get()
      void get().loadConversations()
      void get().loadBlocks()
      void get().loadFriendReqCount()
      if (activeConvId !== null) void get().loadHistory(activeConvId)
      useRp.getState().renewCards()
      retryNow()
    },

    async hydrate() {
      if (get()._hydrated) return
      // Set before the cache is read, so that a second call during the read returns at once.
      set({ _hydrated: true })
      const conversations = await ask(() => readCache<Conversation[]>(cacheKey.conversations))
      if (!Array.isArray(conversations) || listLoaded) return
      // A list request may already be running with an empty snapshot. Without this line the cached
      // conversations would count as changed during it, and their empty previews would win over
      // the service's at an equal lastSeq.
      before = conversations
      set({ conversations })
    },

    loadConversations: list,

    loadHistory(convId) {
      const history = histories.get(convId) ?? coalesceLoads(() => reloadHistory(convId))
      histories.set(convId, history)
      return history()
    },

    async loadMore(convId) {
      const beforeSeq = firstSeq(get().msgs[convId])
      // Returns true without a request if one is running, no sent message is loaded, or the first
      // position is already 1.
      if (fetchingOlder.has(convId) || beforeSeq === undefined || beforeSeq <= 1) return true
      fetchingOlder.add(convId)
      const response = await ask(() => Im.messages(convId, { beforeSeq, limit: 30 }))
      fetchingOlder.delete(convId)
      // The messages in the store may have changed since the request. A page with a gap is dropped.
      if (response?.messages?.length && firstSeq(get().msgs[convId]) === beforeSeq) {
        set(addMessages(convId, response.messages.map(mapMsg)))
      }
      // An empty page still counts as success. The result is false only if the response has no
      // message list.
      return Boolean(response?.messages)
    },

    async loadGroupLives(convId) {
      const response = await ask(() => Im.groupLives(convId))
      if (!response) return
      set(({ groupLives }) => ({ groupLives: { ...groupLives, [convId]: response.lives ?? [] } }))
    },

    async loadBlocks() {
      const response = await ask(Im.blocks)
      if (response?.blocked) set({ blockedIds: response.blocked.map(Number) })
    },

    async loadFriendReqCount() {
      const response = await ask(Im.friendRequestCount)
      if (response) set({ friendReqCount: Number(response.count) || 0 })
    },
  } satisfies Partial<ChatActions>
}
