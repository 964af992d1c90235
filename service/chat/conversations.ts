import { z } from 'zod'
import type { GroupRole, ListedConversation, MessageType } from '../../src/api/im'
import type { Chat, Service } from '../context'
import { ServiceError, tooManyRequests } from '../errors'
import { flag, id, maybe, name, text } from '../fields'
import { checkName } from '../impersonation'
import { takes } from '../requests'
import { type Core, isShown, nameToShow } from './core'
import { type Groups, newGroup } from './groups'
import { IM } from './messages'
import { FRIENDS_ONLY, type Permissions } from './permissions'
import type { Conversation } from './tables'

/** The app shows higher numbers of unread messages as "99+". */
const MAX_UNREAD = 100

/** A row of the conversation list, with the other user of a direct chat or the last sender in a group. */
type Listed = {
  convId: number
  type: Conversation['type']
  lastSeq: number
  lastMsgAt: string
  title: string | null
  picture: string | null
  role: GroupRole
  remark: string | null
  pinned: 0 | 1
  muted: 0 | 1
  unread: number
  lastType: MessageType | null
  body: string | null
  filled: string | null
  senderId: number | null
  card: string | null
  userId: number
  /** Null if the user has no profile or has left. */
  handle: string | null
  displayName: string | null
}

const COLUMNS: Record<keyof Listed, string> = {
  convId: 'conversations.id',
  type: 'conversations.type',
  lastSeq: 'lastSeq',
  lastMsgAt: 'coalesce(last.createdAt, lastAt)',
  title: 'title',
  picture: "iif(conversations.type = 'group', avatarUrl, avatar_url)",
  role: 'members.role',
  remark: 'members.remark',
  pinned: 'members.pinned',
  muted: 'members.muted',
  unread: `iif(lastSeq > max(members.readSeq, members.clearedSeq),
    (select count(*) from (select 1 from messages
      where convId = conversations.id and seq > max(members.readSeq, members.clearedSeq)
      and senderId <> :readerId and messages.type not in ('recall', 'system')
      and ${isShown('messages')} limit ${MAX_UNREAD})), 0)`,
  lastType: 'last.type',
  body: 'last.body',
  filled: 'last.filled',
  senderId: 'last.senderId',
  card: 'other.card',
  userId: 'user_id',
  handle: 'handle',
  displayName: 'display_name',
}

/**
 * Returns the whole list as one JSON text, because transferring hundreds of rows takes longer than the
 * query.
 */
const LIST = `
  select json_group_array(json_object(
    ${Object.entries(COLUMNS).map(([name, column]) => `'${name}', ${column}`)})) as list
  from members join conversations on conversations.id = members.convId
  left join messages as last on last.id = (select messages.id from messages
    where convId = conversations.id and seq > members.clearedSeq
    and ${isShown('messages', 'conversations.type')} order by seq desc limit 1)
  left join members as other on other.convId = conversations.id and other.userId <> :readerId
    and (conversations.type = 'single' or other.userId = last.senderId)
  left join profiles on profiles.user_id = other.userId
  where members.userId = :readerId and members.listed = 1`

const pairOf = (userId: number, otherId: number) =>
  [userId, otherId].sort((left, right) => left - right).join(':')

const otherOf = (pair: string | null | undefined, userId: number) =>
  pair
    ?.split(':')
    .map(Number)
    .find((id) => id !== userId) ?? 0

/** The system message for each retention time, in seconds. */
const RETENTION_TEXTS = {
  0: '{name} 设置了永久保留消息',
  604800: '{name} 设置了消息只保留 7 天',
  2592000: '{name} 设置了消息只保留 30 天',
}

/** Finds or creates direct chats. */
export function directChats({ db }: Service): Pick<Chat, 'directChat'> {
  return {
    directChat: db.transaction((userId: number, otherId: number) => {
      const pair = pairOf(userId, otherId)
      const existing = db.row<{ id: number }>`select id from conversations where pair = ${pair}`
      if (existing) {
        db.run`update members set listed = 1 where convId = ${existing.id} and userId = ${userId}`
        return existing.id
      }
      const fields = { type: 'single', pair, lastAt: new Date().toISOString() }
      const { id: convId } = db.insert<Conversation>('conversations', fields)
      db.run`insert into members (convId, userId, listed)
        values (${convId}, ${userId}, 1), (${convId}, ${otherId}, 0)`
      return convId
    }),
  }
}

