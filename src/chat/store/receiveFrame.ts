/*
 * Turns frames of the chat socket into changes of the store. Red packet events are offered to
 * their own handler first; other frames are looked up by type in a table of effects, and unknown
 * types are ignored. Effects change the store at once where the frame says enough, and many also
 * reload the list or a count, so that the service's values replace the local estimate. Deletions
 * share one path that also clears quotes and the list's preview. The only state kept outside the
 * store is the typing timers.
 */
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

/** Applies frames of the chat socket to the store. */
export function frameReceiver({ set, get }: SessionScope) {
  // Holds a timer for each user shown as typing, by conversation and user. An entry exists exactly
  // as long as the user is shown.
  const typingTimers = new Map<string, ReturnType<typeof setTimeout>>()

  function receiveMessage(stored: StoredMessage) {
    const message = mapMsg(stored)
    const { convId } = message
    // Stored before the checks below, so messages of blocked users and of conversations missing
    // from the list are kept too. Only the list entry depends on those checks.
    set(addMessages(convId, [message]))
    stopTyping(convId, message.senderId)
    if (message.type === 'live') reloadLives(convId)

    const { myId, blockedIds, loadConversations } = get()
    const conversation = chatOf(convId)(get())
    // The frame alone can't describe a new conversation, so the list is loaded, which brings its
    // name and counts.
    if (!conversation) return void loadConversations()
    const room = { group: conversation.type === 'group', myId, blockedIds }
    if (isBlocked(message.senderId, room)) return
    // The loaded list may already include this message in its unread count.
    set(bump(message, unreadIn([message], conversation.lastSeq, room).length > 0))
  }

  /** Lists that no screen has loaded yet are loaded when they are first shown. */
  function reloadLives(convId: number) {
    if (get().groupLives[convId]) void get().loadGroupLives(convId)
  }

  // A read by this user comes from any of their devices and concerns the unread count; a read by
  // others moves their read position.
  function receiveRead(convId: number, userId: number, seq: number) {
    if (userId === get().myId) {
      const conversation = chatOf(convId)(get())
      // A partial read leaves the count as it is: with lastSeq 12, reading up to 10 doesn't tell
      // how many of the rest count as unread.
      if (conversation && seq >= conversation.lastSeq)
        set(changeConversation(convId, { unread: 0 }))
      return
    }
    set(({ peerRead }) => {
      const readers = peerRead[convId]
      // Frames may arrive out of order, and a read position must not move back: 9 followed by 7
      // stays 9.
      const newest = Math.max(readers?.[userId] ?? 0, seq)
      return { peerRead: { ...peerRead, [convId]: { ...readers, [userId]: newest } } }
    })
  }

  const setTyping = (convId: number, change: (users: number[]) => number[]) =>
    set(({ typing }) => ({ typing: { ...typing, [convId]: change(typing[convId] ?? []) } }))

  function receiveTyping(convId: number, userId: number) {
    if (get().blockedIds.includes(userId)) return
    const timer = `${convId}:${userId}`
    setTyping(convId, (users) => (users.includes(userId) ? users : [...users, userId]))
    // Another typing frame restarts the 4 seconds. Without this the earlier timer would remove the
    // user too soon.
    clearTimeout(typingTimers.get(timer))
    typingTimers.set(
      timer,
      setTimeout(() => stopTyping(convId, userId), TYPING_MS),
    )
  }

  function stopTyping(convId: number, userId: number) {
    const timer = `${convId}:${userId}`
    // Runs for each received message, so it leaves the store untouched if the sender wasn't
    // typing.
    if (!typingTimers.has(timer)) return
    clearTimeout(typingTimers.get(timer))
    typingTimers.delete(timer)
    setTyping(convId, (users) => users.filter((each) => each !== userId))
  }

  /** Remembers the deletion, because the response to a deleted message may arrive later. */
  const markGone = (convId: number, upToSeq: number) =>
    set(({ goneUpTo }) => ({ goneUpTo: { ...goneUpTo, [convId]: upToSeq } }))

  /**
   * Removes deleted messages from quotes, and from the preview and unread count of the list. Reloads a
   * page that was requested before the deletion.
   */
  function removeReferences(convId: number, afterSeq: number, upToSeq: number, tag?: string) {
    // The range excludes afterSeq and includes upToSeq. A recall of message 8 passes 7 and 8, so
    // only quotes of 8 match.
    const quotesDeleted = ({ replyTo }: ChatMessage) =>
      Boolean(replyTo && replyTo.seq > afterSeq && replyTo.seq <= upToSeq)
    set(changeMessages(convId, quotesDeleted, { replyTo: null }))
    const { activeConvId, history, loadConversations, loadHistory } = get()
    const conversation = chatOf(convId)(get())
    // The preview shows the last message, so it is cleared only if the range reaches that one. A
    // recall puts its own text there.
    if (conversation && upToSeq >= conversation.lastSeq) {
      set(changeConversation(convId, { lastMsgPreview: tag ?? null, lastMsgSender: null }))
    }
    void loadConversations()
    // The running load may still bring the deleted messages. As loads of a history are single
    // flight, this call queues another one after it.
    if (activeConvId === convId && history === 'loading') void loadHistory(convId)
  }

  // Fields of a frame are untyped, so the effects convert ids and positions with Number before
  // comparing them strictly with the store's.
  const effects: Record<string, (frame: Frame) => void> = {
    msg: ({ message }) => message && receiveMessage(message as StoredMessage),
    live_state: ({ convId }) => reloadLives(Number(convId)),
    recall({ convId, seq, removed }) {
      const recalled = { type: 'recall', body: null, removed: removed === true } as const
      set(changeMessages(Number(convId), hasSeq(seq), recalled))
      removeReferences(Number(convId), Number(seq) - 1, Number(seq), previewOf(recalled))
    },
    hide({ convId, seq }) {
      // Unlike a recalled message, a hidden one keeps its type. The moderated flag is what stops a
      // later merge from restoring its body.
      set(changeMessages(Number(convId), hasSeq(seq), { moderated: true, body: null }))
      removeReferences(Number(convId), Number(seq) - 1, Number(seq))
    },
    // Disappearing messages: messages that the reader has seen are deleted, except red packets and own
    // messages.
    burn({ convId, upToSeq, afterSeq = 0, by }) {
      // With afterSeq 10 and upToSeq 20, messages 11 to 20 are removed, except those sent by the
      // reader, system messages and red packets. Unsent messages have no position and stay.
      const isKept = ({ seq, senderId, type }: ChatMessage) =>
        seq === undefined ||
        type === 'system' ||
        type === 'redpacket' ||
        seq <= Number(afterSeq) ||
        seq > Number(upToSeq) ||
        senderId === Number(by)
      const messages = get().msgs[Number(convId)]
      // Skips the update if nothing would be removed, so the message array stays the same object.
      if (messages && !messages.every(isKept))
        set(setMessages(Number(convId), (messages) => messages.filter(isKept)))
      if (Number(by) !== get().myId) markGone(Number(convId), Number(upToSeq))
      removeReferences(Number(convId), Number(afterSeq), Number(upToSeq))
    },
    // The user cleared the chat on another device.
    cleared({ convId, upToSeq }) {
      const isKept = ({ seq }: ChatMessage) => seq === undefined || seq > Number(upToSeq)
      set(setMessages(Number(convId), (messages) => messages.filter(isKept)))
      markGone(Number(convId), Number(upToSeq))
      removeReferences(Number(convId), 0, Number(upToSeq))
    },
    group({ convId }) {
      const id = Number(convId)
      // A counter differs after each frame, so two changes in a row can be told apart even though
      // the frame doesn't say what changed.
      set(({ groupChanges }) => ({
        groupChanges: { ...groupChanges, [id]: (groupChanges[id] ?? 0) + 1 },
      }))
      void get().loadConversations() // its name may have changed
    },
    /** The user has left a group or was removed from it. */
    left({ convId }) {
      const isKept = (each: Conversation) => each.convId !== Number(convId)
      set(({ conversations }) => ({ conversations: conversations.filter(isKept) }))
      void get().loadConversations()
    },
    friend_request() {
      // Raised at once for the screen; the count from the service then replaces it, which also
      // corrects a repeated frame.
      set(({ friendReqCount }: ChatState) => ({ friendReqCount: friendReqCount + 1 }))
      void get().loadFriendReqCount()
    },
    // Also sent if the user accepted on another device.
    friend_accepted() {
      void get().loadConversations()
      void get().loadFriendReqCount()
    },
    read: ({ convId, userId, seq }) => receiveRead(Number(convId), Number(userId), Number(seq)),
    typing: ({ convId, userId }) => receiveTyping(Number(convId), Number(userId)),
  }

  return (frame: Frame) => {
    if (handleRpEvent(frame)) return
    // The type comes from the network. Without the check for own keys, a type such as
    // "constructor" would find a function inherited from Object.
    if (Object.hasOwn(effects, frame.type)) effects[frame.type]?.(frame)
  }
}

/**
 * A missing or unreadable position becomes NaN, which equals nothing, so such a frame matches no
 * message, not even an unsent one without a position.
 */
const hasSeq = (seq: unknown) => (message: { seq?: number }) => message.seq === Number(seq)
