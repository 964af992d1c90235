import type { ChatFields } from './chatState'
import { merge } from './mergeMessages'
import { type ChatMessage, type Conversation, previewOf } from './records'

export const chatOf =
  (convId: number) =>
  ({ conversations }: Pick<ChatFields, 'conversations'>) =>
    conversations.find((each) => each.convId === convId)

/** The functions below return updates for the store's `set`. */

export const changeConversation =
  (convId: number, change: Partial<Conversation>) =>
  ({ conversations }: ChatFields) => ({
    conversations: conversations.map((each) =>
      each.convId === convId ? { ...each, ...change } : each,
    ),
  })

export const setMessages =
  (convId: number, change: (messages: ChatMessage[]) => ChatMessage[]) =>
  ({ msgs }: ChatFields) => ({ msgs: { ...msgs, [convId]: change(msgs[convId] ?? []) } })

export const addMessages = (convId: number, incoming: ChatMessage[]) =>
  setMessages(convId, (messages) => merge(messages, incoming))

/** Changes the matching messages. Without any, the state stays the same object. */
export const changeMessages =
  (convId: number, matches: (message: ChatMessage) => boolean, change: Partial<ChatMessage>) =>
  (state: ChatFields) =>
    state.msgs[convId]?.some(matches)
      ? setMessages(convId, (messages) =>
          messages.map((each) => (matches(each) ? { ...each, ...change } : each)),
        )(state)
      : {}

/** Moves the conversation to the top of the list and updates its preview. */
export const bump =
  (message: ChatMessage, isUnread = false) =>
  ({ conversations, myId }: ChatFields) => {
    const conversation = chatOf(message.convId)({ conversations })
    if (!conversation) return {}
    const seq = message.seq ?? conversation.lastSeq
    const bumped = {
      ...conversation,
      // Responses and events may arrive in the wrong order: the newest message stays the last one.
      ...(seq >= conversation.lastSeq && {
        lastSeq: seq,
        lastMsgPreview: previewOf(message),
        lastMsgSender: message.senderId === myId ? null : (message.senderName ?? null),
        lastMsgAt: message.createdAt,
      }),
      unread: conversation.unread + Number(isUnread),
    }
    return { conversations: [bumped, ...conversations.filter((each) => each !== conversation)] }
  }
