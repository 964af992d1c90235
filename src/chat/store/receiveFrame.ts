import type { StoredMessage } from '../../api/im'
import type { Frame } from '../../api/reconnectingSocket'
import { handleRpEvent } from '../../redpacket/packets/useRp'
import type { ChatState } from './chatState'
import {
  addMessages,
  bump,
  changeConversation,
  changeMessages,
  chatOf,
  setMessages,
} from './conversationEdits'
import { type ChatMessage, type Conversation, mapMsg, previewOf } from './records'
import type { SessionScope } from './sessionScope'
import { isBlocked, unreadIn } from './unreadIn'

const TYPING_MS = 4000

/** Applies what the service pushes to the store. */
export function frameReceiver({ set, get }: SessionScope) {
  const typingTimers = new Map<string, ReturnType<typeof setTimeout>>()

  function receiveMessage(stored: StoredMessage) {
    const message = mapMsg(stored)
    const { convId } = message
    set(addMessages(convId, [message]))
    stopTyping(convId, message.senderId)
    if (message.type === 'live') reloadLives(convId)

    const { myId, blockedIds, loadConversations } = get()
    const known = chatOf(convId)(get())
    if (!known) return void loadConversations()
    const room = { group: known.type === 'group', myId, blockedIds }
    if (isBlocked(message.senderId, room)) return
    // The list may have been loaded with this message already counted.
    set(bump(message, unreadIn([message], known.lastSeq, room).length > 0))
  }

  /** Lives that nobody has looked at are loaded when somebody does. */
  function reloadLives(convId: number) {
    if (get().groupLives[convId]) void get().loadGroupLives(convId)
  }

  function receiveRead(convId: number, userId: number, seq: number) {
    if (userId === get().myId) {
      const known = chatOf(convId)(get())
      if (known && seq >= known.lastSeq) set(changeConversation(convId, { unread: 0 }))
      return
    }
    set(({ peerRead }) => {
      const readers = peerRead[convId]
      const furthest = Math.max(readers?.[userId] ?? 0, seq)
      return { peerRead: { ...peerRead, [convId]: { ...readers, [userId]: furthest } } }
    })
  }

  const setTyping = (convId: number, change: (users: number[]) => number[]) =>
    set(({ typing }) => ({ typing: { ...typing, [convId]: change(typing[convId] ?? []) } }))

  function receiveTyping(convId: number, userId: number) {
    if (get().blockedIds.includes(userId)) return
    const timer = `${convId}:${userId}`
    setTyping(convId, (users) => (users.includes(userId) ? users : [...users, userId]))
    clearTimeout(typingTimers.get(timer))
    typingTimers.set(
      timer,
      setTimeout(() => stopTyping(convId, userId), TYPING_MS),
    )
  }

  function stopTyping(convId: number, userId: number) {
    const timer = `${convId}:${userId}`
    if (!typingTimers.has(timer)) return
    clearTimeout(typingTimers.get(timer))
    typingTimers.delete(timer)
    setTyping(convId, (users) => users.filter((each) => each !== userId))
  }

  /** The answer to its sending may still be on its way. */
  const noteGone = (convId: number, upToSeq: number) =>
    set(({ goneUpTo }) => ({ goneUpTo: { ...goneUpTo, [convId]: upToSeq } }))

  /**
   * What is gone leaves quotes, the list's preview and its badge too, and no page that is still on
   * its way brings it back.
   */
  function forgetWords(convId: number, afterSeq: number, upToSeq: number, tag?: string) {
    const quotesThem = ({ replyTo }: ChatMessage) =>
      Boolean(replyTo && replyTo.seq > afterSeq && replyTo.seq <= upToSeq)
    set(changeMessages(convId, quotesThem, { replyTo: null }))
    const { activeConvId, history, loadConversations, loadHistory } = get()
    const known = chatOf(convId)(get())
    if (known && upToSeq >= known.lastSeq) {
      set(changeConversation(convId, { lastMsgPreview: tag ?? null, lastMsgSender: null }))
    }
    void loadConversations()
    if (activeConvId === convId && history === 'loading') void loadHistory(convId)
  }

  const effects: Record<string, (frame: Frame) => void> = {
    msg: ({ message }) => message && receiveMessage(message as StoredMessage),
    live_state: ({ convId }) => reloadLives(Number(convId)),
    recall({ convId, seq, removed }) {
      const recalled = { type: 'recall', body: null, removed: removed === true } as const
      set(changeMessages(Number(convId), has(seq), recalled))
      forgetWords(Number(convId), Number(seq) - 1, Number(seq), previewOf(recalled))
    },
    hide({ convId, seq }) {
      set(changeMessages(Number(convId), has(seq), { moderated: true, body: null }))
      forgetWords(Number(convId), Number(seq) - 1, Number(seq))
    },
    // The reader keeps no word of what the others wrote; a copy on its way stays, and so does money.
    burn({ convId, upToSeq, afterSeq = 0, by }) {
      const stays = ({ seq, senderId, type }: ChatMessage) =>
        seq === undefined ||
        type === 'system' ||
        type === 'redpacket' ||
        seq <= Number(afterSeq) ||
        seq > Number(upToSeq) ||
        senderId === Number(by)
      const held = get().msgs[Number(convId)]
      if (held && !held.every(stays)) set(setMessages(Number(convId), (held) => held.filter(stays)))
      if (Number(by) !== get().myId) noteGone(Number(convId), Number(upToSeq))
      forgetWords(Number(convId), Number(afterSeq), Number(upToSeq))
    },
    // On another phone of mine.
    cleared({ convId, upToSeq }) {
      const stays = ({ seq }: ChatMessage) => seq === undefined || seq > Number(upToSeq)
      set(setMessages(Number(convId), (held) => held.filter(stays)))
      noteGone(Number(convId), Number(upToSeq))
      forgetWords(Number(convId), 0, Number(upToSeq))
    },
    group({ convId }) {
      const id = Number(convId)
      set(({ groupChanges }) => ({
        groupChanges: { ...groupChanges, [id]: (groupChanges[id] ?? 0) + 1 },
      }))
      void get().loadConversations() // it may have another name
    },
    /** I am out of a group, also when somebody else decided that. */
    left({ convId }) {
      const stays = (each: Conversation) => each.convId !== Number(convId)
      set(({ conversations }) => ({ conversations: conversations.filter(stays) }))
      void get().loadConversations()
    },
    friend_request() {
      set(({ friendReqCount }: ChatState) => ({ friendReqCount: friendReqCount + 1 }))
      void get().loadFriendReqCount()
    },
    // Also when I accepted on another phone.
    friend_accepted() {
      void get().loadConversations()
      void get().loadFriendReqCount()
    },
    read: ({ convId, userId, seq }) => receiveRead(Number(convId), Number(userId), Number(seq)),
    typing: ({ convId, userId }) => receiveTyping(Number(convId), Number(userId)),
  }

  return (frame: Frame) => {
    if (handleRpEvent(frame)) return
    if (Object.hasOwn(effects, frame.type)) effects[frame.type]?.(frame)
  }
}

const has = (seq: unknown) => (message: { seq?: number }) => message.seq === Number(seq)
