/*
 * Holds the chat state in a zustand store and ties it to the signed-in session, the chat socket
 * and the messages saved on the device. The actions are built around a session scope and are
 * replaced when the session changes, while the data stays unless another account takes over.
 * Screens call initWs, which fetches a token and loads the saved messages before it opens the
 * socket; incoming events then go to the frame receiver. Work that did not get through, such as
 * unsent messages, read receipts or a failed list, is picked up again by catchUp, which is
 * registered as a retry.
 */
import { AppState } from 'react-native'
import { create } from 'zustand'
import { useSession } from '../../account/session'
import { cacheKey } from '../../account/sessionCache'
import { ApiError } from '../../api/ApiError'
import { Im } from '../../api/im'
import { onSessionChange } from '../../api/sessionGuard'
import { getToken } from '../../api/transport'
import type { ChatActions, ChatFields, ChatState } from './chatState'
import { coalesceLoads } from './coalesceLoads'
import {
  addMessages,
  changeConversation,
  changeMessages,
  chatOf,
  setMessages,
} from './conversationEdits'
import { loads } from './loads'
import { openImWs } from './openImWs'
import { persistedItems } from './persistedItems'
import { frameReceiver } from './receiveFrame'
import type { ChatMessage } from './records'
import { addRetry, scheduleRetry } from './retry'
import { isUnsent, sends } from './sends'
import { type SessionScope, sessionScope } from './sessionScope'
import { unreadIn } from './unreadIn'

/**
 * Leaves out _hydrated because reset merges this object into the store, so that flag survives a
 * change of account.
 */
const emptyState: Omit<ChatFields, '_hydrated'> = {
  myId: null,
  wsStatus: 'closed',
  conversations: [],
  listFailed: false,
  msgs: {},
  groupLives: {},
  groupChanges: {},
  goneUpTo: {},
  peerRead: {},
  typing: {},
  blockedIds: [],
  friendReqCount: 0,
  lastStartError: null,
  _ws: null,
  activeConvId: null,
  history: 'loading',
}

/** Conversations, messages and the state of the chat socket, for all chat screens. */
export const useChat = create<ChatState>()((set, get) => {
  /** Stays true after the first screen has opened the socket: the next account gets one, too. */
  let isSocketWanted = false
  // Each call gives the actions a new scope and their own empty receipt maps and opening marker,
  // so nothing of that carries over between sessions.
  const newActions = () =>
    actions(sessionScope(set, get), () => {
      // Checked before the flag is set, so repeated initWs calls add the AppState listener just
      // once.
      if (!isSocketWanted) watchForeground()
      isSocketWanted = true
    })

  function watchForeground() {
    AppState.addEventListener('change', (appState) => {
      if (appState === 'active' && get()._ws) get().resync()
    })
  }

  // Swaps in actions for the new session but keeps the messages. A pending message without a seq
  // becomes failed, while one that has a seq just stops being pending.
  onSessionChange(() =>
    set(({ msgs }) => ({ ...newActions(), msgs: withoutPending(msgs), typing: {} })),
  )

  useSession.subscribe(({ user }, { user: before }) => {
    if (user === before) return
    // Runs for a renewed session of the same account too, because the open socket was given the
    // old token.
    get().stopWs()
    if (before && before.id !== user?.id) {
      // Must come before reset: reset empties msgs, and the subscription to the store then calls
      // unsent.keep with an empty record.
      unsent.leave()
      get().reset()
    }
    // A renewed session has a new token.
    if (user && isSocketWanted) void get().initWs()
  })

  return { ...emptyState, _hydrated: false, ...newActions() }
})

