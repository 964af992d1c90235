import type { ChatMessage } from './records'

export type Room = { group: boolean; myId: number | null; blockedIds: readonly number[] }

/** Messages of blocked people are hidden in groups. */
export const isBlocked = (senderId: number, { group, myId, blockedIds }: Room) =>
  group && senderId !== myId && blockedIds.includes(senderId)

/** Returns the messages of other people after a position that count as unread. */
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
