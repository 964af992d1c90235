import { z } from 'zod'
import type { GroupRole, ListedConversation, MessageType } from '../../src/api/im'
import type { Chat, Service } from '../context'
import { ServiceError, tooManyRequests } from '../errors'
import { flag, id, maybe, name, text } from '../fields'
import { checkName } from '../impersonation'
import { takes } from '../requests'
import { type Core, isShown, namedAs } from './core'
import { type Groups, newGroup } from './groups'
import { IM } from './messages'
import { FRIENDS_ONLY, type Permissions } from './permissions'
import type { Conversation } from './tables'

/** Of unread messages: more of them show as "99+". */
const MAX_COUNTED = 100

/** What the list shows of a conversation, with the other one of a direct chat or the last writer. */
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
  /** Null also for whoever has left. */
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
      and ${isShown('messages')} limit ${MAX_COUNTED})), 0)`,
  lastType: 'last.type',
  body: 'last.body',
  filled: 'last.filled',
  senderId: 'last.senderId',
  card: 'other.card',
  userId: 'user_id',
  handle: 'handle',
  displayName: 'display_name',
}

/** All in one text: handing over hundreds of rows takes longer than the database finds them. */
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
    .find((each) => each !== userId) ?? 0

/** What a group reads when its messages are to vanish after so many seconds, or no longer. */
const RETENTION_TEXTS = {
  0: '{name} 设置了永久保留消息',
  604800: '{name} 设置了消息只保留 7 天',
  2592000: '{name} 设置了消息只保留 30 天',
}

/** The direct chat of two people, made when there is none. */
export function directChats({ db }: Service): Pick<Chat, 'directChat'> {
  return {
    directChat: db.transaction((userId: number, otherId: number) => {
      const pair = pairOf(userId, otherId)
      const known = db.row<{ id: number }>`select id from conversations where pair = ${pair}`
      if (known) {
        db.run`update members set listed = 1 where convId = ${known.id} and userId = ${userId}`
        return known.id
      }
      const made = { type: 'single', pair, lastAt: new Date().toISOString() }
      const { id: convId } = db.insert<Conversation>('conversations', made)
      db.run`insert into members (convId, userId, listed)
        values (${convId}, ${userId}, 1), (${convId}, ${otherId}, 0)`
      return convId
    }),
  }
}

/** The list of conversations and what everybody sets for oneself. */
export function conversations(
  service: Service,
  core: Core,
  permissions: Permissions,
  groups: Groups,
) {
  const { app, db, people } = service

  /** Whoever left has no part in it any more, and still a name. */
  function formerPeer(convId: number, readerId: number) {
    const peer = people.person(otherOf(core.conversation(convId)?.pair, readerId))
    return peer.handle ? peer : { ...peer, displayName: core.inWordsOf(readerId, '已注销用户', {}) }
  }

  /** For hundreds at a time: leaves out what is not there, and copies no parts, which takes longest. */
  function listed(readerId: number, row: Listed): ListedConversation {
    const { convId, type, lastSeq, lastMsgAt, title, picture, role, remark, unread } = row
    const { lastType, body, filled, senderId, card, userId, handle, displayName } = row
    const isGroup = type === 'group'
    const avatarUrl = picture ?? undefined
    const known = handle ? { userId, handle, displayName, avatarUrl } : null
    const peer = isGroup ? undefined : (known ?? formerPeer(convId, readerId))
    const writer =
      isGroup && senderId && senderId !== readerId ? (known ?? people.person(senderId)) : null
    return {
      convId,
      type,
      title: remark ?? (peer ? namedAs(peer) : title),
      avatarUrl,
      lastSeq,
      lastMsgPreview: lastType && core.preview({ type: lastType, body, filled }, readerId),
      lastMsgSender: writer ? (card ?? namedAs(writer)) : undefined,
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
    const shortLived = db.rows<Conversation>`select conversations.* from members
      join conversations on id = convId where userId = ${userId} and retentionSec > 0`
    shortLived.forEach(core.applyRetention)
    const { list } = db.prepare(LIST).get({ readerId: userId }) as { list: string }
    const rows: Listed[] = JSON.parse(list)
    // Here, as the database takes longer.
    rows.sort((one, other) => other.lastMsgAt.localeCompare(one.lastMsgAt))
    return { conversations: rows.map((row) => listed(userId, row)) }
  })

  const opened = z.discriminatedUnion('type', [
    z.object({ type: z.literal('group'), ...newGroup }),
    z.object({
      type: z.literal('single'),
      peerUserId: maybe(id),
      peerHandle: maybe(text()),
    }),
  ])
  app.post(`${IM}/conversations`, { schema: { body: opened } }, async (request) => {
    const userId = core.userOf(request)
    const { body } = request
    if (body.type === 'group') {
      const deed = { what: 'group', by: userId, name: body.clientId }
      return service.once(deed, () => groups.create(userId, body))
    }

    const otherId = body.peerUserId || (body.peerHandle && people.idOf(body.peerHandle))
    if (!otherId || !people.person(otherId).handle) {
      throw new ServiceError(404, '用户不存在', 'NO_USER')
    }
    if (otherId === userId) throw new ServiceError(400, '不能和自己聊天', 'SELF')
    const known = db.row`select id from conversations where pair = ${pairOf(userId, otherId)}`
    const refused = known ? null : permissions.refusal(userId, otherId)
    // The chat room offers a friend request to whom only friends may write.
    if (refused && refused.code !== FRIENDS_ONLY) throw refused
    if (!known && !permissions.mayApproach(userId, otherId)) throw tooManyRequests()
    return { convId: service.chat.directChat(userId, otherId) }
  })

  /** Changes what one member alone sees. */
  function setting(path: string, column: string, value: z.ZodType<string | boolean>) {
    const change = takes({ params: { id }, body: { [column]: value } })
    app.post(`${IM}/conversations/:id/${path}`, change, (request) => {
      const userId = core.userOf(request)
      const convId = request.params.id
      core.own(convId, userId)
      const sent = request.body[column]
      // In a group it takes the place of the name.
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
  setting('pin', 'pinned', flag)
  setting('mute', 'muted', flag)
  setting('remark', 'remark', text(64))
  setting('card', 'card', name(64))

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
      const { conversation } = core.own(request.params.id, userId)
      const { id: convId, lastSeq, burnAfter } = conversation
      const { retentionSec, burn, burnScope } = request.body
      if (conversation.type === 'single') {
        // It can erase what the other one wrote: nobody who was blocked for it takes that away.
        permissions.checkMayWrite(convId, userId)
        const after = burnScope === 'all' ? 0 : lastSeq
        db.run`update conversations set burnAfter = ${burn ? after : null} where id = ${convId}`
        // Whoever writes has to know how long it stays.
        if (lastSeq > 0 && Boolean(burn) !== (burnAfter !== null)) {
          core.announce(convId, burn ? '{name} 开启了阅后即焚' : '{name} 关闭了阅后即焚', userId)
        }
        return
      }
      core.administered(convId, userId)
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
    const { conversation, member } = core.own(request.params.id, userId)
    const own = {
      remark: member.remark ?? undefined,
      pinned: Boolean(member.pinned),
      muted: Boolean(member.muted),
    }
    if (conversation.type === 'single') {
      return { group: { ...own, burn: conversation.burnAfter !== null } }
    }
    return {
      group: {
        ...groups.detail(conversation, userId),
        ...own,
        myRole: member.role,
        myCard: member.card ?? undefined,
      },
    }
  })
}
