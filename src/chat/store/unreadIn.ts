import type { ChatMessage } from './records'

export type Room = { group: boolean; myId: number | null; blockedIds: readonly number[] }

/** In a group nobody sees or counts what those write whom they have blocked. */
export const isBlocked = (senderId: number, { group, myId, blockedIds }: Room) =>
  group && senderId !== myId && blockedIds.includes(senderId)

/** What others wrote after a place in the conversation, and is there to be read. */
export const unreadIn = (messages: readonly ChatMessage[], after: number, room: Room) =>
  messages.filter(
    ({ seq = 0, senderId, type, moderated }) =>
      seq > after &&
      senderId !== room.myId &&
      type !== 'system' &&
      type !== 'recall' &&
      !moderated &&
      !isBlocked(senderId, room),
  )
