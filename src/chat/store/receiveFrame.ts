import type { StoredMessage } from '../../api/im'
import { handleRpEvent } from '../../redpacket/packets/useRp'
import type { ChatState, GetChat, SetChat } from './chatState'
import {
  addMessages,
  bump,
  changeConversation,
  changeMessages,
  setMessages,
} from './conversationEdits'
import type { ImFrame } from './openImWs'
import { type ChatMessage, mapMsg } from './records'

const TYPING_MS = 4000

/** Applies what the service pushes to the store. */
export function frameReceiver(set: SetChat, get: GetChat) {
  const typingTimers = new Map<string, ReturnType<typeof setTimeout>>()

  function receiveMessage(stored: StoredMessage) {
    const message = mapMsg(stored)
    const { convId } = message
    set(addMessages(convId, [message]))
    if (message.type === 'live') reloadLives(convId)

    const { conversations, myId, loadConversations } = get()
    const known = conversations.find((each) => each.convId === convId)
    if (!known) return void loadConversations()
    // The list may have been loaded with this message already counted.
    const isNews = message.senderId !== myId && (message.seq ?? 0) > known.lastSeq
    set(bump(message, known.unread + Number(isNews)))
  }

  /** Lives that nobody has looked at are loaded when somebody does. */
  function reloadLives(convId: number) {
    if (get().groupLives[convId]) void get().loadGroupLives(convId)
  }

  function receiveRead(convId: number, userId: number, seq: number) {
    const { myId, conversations } = get()
    if (userId === myId) {
      const known = conversations.find((each) => each.convId === convId)
      if (known && seq >= known.lastSeq) set(changeConversation(convId, { unread: 0 }))
      return
    }
    set(({ peerRead }) => {
      const readers = peerRead[convId]
      const furthest = Math.max(readers?.[userId] ?? 0, seq)
      return { peerRead: { ...peerRead, [convId]: { ...readers, [userId]: furthest } } }
    })
  }

  function receiveTyping(convId: number, userId: number) {
    const setTyping = (change: (users: number[]) => number[]) =>
      set(({ typing }) => ({ typing: { ...typing, [convId]: change(typing[convId] ?? []) } }))
    const timer = `${convId}:${userId}`
    setTyping((users) => (users.includes(userId) ? users : [...users, userId]))
    clearTimeout(typingTimers.get(timer))
    typingTimers.set(
      timer,
      setTimeout(() => {
        typingTimers.delete(timer)
        setTyping((users) => users.filter((each) => each !== userId))
      }, TYPING_MS),
    )
  }

  const effects: Record<string, (frame: ImFrame) => void> = {
    msg: ({ message }) => message && receiveMessage(message as StoredMessage),
    live_state: ({ convId }) => reloadLives(Number(convId)),
    recall: ({ convId, seq }) =>
      set(changeMessages(Number(convId), has(seq), { type: 'recall', body: null })),
    hide: ({ convId, seq }) =>
      set(changeMessages(Number(convId), has(seq), { moderated: true, body: null })),
    // The reader keeps nothing of what the others wrote; a copy on its way stays.
    burn({ convId, upToSeq, afterSeq = 0, by }) {
      const stays = ({ seq, senderId }: ChatMessage) =>
        seq === undefined ||
        seq <= Number(afterSeq) ||
        seq > Number(upToSeq) ||
        senderId === Number(by)
      const held = get().msgs[Number(convId)]
      if (held && !held.every(stays)) set(setMessages(Number(convId), (held) => held.filter(stays)))
    },
    friend_request() {
      set(({ friendReqCount }: ChatState) => ({ friendReqCount: friendReqCount + 1 }))
      void get().loadFriendReqCount()
    },
    friend_accepted: () => void get().loadConversations(),
    read: ({ convId, userId, seq }) => receiveRead(Number(convId), Number(userId), Number(seq)),
    typing: ({ convId, userId }) => receiveTyping(Number(convId), Number(userId)),
  }

  return {
    receive(frame: ImFrame) {
      if (handleRpEvent(frame)) return
      if (Object.hasOwn(effects, frame.type)) effects[frame.type]?.(frame)
    },
    forget() {
      for (const timer of typingTimers.values()) clearTimeout(timer)
      typingTimers.clear()
    },
  }
}

const has = (seq: unknown) => (message: { seq?: number }) => message.seq === Number(seq)
