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
  const histories = new Map<number, ReturnType<typeof coalesceLoads>>()
  const fetchingOlder = new Set<number>()
  let listLoaded = false
  /** The list as it was when the load under way began. */
  let before: Conversation[] = []

  const list = coalesceLoads(async () => {
    before = get().conversations
    const answer = await ask(Im.conversations)
    set({ listFailed: !answer?.conversations })
    if (!answer?.conversations) return scheduleRetry()
    listLoaded = true
    const conversations = mergeConversations(
      before,
      get().conversations,
      answer.conversations.map(mapConv),
    )
    set({ conversations })
    // Words may be taken back while this phone is off, so it keeps none of them.
    const nothing = { lastMsgPreview: null, lastMsgSender: null }
    const kept = conversations.map((each) => ({ ...each, ...nothing }))
    void writeCache(cacheKey.conversations, kept)
  })

  /** Takes over a page. Answers where it begins; 0 when the service has nothing older. */
  async function renew(convId: number, limit: number, before?: number): Promise<number> {
    const asked = get().msgs[convId] ?? []
    const { messages } = await Im.messages(convId, { beforeSeq: before, limit })
    if (!messages) throw new Error('no answer')
    const page = messages.map(mapMsg)
    const from = page.length < limit ? 0 : (firstSeq(page) ?? 0)
    const join = before === undefined ? mergeNewest : merge
    set(
      setMessages(convId, (held) =>
        join(withoutDeleted(held, asked, page, { from, before }), page),
      ),
    )
    return from
  }

  async function renewHistory(convId: number) {
    const tell = (history: ChatState['history']) => {
      if (get().activeConvId === convId) set({ history })
    }
    tell('loading')
    try {
      let from = await renew(convId, PAGE)
      tell('ready')
      retryNow()
      // However far up somebody reads, the place stays, and what is gone there goes.
      while ((firstSeq(get().msgs[convId]) ?? from) < from) {
        from = await renew(convId, OLDER_PAGE, from)
      }
    } catch (error) {
      const isOut = error instanceof ApiError && error.status === 404
      if (get().history === 'loading') tell(isOut ? 'closed' : 'failed')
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
      set({ _hydrated: true })
      const conversations = await ask(() => readCache<Conversation[]>(cacheKey.conversations))
      if (!Array.isArray(conversations) || listLoaded) return
      before = conversations
      set({ conversations })
    },

    loadConversations: list,

    loadHistory(convId) {
      const history = histories.get(convId) ?? coalesceLoads(() => renewHistory(convId))
      histories.set(convId, history)
      return history()
    },

    async loadMore(convId) {
      const beforeSeq = firstSeq(get().msgs[convId])
      if (fetchingOlder.has(convId) || beforeSeq === undefined || beforeSeq <= 1) return true
      fetchingOlder.add(convId)
      const answer = await ask(() => Im.messages(convId, { beforeSeq, limit: 30 }))
      fetchingOlder.delete(convId)
      // The page must lead up to what is held now, not to what was held when it was asked for.
      if (answer?.messages?.length && firstSeq(get().msgs[convId]) === beforeSeq) {
        set(addMessages(convId, answer.messages.map(mapMsg)))
      }
      return Boolean(answer?.messages)
    },

    async loadGroupLives(convId) {
      const answer = await ask(() => Im.groupLives(convId))
      if (!answer) return
      set(({ groupLives }) => ({ groupLives: { ...groupLives, [convId]: answer.lives ?? [] } }))
    },

    async loadBlocks() {
      const answer = await ask(Im.blocks)
      if (answer?.blocked) set({ blockedIds: answer.blocked.map(Number) })
    },

    async loadFriendReqCount() {
      const answer = await ask(Im.friendRequestCount)
      if (answer) set({ friendReqCount: Number(answer.count) || 0 })
    },
  } satisfies Partial<ChatActions>
}
