import { rememberTurn } from '../../api/sessionTurn'
import type { ChatMessage } from '../store/records'
import { useChat } from '../store/useChat'
import type { ForwardTarget } from './forwardTargets'

/** Sends every message to every target, one after the other. Answers how many did not arrive. */
export async function forward(messages: readonly ChatMessage[], targets: readonly ForwardTarget[]) {
  const isSameSession = rememberTurn()
  let lost = 0
  for (const target of targets) {
    const convId =
      'convId' in target
        ? target.convId
        : await useChat.getState().startChat({ userId: target.userId })
    for (const message of messages) {
      if (!isSameSession()) return 0 // nobody else's account sends the rest
      const { forwardMessage } = useChat.getState()
      if (!convId || (await forwardMessage(convId, message)) !== 'sent') lost += 1
    }
  }
  return lost
}
