/*
 * Lists the places a message can go as records that keep the whole conversation or person, and
 * leaves naming to `targetName`. A person appears only if no single chat with them exists.
 */
import type { UserBrief } from '../../api/social'
import { personName } from '../groups/personName'
import { chatName } from '../people/share/chatName'
import type { Conversation } from '../store/records'

export type ForwardTarget =
  | { key: string; convId: number; conversation: Conversation }
  | { key: string; userId: number; person: UserBrief }

/** Where a message can go: the other conversations, then those I follow and have no chat with. */
export function forwardTargets(
  conversations: readonly Conversation[],
  followed: readonly UserBrief[],
  here: number,
) {
  // Built from all conversations, including the one at `here`, so its peer does not come back
  // under `people`.
  const chattedWith = new Set(
    conversations.map(({ type, peer }) => (type === 'single' ? peer?.userId : undefined)),
  )
  return {
    recent: conversations
      .filter(({ convId }) => convId !== here)
      .map((conversation) => {
        const { convId } = conversation
        return { key: `c:${convId}`, convId, conversation }
      }),
    people: followed
      .filter(({ userId }) => !chattedWith.has(userId))
      .map((person) => ({ key: `u:${person.userId}`, userId: person.userId, person })),
  }
}

/**
 * The `person` field tells the two kinds apart. Chat names pass through `t`, while names of people
 * are shown unchanged.
 */
export const targetName = (target: ForwardTarget, t: (text: string) => string) =>
  'person' in target ? personName(target.person) : t(chatName(target.conversation))
