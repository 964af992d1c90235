import type { ChatMessage } from '../store/records'

/** Names a row of the message list, and what is selected in it. */
export function messageKey({ clientMsgId, seq }: ChatMessage): string {
  return clientMsgId || `seq-${seq}`
}
