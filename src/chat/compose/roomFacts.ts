import type { GroupRole } from '../../api/im'
import type { UserBrief } from '../../api/social'

/** The properties of a chat room that the composer and the message actions need. */
export type RoomFacts = {
  convId: number
  group: boolean
  /** 0 while unknown. */
  myId: number
  /** "member" in a direct chat. */
  myRole: GroupRole
  /** Only for groups, after loading. */
  memberCount?: number
  /** The other person in a direct chat. */
  peer?: UserBrief
  /** Returns the name of a sender in the message list. */
  senderName(senderId: number): string | null | undefined
}
