import { sessionGuard } from '../../api/sessionGuard'
import { type ChatMessage, previewOf, type QuotedMessage } from '../store/records'
import { useChat } from '../store/useChat'
import { returnToDraft } from './drafts'
import { explainRefusal } from './explainRefusal'
import type { RoomFacts } from './roomFacts'

const MAX_QUOTE_LENGTH = 180

/** Sends a text. A refused text returns to the input field. */
export async function sendText(
  room: RoomFacts,
  text: string,
  reply: ChatMessage | null,
  me: string,
) {
  const isSameSession = sessionGuard()
  const sent = await sendOrRestoreDraft(room.convId, text, reply && quoteOf(reply, room, me))
  if (isSameSession()) explainRefusal(room, sent)
}

/** Sends a text. If it is refused, the text returns to the draft of its chat. */
export async function sendOrRestoreDraft(
  convId: number,
  text: string,
  quoted?: QuotedMessage | null,
) {
  const isSameSession = sessionGuard()
  const sent = await useChat.getState().send(convId, text, quoted)
  if (typeof sent !== 'string' && isSameSession()) returnToDraft(convId, text)
  return sent
}

/** Returns the quote of a message, or null if it is unsent. */
function quoteOf(reply: ChatMessage, room: RoomFacts, me: string): QuotedMessage | null {
  const { seq, senderId } = reply
  if (seq === undefined) return null
  const sender = senderId === room.myId ? me : room.senderName(senderId)
  return { seq, text: shorten(previewOf(reply)), sender: sender || null }
}

/** Shortens a text without cutting an emoji in half. */
const shorten = (text: string) => text.slice(0, MAX_QUOTE_LENGTH).replace(/[\uD800-\uDBFF]$/, '')
