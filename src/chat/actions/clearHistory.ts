import { useChat } from '../store/useChat'
import { say } from './say'

/** Forgets what was said in a conversation, for this user alone. */
export async function clearHistory(convId: number) {
  const isDone = await useChat.getState().clearHistory(convId)
  if (!isDone) say('操作失败', '请稍后重试')
}
