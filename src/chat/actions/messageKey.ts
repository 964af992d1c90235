import type { ChatMessage } from '../store/records'

/** Names a row of the message list, and what is selected in it. */
export function messageKey({ senderId, clientMsgId, seq }: ChatMessage): string {
  return clientMsgId ? `${senderId} ${clientMsgId}` : `seq-${seq}`
}