/** Keeps unsent messages on the device, so that they are sent after a restart. */
const unsent = persistedItems<ChatMessage>(cacheKey.chatUnsent, (saved) => {
  // A saved copy may have been pending when the app stopped, but no request for it is running now,
  // so it comes back as failed.
  for (const copy of Object.values(saved)) {
    useChat.setState(addMessages(copy.convId, [{ ...copy, pending: false, failed: true }]))
  }
})
useChat.subscribe(({ msgs }, before) => {
  // Other state changes leave the msgs object as it is, so this comparison skips the scan of all
  // messages.
  if (msgs === before.msgs) return
  const copies = Object.values(msgs).flatMap((messages) => messages.filter(isUnsent))
  unsent.keep(Object.fromEntries(copies.map((copy) => [copy.clientMsgId, copy])))
})

// Looks up catchUp at the time of the retry, so that it uses the actions of the current session.
addRetry(() => useChat.getState().catchUp())

/** The service refuses read receipts from people who have left the conversation. */
const isRefusal = (error: unknown) => error instanceof ApiError && error.status < 500

/** Marks messages that the previous session was sending as failed, so that they are sent again. */
const withoutPending = (msgs: ChatFields['msgs']): ChatFields['msgs'] =>
  Object.fromEntries(
    Object.entries(msgs).map(([convId, messages]) => [
      convId,
      messages.map((each) =>
        each.pending ? { ...each, pending: false, failed: each.seq === undefined } : each,
      ),
    ]),
  )

