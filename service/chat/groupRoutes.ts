import { z } from 'zod'
import type { GroupSummary } from '../../src/api/im'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { id, maybe, text, truncated, whole } from '../fields'
import { takes } from '../requests'
import { type Profile, personOf } from '../social/profileStore'
import type { Notices } from '../wallet/notices'
import { type Core, chosenPeople } from './core'
import { groupChanges } from './groupFields'
import type { Groups } from './groups'
import { IM } from './messages'
import type { Conversation, Member } from './tables'
import { tokenLabel } from './tokenGate'

const byId = takes({ params: { id } })
const ofMember = { id, userId: id }

/** Routes for group chats. */
export function groupRoutes(service: Service, core: Core, groups: Groups, notices: Notices) {
  const { app, db, people } = service

  const changes = takes({ params: { id }, body: groupChanges })
  app.patch(`${IM}/conversations/:id`, changes, (request) => {
    const convId = request.params.id
    core.requireAdmin(convId, core.userOf(request))
    groups.update(convId, request.body)
  })

  const invitation = takes({ params: { id }, body: { memberUserIds: chosenPeople } })
  app.get(`${IM}/conversations/:id/members`, byId, (request) => {
    const { conversation } = core.requireMember(request.params.id, core.userOf(request))
    const rows = db.rows<Member & Profile & { until: number | null }>`select members.role, card,
      until, members.userId, profiles.*
      from members left join profiles on user_id = members.userId
      left join silences on silences.convId = members.convId and silences.userId = members.userId
      where members.convId = ${conversation.id}
      order by role = 'owner' desc, role = 'admin' desc, members.rowid`
    // Finds all senders by jumping from one to the next in the index, because there are far fewer senders
    // than messages.
    const former = db.values<number>`with recursive writers (senderId) as (
        select 0 union all
        select (select min(messages.senderId) from messages
          where convId = ${conversation.id} and messages.senderId > writers.senderId)
        from writers where senderId is not null)
      select senderId from writers where senderId > 0
      and senderId not in (select userId from members where convId = ${conversation.id})`
    return {
      former: former.map(people.person),
      members: rows.map((row) => ({
        // Creates missing profiles.
        ...(row.handle ? personOf(row) : people.person(row.userId)),
        role: row.role,
        card: row.card ?? undefined,
        mutedUntil:
          row.until && row.until > Date.now() ? new Date(row.until).toISOString() : undefined,
      })),
    }
  })

  app.post(`${IM}/conversations/:id/members`, invitation, (request) => {
    const userId = core.userOf(request)
    const convId = request.params.id
    core.requireAdmin(convId, userId)
    const { added, invited } = groups.invite(convId, userId, request.body.memberUserIds)
    if (!added && !invited) throw new ServiceError(403, '所选用户无法加入本群', 'NOBODY_ADDED')
    return { ok: true, added, invited }
  })

  app.post(`${IM}/conversations/:id/invite`, invitation, (request) => {
    const userId = core.userOf(request)
    const { conversation } = core.requireMember(request.params.id, userId)
    return groups.invite(conversation.id, userId, request.body.memberUserIds)
  })

  app.post(
    `${IM}/conversations/:id/members/:userId`,
    takes({
      params: ofMember,
      body: {
        action: z.enum(['promote', 'demote', 'mute', 'unmute', 'remove']),
        minutes: maybe(whole()),
      },
    }),
    (request) => {
      const { id: convId, userId: otherId } = request.params
      const userId = core.userOf(request)
      const { member } = core.requireAdmin(convId, userId)
      const { action, minutes } = request.body
      const role = core.role(convId, otherId)
      if (!role) throw new ServiceError(404, '该用户不在群里', 'NO_MEMBER')
      if (role === 'owner') throw new ServiceError(403, '不能对群主操作', 'OWNER')

      const silenceUntil = (until: number) =>
        db.run`insert or replace into silences values (${convId}, ${otherId}, ${until})`
      if (action === 'promote' || action === 'demote') {
        if (member.role !== 'owner') throw new ServiceError(403, '仅群主可以操作', 'NOT_OWNER')
        db.run`update members set role = ${action === 'promote' ? 'admin' : 'member'}
          where convId = ${convId} and userId = ${otherId}`
      } else if (action === 'mute') {
        const length = Math.min(43_200, Math.max(1, minutes || 10))
        silenceUntil(Date.now() + length * 60_000)
      } else if (action === 'unmute') {
        silenceUntil(0)
      } else {
        groups.leave(convId, otherId, true)
      }
      core.push([otherId], { type: 'group', convId })
    },
  )

  const joinRequest = takes({
    params: { id },
    body: { code: maybe(text()), note: maybe(truncated()) },
  })
  app.post(`${IM}/conversations/:id/join`, joinRequest, async (request) => {
    const userId = core.userOf(request)
    const group = groups.find(request.params.id)
    const { code, note } = request.body
    const isInvited = group.discoverable || code?.toUpperCase() === group.code
    const mayRequest =
      core.member(group.id, userId) || service.rooms.isInRoomOfGroup(group.id, userId)
    if (!isInvited && !mayRequest) {
      throw new ServiceError(403, '该群仅凭群号或邀请链接加入', 'NO_CODE')
    }
    const outcome = await groups.join(group.id, userId, { note, needsRequest: !isInvited })
    return { [outcome]: true }
  })

  app.post(`${IM}/conversations/:id/leave`, byId, (request) => {
    const userId = core.userOf(request)
    const { conversation } = core.requireMember(request.params.id, userId)
    groups.leave(conversation.id, userId)
  })

  app.get(`${IM}/conversations/:id/requests`, byId, (request) => {
    const convId = request.params.id
    const readerId = core.userOf(request)
    core.requireAdmin(convId, readerId)
    const rows = db.rows<{
      userId: number
      note: string
      inviterId: number | null
    }>`select * from join_requests where convId = ${convId}`
    const noteOn = ({ note, inviterId }: (typeof rows)[number]) =>
      inviterId
        ? core.translateFor(readerId, '由 {name} 邀请', { name: core.nameOf(inviterId) })
        : note
    return {
      requests: rows
        .filter(({ userId }) => !people.hasBlock(readerId, userId))
        .map((row) => ({ ...people.person(row.userId), note: noteOn(row) })),
    }
  })

  app.post(
    `${IM}/conversations/:id/requests/:userId`,
    takes({ params: ofMember, body: { action: z.enum(['approve', 'reject']) } }),
    (request) => {
      const { id: convId, userId: requesterId } = request.params
      const { conversation } = core.requireAdmin(convId, core.userOf(request))
      const { changes } =
        db.run`delete from join_requests where convId = ${convId} and userId = ${requesterId}`
      if (!changes) throw new ServiceError(404, '该申请已处理', 'NO_REQUEST')
      if (request.body.action === 'reject') return
      groups.admit(conversation, requesterId)
      notices.add(requesterId, {
        box: 'social',
        category: 'chat',
        kind: 'im_join_approved',
        title: '你已加入「{group}」',
        values: { group: conversation.title ?? '' },
      })
    },
  )

  app.get(`${IM}/conversations/:id/lives`, byId, (request) => {
    const { conversation } = core.requireMember(request.params.id, core.userOf(request))
    return {
      lives: service.rooms.ofGroup(conversation.id).map(({ code, title, hostUserId }) => ({
        code,
        title,
        hostUserId,
        hostName: core.nameOf(hostUserId),
        hostAvatar: people.person(hostUserId).avatarUrl ?? undefined,
      })),
    }
  })

  function summary(group: Conversation, readerId: number): GroupSummary {
    const { title, avatarUrl, intro, joinMode, token, memberCount, code } = groups.detail(
      group,
      readerId,
    )
    return {
      convId: group.id,
      title,
      avatarUrl,
      intro,
      joinMode,
      memberCount,
      token: token && { symbol: tokenLabel(token), min: token.min },
      joined: !!core.member(group.id, readerId),
      code,
    }
  }

  function list(
    readerId: number,
    where: string,
    values: Record<string, string | number> = {},
    limit = 30,
  ) {
    const rows = db
      .prepare(
        `select * from conversations where type = 'group' and ${where}
         order by official desc,
         (select count(*) from members where convId = conversations.id) desc limit :most`,
      )
      .all({ ...values, most: limit }) as Conversation[]
    return { groups: rows.map((row) => summary(row, readerId)) }
  }

  app.get(`${IM}/groups/recommended`, (request) => list(core.userOf(request), 'discoverable'))
  app.get(`${IM}/groups/official`, (request) => list(core.userOf(request), 'official'))

  app.get(`${IM}/groups/search`, takes({ query: { q: maybe(text()) } }), (request) => {
    const readerId = core.userOf(request)
    const search = request.query.q
    if (!search) return { groups: [] }
    return list(
      readerId,
      `(code = upper(:words) or instr(lower(title), lower(:words))
         and (discoverable or id in (select convId from members where userId = :readerId)))`,
      { words: search, readerId },
    )
  })

  app.get(`${IM}/groups/by-code/:code`, takes({ params: { code: text() } }), (request) => {
    const { groups: found } = list(core.userOf(request), 'code = upper(:code)', {
      code: request.params.code,
    })
    if (!found[0]) throw new ServiceError(404, '群聊不存在', 'NO_GROUP')
    return { group: found[0] }
  })

  app.get(`${IM}/shared-groups`, takes({ query: { userId: id } }), (request) => {
    const readerId = core.userOf(request)
    return list(
      readerId,
      `id in (select convId from members where userId = :readerId)
       and id in (select convId from members where userId = :otherId)`,
      { readerId, otherId: request.query.userId },
      500,
    )
  })
}