/** Routes for the conversation list and for the settings of a conversation. */
export function conversations(
  service: Service,
  core: Core,
  permissions: Permissions,
  groups: Groups,
) {
  const { app, db, people } = service

  /**
   * Returns the other user of a direct chat who is no longer a member, because their account was deleted.
   */
  function formerPeer(convId: number, readerId: number) {
    const peer = people.person(otherOf(core.conversation(convId)?.pair, readerId))
    return peer.handle
      ? peer
      : { ...peer, displayName: core.translateFor(readerId, '已注销用户', {}) }
  }

  /**
   * Converts a row for the app. Called hundreds of times, so it avoids copying objects and omits empty
   * fields.
   */
  function toListItem(readerId: number, row: Listed): ListedConversation {
    const { convId, type, lastSeq, lastMsgAt, title, picture, role, remark, unread } = row
    const { lastType, body, filled, senderId, card, userId, handle, displayName } = row
    const isGroup = type === 'group'
    const avatarUrl = picture ?? undefined
    const profile = handle ? { userId, handle, displayName, avatarUrl } : null
    const peer = isGroup ? undefined : (profile ?? formerPeer(convId, readerId))
    const writer =
      isGroup && senderId && senderId !== readerId ? (profile ?? people.person(senderId)) : null
    return {
      convId,
      type,
      title: remark ?? (peer ? nameToShow(peer) : title),
      avatarUrl,
      lastSeq,
      lastMsgPreview: lastType && core.preview({ type: lastType, body, filled }, readerId),
      lastMsgSender: writer ? (card ?? nameToShow(writer)) : undefined,
      lastMsgAt,
      unread,
      muted: row.muted === 1 || undefined,
      pinned: row.pinned === 1 || undefined,
      peer,
      remark: remark ?? undefined,
      myRole: isGroup ? role : undefined,
    }
  }

  app.get(`${IM}/conversations`, (request) => {
    const userId = core.userOf(request)
    const conversationsWithLimit = db.rows<Conversation>`select conversations.* from members
      join conversations on id = convId where userId = ${userId} and retentionSec > 0`
    conversationsWithLimit.forEach(core.applyRetention)
    const { list } = db.prepare(LIST).get({ readerId: userId }) as { list: string }
    const rows: Listed[] = JSON.parse(list)
    // Sorting in the query would be slower.
    rows.sort((left, right) => right.lastMsgAt.localeCompare(left.lastMsgAt))
    return { conversations: rows.map((row) => toListItem(userId, row)) }
  })

  const newConversation = z.discriminatedUnion('type', [
    z.object({ type: z.literal('group'), ...newGroup }),
    z.object({
      type: z.literal('single'),
      peerUserId: maybe(id),
      peerHandle: maybe(text()),
    }),
  ])
  app.post(`${IM}/conversations`, { schema: { body: newConversation } }, async (request) => {
    const userId = core.userOf(request)
    const { body } = request
    if (body.type === 'group') {
      const action = { what: 'group', by: userId, name: body.clientId }
      return service.once(action, () => groups.create(userId, body))
    }

    const otherId = body.peerUserId || (body.peerHandle && people.idOf(body.peerHandle))
    if (!otherId || !people.person(otherId).handle) {
      throw new ServiceError(404, '用户不存在', 'NO_USER')
    }
    if (otherId === userId) throw new ServiceError(400, '不能和自己聊天', 'SELF')
    const known = db.row`select id from conversations where pair = ${pairOf(userId, otherId)}`
    const refusal = known ? null : permissions.refusal(userId, otherId)
    // If only friends may write, the chat still opens, because it offers a friend request.
    if (refusal && refusal.code !== FRIENDS_ONLY) throw refusal
    if (!known && !permissions.canContact(userId, otherId)) throw tooManyRequests()
    return { convId: service.chat.directChat(userId, otherId) }
  })

  /** Adds a route for a member's own setting. */
  function addSetting(path: string, column: string, value: z.ZodType<string | boolean>) {
    const change = takes({ params: { id }, body: { [column]: value } })
    app.post(`${IM}/conversations/:id/${path}`, change, (request) => {
      const userId = core.userOf(request)
      const convId = request.params.id
      core.requireMember(convId, userId)
      const sent = request.body[column]
      // The card is the member's name in the group.
      if (column === 'card') {
        checkName(String(sent))
        permissions.checkMayWrite(convId, userId)
      }
      db.prepare(`update members set ${column} = ? where convId = ? and userId = ?`).run(
        typeof sent === 'string' ? sent || null : Number(sent),
        convId,
        userId,
      )
    })
  }
  addSetting('pin', 'pinned', flag)
  addSetting('mute', 'muted', flag)
  addSetting('remark', 'remark', text(64))
  addSetting('card', 'card', name(64))

  app.post(
    `${IM}/conversations/:id/retention`,
    takes({
      params: { id },
      body: {
        retentionSec: maybe(z.literal([0, 604_800, 2_592_000])),
        burn: maybe(flag),
        burnScope: maybe(z.enum(['new', 'all'])),
      },
    }),
    (request) => {
      const userId = core.userOf(request)
      const { conversation } = core.requireMember(request.params.id, userId)
      const { id: convId, lastSeq, burnAfter } = conversation
      const { retentionSec, burn, burnScope } = request.body
      if (conversation.type === 'single') {
        // Can delete messages of the other user, so blocked users may not change it.
        permissions.checkMayWrite(convId, userId)
        const after = burnScope === 'all' ? 0 : lastSeq
        db.run`update conversations set burnAfter = ${burn ? after : null} where id = ${convId}`
        // Tells both users about the change.
        if (lastSeq > 0 && Boolean(burn) !== (burnAfter !== null)) {
          core.announce(convId, burn ? '{name} 开启了阅后即焚' : '{name} 关闭了阅后即焚', userId)
        }
        return
      }
      core.requireAdmin(convId, userId)
      if (retentionSec === undefined) {
        throw new ServiceError(400, '请求参数有误', 'BAD_RETENTION')
      }
      if (retentionSec === conversation.retentionSec) return
      db.run`update conversations set retentionSec = ${retentionSec} where id = ${convId}`
      core.announce(convId, RETENTION_TEXTS[retentionSec], userId)
    },
  )

  app.get(`${IM}/conversations/:id`, takes({ params: { id } }), (request) => {
    const userId = core.userOf(request)
    const { conversation, member } = core.requireMember(request.params.id, userId)
    const ownSettings = {
      remark: member.remark ?? undefined,
      pinned: Boolean(member.pinned),
      muted: Boolean(member.muted),
    }
    if (conversation.type === 'single') {
      return { group: { ...ownSettings, burn: conversation.burnAfter !== null } }
    }
    return {
      group: {
        ...groups.detail(conversation, userId),
        ...ownSettings,
        myRole: member.role,
        myCard: member.card ?? undefined,
      },
    }
  })
}
