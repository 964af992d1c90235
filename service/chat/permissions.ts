import type { Service, SocialPrivacy } from '../context'
import { ServiceError } from '../errors'
import { type Core, MUTED } from './core'

/**
 * Error codes that the app knows. FRIENDS_ONLY makes it offer a friend request, the others show the
 * message.
 */
export const FRIENDS_ONLY = 40314
const NOT_MEMBER = 40301
const BLOCKED = 40311
const NOT_ACCEPTED = 40312

export type Permissions = ReturnType<typeof permissions>

/** Permissions in chats: who may write to whom. */
export function permissions({ db, people, isWithinLimit }: Service, core: Core) {
  const friends = (userId: number, otherId: number) =>
    Boolean(db.row`select 1 from friends where userId = ${userId} and friendId = ${otherId}`) &&
    !people.hasBlock(userId, otherId)

  /** Whether a user may contact another one for the first time. Limits the number of new contacts. */
  const canContact = (userId: number, otherId: number) =>
    friends(userId, otherId) || isWithinLimit('strangers', userId)

  /** Returns why a user may not write to another one, or null if they may. */
  function refusal(userId: number, otherId: number): ServiceError | null {
    if (people.hasBlock(userId, otherId)) return new ServiceError(403, '你们无法互发消息', BLOCKED)
    const account = db.row`select 1 from users where id = ${otherId}`
    if (!account) return new ServiceError(403, '该用户无法接收私信', NOT_ACCEPTED)
    const row = db.row<{ privacy: string }>`select privacy from profiles where user_id = ${otherId}`
    const { dm = 'all' } = JSON.parse(row?.privacy ?? '{}') as Partial<SocialPrivacy>
    if (dm === 'off') return new ServiceError(403, '对方不接收私信', NOT_ACCEPTED)
    if (dm === 'all' || friends(userId, otherId)) return null
    if (dm === 'friends') return new ServiceError(403, '对方仅接收好友私信', FRIENDS_ONLY)
    return people.follows(userId, otherId)
      ? null
      : new ServiceError(403, '关注对方后才能发私信', NOT_ACCEPTED)
  }

  function checkMayWrite(convId: number, userId: number) {
    const member = core.member(convId, userId)
    const conversation = core.conversation(convId)
    if (!member || !conversation) throw new ServiceError(403, '你已不在该会话中', NOT_MEMBER)
    if (conversation.type === 'single') {
      const otherId = core.members(convId).find((id) => id !== userId)
      const reason = refusal(userId, otherId ?? 0)
      if (reason) throw reason
      return
    }
    core.checkNotMuted(convId, userId)
    if (member.role === 'member' && JSON.parse(conversation.settings).muteAll) {
      throw new ServiceError(403, '全员禁言中,仅群主和管理员可发言', MUTED)
    }
  }

  return { friends, canContact, refusal, checkMayWrite }
}
