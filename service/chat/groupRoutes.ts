import type { GroupSummary } from '../../src/api/im'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { type Profile, personOf } from '../social/profileStore'
import type { Notices } from '../wallet/notices'
import { type Core, idsOf } from './core'
import type { Groups } from './groups'
import { IM } from './messages'
import type { Conversation, Member } from './tables'

type ById = { Params: { id: string }; Body: Record<string, unknown> }

/** The calls of group chats. */
export function groupRoutes(service: Service, core: Core, groups: Groups, news: Notices) {
  const { app, db, people } = service

  app.patch<ById>(`${IM}/conversations/:id`, (request) => {
    const convId = Number(request.params.id)
    core.administered(convId, core.userOf(request))
    groups.update(convId, request.body)
    return { ok: true }
  })

  app.get<ById>(`${IM}/conversations/:id/members`, (request) => {
    const { conversation } = core.own(Number(request.params.id), core.userOf(request))
    const rows = db
      .prepare(
        `select members.role, card, until, members.userId, profiles.*
         from members left join profiles on user_id = members.userId
         left join silences on silences.convId = members.convId and silences.userId = members.userId
         where members.convId = ?
         order by role = 'owner' desc, role = 'admin' desc, members.rowid`,
      )
      .all(conversation.id) as (Member & Profile & { until: number | null })[]
    return {
      members: rows.map((row) => ({
        // Whoever was never looked at gets a profile now.
        ...(row.handle ? personOf(row) : people.person(row.userId)),
        role: row.role,
        card: row.card ?? undefined,
        mutedUntil:
          row.until && row.until > Date.now() ? new Date(row.until).toISOString() : undefined,
      })),
    }
  })

  app.post<ById>(`${IM}/conversations/:id/members`, async (request) => {
    const userId = core.userOf(request)
    const convId = Number(request.params.id)
    core.administered(convId, userId)
    const { added } = await groups.invite(convId, userId, idsOf(request.body?.memberUserIds))
    if (!added) throw new ServiceError(403, '所选用户无法加入本群', 'NOBODY_ADDED')
    return { ok: true, added }
  })

  app.post<ById>(`${IM}/conversations/:id/invite`, (request) => {
    const userId = core.userOf(request)
    const { conversation } = core.own(Number(request.params.id), userId)
    return groups.invite(conversation.id, userId, idsOf(request.body?.memberUserIds))
  })

  app.post<{ Params: { id: string; userId: string }; Body: Record<string, unknown> }>(
    `${IM}/conversations/:id/members/:userId`,
    (request) => {
      const convId = Number(request.params.id)
      const otherId = Number(request.params.userId)
      const userId = core.userOf(request)
      const { member } = core.administered(convId, userId)
      const { action, minutes } = request.body ?? {}
      const role = core.role(convId, otherId)
      if (!role) throw new ServiceError(404, '该用户不在群里', 'NO_MEMBER')
      if (role === 'owner') throw new ServiceError(403, '不能对群主操作', 'OWNER')
      // An admin whom the owner has silenced does not take that back.
      if (otherId === userId) throw new ServiceError(403, '仅群主可以操作', 'NOT_OWNER')

      const silenceUntil = (until: number) =>
        db.prepare('insert or replace into silences values (?, ?, ?)').run(convId, otherId, until)
      if (action === 'promote' || action === 'demote') {
        if (member.role !== 'owner') throw new ServiceError(403, '仅群主可以操作', 'NOT_OWNER')
        db.prepare('update members set role = ? where convId = ? and userId = ?').run(
          action === 'promote' ? 'admin' : 'member',
          convId,
          otherId,
        )
      } else if (action === 'mute') {
        const length = Math.min(43_200, Math.max(1, Number(minutes) || 10))
        silenceUntil(Date.now() + length * 60_000)
      } else if (action === 'unmute') {
        silenceUntil(0)
      } else if (action === 'remove') {
        groups.leave(convId, otherId)
      } else {
        throw new ServiceError(400, '请求参数有误', 'BAD_ACTION')
      }
      return { ok: true }
    },
  )

  app.post<ById>(`${IM}/conversations/:id/join`, async (request) => {
    const userId = core.userOf(request)
    const group = groups.find(Number(request.params.id))
    const { code, note } = request.body ?? {}
    const invited = String(code ?? '').toUpperCase() === group.code
    if (!group.discoverable && !invited && !core.member(group.id, userId)) {
      throw new ServiceError(403, '该群仅凭群号或邀请链接加入', 'NO_CODE')
    }
    const outcome = await groups.join(group.id, userId, String(note ?? '').slice(0, 200))
    return { [outcome]: true }
  })

  app.post<ById>(`${IM}/conversations/:id/leave`, (request) => {
    const userId = core.userOf(request)
    const { conversation } = core.own(Number(request.params.id), userId)
    groups.leave(conversation.id, userId)
    return { ok: true }
  })

  app.get<ById>(`${IM}/conversations/:id/requests`, (request) => {
    const convId = Number(request.params.id)
    core.administered(convId, core.userOf(request))
    const rows = db.prepare('select * from join_requests where convId = ?').all(convId) as {
      userId: number
      note: string
    }[]
    return { requests: rows.map(({ userId, note }) => ({ ...people.person(userId), note })) }
  })

  app.post<{ Params: { id: string; userId: string }; Body: Record<string, unknown> }>(
    `${IM}/conversations/:id/requests/:userId`,
    (request) => {
      const convId = Number(request.params.id)
      const askerId = Number(request.params.userId)
      const { conversation } = core.administered(convId, core.userOf(request))
      const { action } = request.body ?? {}
      if (action !== 'approve' && action !== 'reject') {
        throw new ServiceError(400, '请求参数有误', 'BAD_ACTION')
      }
      const { changes } = db
        .prepare('delete from join_requests where convId = ? and userId = ?')
        .run(convId, askerId)
      if (!changes) throw new ServiceError(404, '该申请已处理', 'NO_REQUEST')
      if (action === 'reject') return { ok: true }
      groups.admit(conversation, askerId)
      news.add(askerId, {
        box: 'social',
        category: 'chat',
        kind: 'im_join_approved',
        title: '你已加入「{group}」',
        values: { group: conversation.title ?? '' },
      })
      return { ok: true }
    },
  )

  app.get<ById>(`${IM}/conversations/:id/lives`, (request) => {
    const { conversation } = core.own(Number(request.params.id), core.userOf(request))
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
    const { title, avatarUrl, intro, joinMode, token, memberCount, code } = groups.detail(group)
    return {
      convId: group.id,
      title,
      avatarUrl,
      intro,
      joinMode,
      memberCount,
      token: token && { symbol: token.symbol, min: token.min },
      joined: core.member(group.id, readerId) !== null,
      code,
    }
  }

  function list(readerId: number, where: string, values: Record<string, string | number> = {}) {
    const rows = db
      .prepare(
        `select * from conversations where type = 'group' and ${where}
         order by official desc,
         (select count(*) from members where convId = conversations.id) desc limit 30`,
      )
      .all(values) as Conversation[]
    return { groups: rows.map((row) => summary(row, readerId)) }
  }

  app.get(`${IM}/groups/recommended`, (request) => list(core.userOf(request), 'discoverable'))
  app.get(`${IM}/groups/official`, (request) => list(core.userOf(request), 'official'))

  app.get<{ Querystring: { q?: string } }>(`${IM}/groups/search`, (request) => {
    const readerId = core.userOf(request)
    const words = (request.query.q ?? '').trim()
    if (!words) return { groups: [] }
    return list(
      readerId,
      '(code = upper(:words) or (discoverable and instr(lower(title), lower(:words))))',
      { words },
    )
  })

  app.get<{ Params: { code: string } }>(`${IM}/groups/by-code/:code`, (request) => {
    const { groups: found } = list(core.userOf(request), 'code = upper(:code)', {
      code: request.params.code,
    })
    if (!found[0]) throw new ServiceError(404, '群聊不存在', 'NO_GROUP')
    return { group: found[0] }
  })

  app.get<{ Querystring: { userId?: string } }>(`${IM}/shared-groups`, (request) => {
    const readerId = core.userOf(request)
    return list(
      readerId,
      `id in (select convId from members where userId = :readerId)
       and id in (select convId from members where userId = :otherId)`,
      { readerId, otherId: Number(request.query.userId) || 0 },
    )
  })
}
