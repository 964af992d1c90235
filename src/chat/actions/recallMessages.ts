import type { ChatMessage } from '../store/records'
import { useChat } from '../store/useChat'
import { say } from './say'

/** Takes messages back. Whoever thinks that a secret is gone has to hear that it is not. */
export async function recallMessages(messages: readonly ChatMessage[]) {
  const done = await Promise.all(
    messages.map(({ convId, id }) => !id || useChat.getState().recall(convId, id)),
  )
  if (done.includes(false)) say('操作失败,请稍后重试')
}
