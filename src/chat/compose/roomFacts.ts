import type { GroupRole } from '../../api/im'
import type { UserBrief } from '../../api/social'

/** What the composer and the message actions must know of the room they serve. */
export type RoomFacts = {
  convId: number
  group: boolean
  /** 0 while unknown. */
  myId: number
  /** "member" in a direct chat. */
  myRole: GroupRole
  /** Of a group, once it is known. */
  memberCount?: number
  /** The other one of a direct chat. */
  peer?: UserBrief
  /** The name that the message list shows for a sender. */
  senderName(senderId: number): string | null | undefined
}