function actions(scope: SessionScope, wantSocket: () => void): ChatActions {
  const { set, get, ask, isOver } = scope
  const receive = frameReceiver(scope)
  // Identifies the running initWs attempt. It blocks a second one before _ws is set, and stopWs
  // clears it to abandon an attempt that is still waiting.
  let opening: object | null = null

  /** By conversation: the last message that the user has read … */
  const lastRead = new Map<number, number>()
  /** … and the receipts for it that the service has not received. */
  const unsentReceipts = new Map<number, number>()
  // Sends one receipt for several messages in a row.
  const sendReceipts = coalesceLoads(async () => {
    const send = async ([convId, seq]: [number, number]) => {
      // A refusal counts as received, since repeating it would not help: status 403 drops the
      // receipt, while 503 or a network error keeps it for a retry.
      const isReceived = await ask(() => Im.read(convId, seq).then(() => true, isRefusal))
      // The user may read on during the request. If 12 was sent and the map now holds 15, the
      // entry stays, so 15 is still sent.
      if (isReceived && unsentReceipts.get(convId) === seq) unsentReceipts.delete(convId)
    }
    await Promise.all([...unsentReceipts].map(send))
    if (unsentReceipts.size > 0) scheduleRetry()
  })

  return {
    ...loads(scope),
    ...sends(scope),

    async initWs() {
      wantSocket()
      if (get()._ws || opening) return
      const attempt = {}
      opening = attempt
      const token = await getToken().catch(() => null)
      await unsent.load()
      // Another call of initWs has replaced this one.
      if (opening !== attempt || isOver()) return
      opening = null
      if (!token) return
      const _ws = openImWs(token, {
        onStatus: (wsStatus) => set({ wsStatus }),
        onReady(myId) {
          set({ myId })
          get().resync()
        },
        onEvent: receive,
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
      set(emptyState)
    },

    // Returns true while something is still outstanding. The loads and receipts started here are
    // not awaited, so they count as outstanding in this call.
    catchUp() {
      get().resend()
      const { msgs, listFailed, history, activeConvId } = get()
      const isSending = Object.values(msgs).some((messages) =>
        messages.some(({ pending }) => pending),
      )
      if (unsentReceipts.size > 0) void sendReceipts()
      if (listFailed) void get().loadConversations()
      const isRoomEmpty = activeConvId !== null && history === 'failed'
      if (isRoomEmpty) void get().loadHistory(activeConvId)
      return isSending || unsentReceipts.size > 0 || listFailed || isRoomEmpty
    },

    setActiveConv: (activeConvId) => set({ activeConvId, history: 'loading' }),

    async markRead(convId, seq) {
      const { msgs, myId, blockedIds } = get()
      const conversation = chatOf(convId)(get())
      if (conversation?.unread) {
        const room = { group: conversation.type === 'group', myId, blockedIds }
        // Reading up to lastSeq leaves nothing unread. Below that, the loaded messages after seq
        // are counted.
        const left = seq < conversation.lastSeq ? unreadIn(msgs[convId] ?? [], seq, room).length : 0
        // The count only goes down here: with 8 unread, 3 left sets 3, but 10 left changes
        // nothing.
        if (left < conversation.unread) set(changeConversation(convId, { unread: left }))
      }
      // Scrolling back sends no receipt: after 15, a call with 12 stops here.
      if (seq <= (lastRead.get(convId) ?? 0)) return
      lastRead.set(convId, seq)
      unsentReceipts.set(convId, seq)
      await sendReceipts()
    },

    async recall(convId, messageId) {
      const done = await ask(() => Im.recall(convId, messageId).then(() => true))
      const matches = ({ id }: { id?: number }) => id === messageId
      // The message keeps its place in the list and only turns into a recall entry, once the
      // request has succeeded.
      if (done) set(changeMessages(convId, matches, { type: 'recall', body: null }))
      return done === true
    },

    hideLocal(convId, messageId, clientMsgId) {
      // Messages without an id would all match an undefined messageId, hence the check before the
      // comparison.
      const matches = (message: { id?: number; clientMsgId: string }) =>
        (messageId !== undefined && message.id === messageId) ||
        (Boolean(clientMsgId) && message.clientMsgId === clientMsgId)
      set(changeMessages(convId, matches, { moderated: true, body: null }))
    },

    async clearHistory(convId) {
      const isDone = await ask(() => Im.clearHistory(convId).then(() => true))
      if (!isDone) return false
      // Local messages go only after the service has cleared its own, so a failed request loses
      // nothing.
      set(setMessages(convId, () => []))
      void get().loadConversations()
      return true
    },

    async pin(convId, pinned) {
      // Shows the change at once, before the service answers. The list is loaded again afterwards
      // in either case.
      set(changeConversation(convId, { pinned }))
      const isDone = await ask(() => Im.pin(convId, pinned))
      if (!isDone) set(changeConversation(convId, { pinned: !pinned }))
      await get().loadConversations()
      return isDone !== null
    },

    async mute(convId, muted) {
      set(changeConversation(convId, { muted }))
      const isDone = await ask(() => Im.mute(convId, muted))
      if (!isDone) set(changeConversation(convId, { muted: !muted }))
      return isDone !== null
    },

    // The block applies on this device even if the request fails.
    async blockUser(userId) {
      const isDone = await ask(() => Im.block(userId).then(() => true))
      // Keeps each id once, even if the same user is blocked twice.
      set(({ blockedIds }) => ({
        blockedIds: blockedIds.includes(userId) ? blockedIds : [...blockedIds, userId],
      }))
      void get().loadConversations() // without their messages
      return isDone === true
    },

    async unblockUser(userId) {
      const isDone = await ask(() => Im.unblock(userId).then(() => true))
      set(({ blockedIds }) => ({ blockedIds: blockedIds.filter((id) => id !== userId) }))
      void get().loadConversations()
      return isDone === true
    },

    // Catches errors itself, because the screen needs their text in lastStartError. A null result
    // without that text means that no id came back, the session ended or the error had no message.
    async startChat({ userId, handle }) {
      set({ lastStartError: null })
      try {
        const { convId } = await Im.createConversation({
          type: 'single',
          peerUserId: userId,
          peerHandle: handle,
        })
        if (!convId || isOver()) return null
        void get().loadConversations()
        return Number(convId)
      } catch (error) {
        const message = error instanceof Error ? error.message : ''
        set({ lastStartError: message || null })
        return null
      }
    },

    // Muted conversations add nothing: unread counts of 3, 5 (muted) and 2 give 5.
    totalUnread: () =>
      get().conversations.reduce((sum, { muted, unread }) => sum + (muted ? 0 : unread), 0),
  }
}
