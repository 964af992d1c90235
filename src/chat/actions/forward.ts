/*
 * Builds the list of possible recipients and sends messages to the chosen ones. A target carries
 * either a `convId` or a `userId`, and `forward` opens a chat for the latter only when its turn
 * comes.
 */
import { sessionGuard } from '../../api/sessionGuard'
import type { UserBrief } from '../../api/social'
import { type Choice, personChoice } from '../people/people'
import { chatChoice } from '../people/share/chatName'
import type { ChatMessage, Conversation } from '../store/records'
import { useChat } from '../store/useChat'

export type ForwardTarget = Choice & ({ convId: number } | { userId: number })

/** Returns the targets of a forward: other conversations, then followed people without a chat. */
export function forwardTargets(
  conversations: readonly Conversation[],
  followed: readonly UserBrief[],
  currentConvId: number,
) {
  // Includes the current conversation, so its peer is not offered again as a person. Groups add
  // only undefined, which matches no user.
  const chattedWith = new Set(
    conversations.map(({ type, peer }) => (type === 'single' ? peer?.userId : undefined)),
  )
  // The prefixes keep conversation 4 and user 4 apart as "c:4" and "u:4".
  const recent: ForwardTarget[] = conversations
    .filter(({ convId }) => convId !== currentConvId)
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

/** Sends all messages to each target in turn, and returns the failed targets. */
export async function forward(messages: readonly ChatMessage[], targets: readonly ForwardTarget[]) {
  // Taken before the first await, so it stands for the account that started the forward.
  const isSameSession = sessionGuard()
  // A set, so a target that misses several messages is returned once.
  const failed = new Set<ForwardTarget>()
  for (const target of targets) {
    const convId =
      'convId' in target
        ? target.convId
        : await useChat.getState().startChat({ userId: target.userId })
    for (const message of messages) {
      if (!isSameSession()) return [] // another account must not send the rest
      const { forwardMessage } = useChat.getState()
      // Without a conversation nothing is sent and the target counts as failed.
      if (!convId || (await forwardMessage(convId, message)) !== 'sent') failed.add(target)
    }
  }
  return [...failed]
}
