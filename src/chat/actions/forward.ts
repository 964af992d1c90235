import { rememberTurn } from '../../api/sessionTurn'
import type { ChatMessage } from '../store/records'
import { useChat } from '../store/useChat'
import type { ForwardTarget } from './forwardTargets'

/** Sends every message to every target, one after the other. Answers whom something did not reach. */
export async function forward(messages: readonly ChatMessage[], targets: readonly ForwardTarget[]) {
  const isSameSession = rememberTurn()
  const missed = new Set<ForwardTarget>()
  for (const target of targets) {
    const convId =
      'convId' in target
        ? target.convId
        : await useChat.getState().startChat({ userId: target.userId })
    for (const message of messages) {
      if (!isSameSession()) return [] // nobody else's account sends the rest
      const { forwardMessage } = useChat.getState()
      if (!convId || (await forwardMessage(convId, message)) !== 'sent') missed.add(target)
    }
  }
  return [...missed]
}
