import { sessionGuard } from '../../api/sessionGuard'
import type { UserBrief } from '../../api/social'
import { type Choice, personChoice } from '../people/people'
import { chatChoice } from '../people/share/chatName'
import type { ChatMessage, Conversation } from '../store/records'
import { useChat } from '../store/useChat'

export type ForwardTarget = Choice & ({ convId: number } | { userId: number })

/** Where a message can go: the other conversations, then those I follow and have no chat with. */
export function forwardTargets(
  conversations: readonly Conversation[],
  followed: readonly UserBrief[],
  here: number,
) {
  const chattedWith = new Set(
    conversations.map(({ type, peer }) => (type === 'single' ? peer?.userId : undefined)),
  )
  const recent: ForwardTarget[] = conversations
    .filter(({ convId }) => convId !== here)
    .map((chat) => ({ ...chatChoice(chat), key: `c:${chat.convId}`, convId: chat.convId }))
  const people: ForwardTarget[] = followed
    .filter(({ userId }) => !chattedWith.has(userId))
    .map((person) => ({
      ...personChoice(person),
      key: `u:${person.userId}`,
      userId: person.userId,
    }))
  return { recent, people }
}

/** Sends every message to every target, one after the other. Answers whom something did not reach. */
export async function forward(messages: readonly ChatMessage[], targets: readonly ForwardTarget[]) {
  const isSameSession = sessionGuard()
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
