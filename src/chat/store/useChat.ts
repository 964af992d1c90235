import { AppState } from 'react-native'
import { create } from 'zustand'
import { useSession } from '../../account/session'
import { Im } from '../../api/im'
import { rememberTurn } from '../../api/sessionTurn'
import { getToken } from '../../api/transport'
import type { ChatFields, ChatState } from './chatState'
import { changeConversation, changeMessages, setMessages } from './conversationEdits'
import { ask, loads } from './loads'
import { lastSeq } from './mergeMessages'
import { oneAtATime } from './oneAtATime'
import { openImWs } from './openImWs'
import { frameReceiver } from './receiveFrame'
import { sends } from './sends'

const nothing: Omit<ChatFields, '_hydrated'> = {
  myId: null,
  wsStatus: 'closed',
  conversations: [],
  listFailed: false,
  msgs: {},
  groupLives: {},
  peerRead: {},
  typing: {},
  blockedIds: [],
  friendReqCount: 0,
  lastStartError: null,
  _ws: null,
  activeConvId: null,
  history: 'loading',
}

/** Everything the chat screens show: conversations, messages, and what the socket tells of them. */
export const useChat = create<ChatState>()((set, get) => {
  const { forget: forgetLoads, ...loadActions } = loads(set, get)
  const { forget: forgetSends, ...sendActions } = sends(set, get)
  const frames = frameReceiver(set, get)
  /** Somebody has wanted the socket; whoever signs in next gets it too. */
  let wanted = false
  let opening: object | null = null
  let watchesForeground = false

  /** By conversation: how far I have read and the service does not know yet. */
  const unreported = new Map<number, number>()
  // Many messages in a row are reported together.
  const reports = oneAtATime(async () => {
    const marks = [...unreported]
    unreported.clear()
    await Promise.all(marks.map(([convId, seq]) => ask(() => Im.read(convId, seq))))
  })

  function watchForeground() {
    if (watchesForeground) return
    watchesForeground = true
    AppState.addEventListener('change', (appState) => {
      if (appState === 'active' && get()._ws) get().resync()
    })
  }

  useSession.subscribe(({ user }, { user: before }) => {
    if (user === before) return
    get().stopWs()
    if (before && before.id !== user?.id) get().reset()
    // A renewed session has a new token.
    if (user && wanted) void get().initWs()
  })

  return {
    ...nothing,
    _hydrated: false,
    ...loadActions,
    ...sendActions,

    async initWs() {
      wanted = true
      if (get()._ws || opening) return
      const mine = {}
      opening = mine
      const token = await getToken().catch(() => null)
      // Another account's opening has taken its place.
      if (opening !== mine) return
      opening = null
      if (!token) return
      void get().loadBlocks()
      void get().loadFriendReqCount()
      watchForeground()
      const _ws = openImWs(token, {
        onStatus: (wsStatus) => set({ wsStatus }),
        onReady(myId) {
          set({ myId })
          get().resync()
          get().resend()
        },
        onEvent: frames.receive,
      })
      set({ _ws })
    },

    stopWs() {
      opening = null
      get()._ws?.close()
      set({ _ws: null })
    },

    reset() {
      get().stopWs()
      forgetLoads()
      forgetSends()
      frames.forget()
      reports.forget()
      unreported.clear()
      set(nothing)
    },

    setActiveConv: (activeConvId) => set({ activeConvId, history: 'loading' }),

    async markRead(convId) {
      const known = get().conversations.find((each) => each.convId === convId)
      const seq = Math.max(lastSeq(get().msgs[convId]), known?.lastSeq ?? 0)
      if (known?.unread) set(changeConversation(convId, { unread: 0 }))
      if (seq === 0) return
      unreported.set(convId, seq)
      await reports.run()
    },

    async recall(convId, messageId) {
      const done = await ask(() => Im.recall(convId, messageId).then(() => true))
      const isIt = ({ id }: { id?: number }) => id === messageId
      if (done) set(changeMessages(convId, isIt, { type: 'recall', body: null }))
    },

    hideLocal(convId, messageId, clientMsgId) {
      const isIt = (message: { id?: number; clientMsgId: string }) =>
        (messageId !== undefined && message.id === messageId) ||
        (Boolean(clientMsgId) && message.clientMsgId === clientMsgId)
      set(changeMessages(convId, isIt, { moderated: true, body: null }))
    },

    async clearHistory(convId) {
      const isDone = await ask(() => Im.clearHistory(convId).then(() => true))
      if (!isDone) return false
      set(setMessages(convId, () => []))
      void get().loadConversations()
      return true
    },

    async pin(convId, pinned) {
      set(changeConversation(convId, { pinned }))
      await ask(() => Im.pin(convId, pinned))
      await get().loadConversations()
    },

    async mute(convId, muted) {
      set(changeConversation(convId, { muted }))
      await ask(() => Im.mute(convId, muted))
    },

    // A block counts here even when the service cannot be reached.
    async blockUser(userId) {
      const isSameSession = rememberTurn()
      const isDone = await ask(() => Im.block(userId).then(() => true))
      if (!isSameSession()) return false
      set(({ blockedIds }) => ({
        blockedIds: blockedIds.includes(userId) ? blockedIds : [...blockedIds, userId],
      }))
      return isDone === true
    },

    async unblockUser(userId) {
      const isSameSession = rememberTurn()
      const isDone = await ask(() => Im.unblock(userId).then(() => true))
      if (!isSameSession()) return false
      set(({ blockedIds }) => ({ blockedIds: blockedIds.filter((id) => id !== userId) }))
      return isDone === true
    },

    async startChat({ userId, handle }) {
      const isSameSession = rememberTurn()
      set({ lastStartError: null })
      try {
        const { convId } = await Im.createConversation({
          type: 'single',
          peerUserId: userId,
          peerHandle: handle,
        })
        if (!convId || !isSameSession()) return null
        void get().loadConversations()
        return Number(convId)
      } catch (error) {
        const message = error instanceof Error ? error.message : ''
        if (isSameSession()) set({ lastStartError: message || null })
        return null
      }
    },

    totalUnread: () =>
      get().conversations.reduce((sum, { muted, unread }) => sum + (muted ? 0 : unread), 0),
  }
})
