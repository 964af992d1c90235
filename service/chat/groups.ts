import type { z } from 'zod'
import type { GroupDetail, GroupToken } from '../../src/api/im'
import type { Chat, Service } from '../context'
import { ServiceError, tooManyRequests } from '../errors'
import { flag, maybe, name, text } from '../fields'
import { clientId } from '../idempotency'
import { checkName, checkTitle } from '../impersonation'
import { looksLikeScam } from '../scamFilter'
import type { Notices } from '../wallet/notices'
import type { Assistant } from './assistant'
import { messageBody, tokenFacts } from './bodies'
import { type Core, chosenPeople } from './core'
import { type groupChanges, groupToken, joinMode } from './groupFields'
import type { Permissions } from './permissions'
import { randomCode } from './randomCode'
import type { Conversation } from './tables'
import { missingAmount, tokenLabel } from './tokenGate'

const COLUMNS = ['title', 'intro', 'avatarUrl', 'joinMode', 'token']

export const newGroup = {
  clientId,
  title: name(32),
  intro: maybe(text(512)),
  avatarUrl: maybe(text(1000)),
  joinMode,
  discoverable: maybe(flag),
  token: groupToken.optional(),
  memberUserIds: chosenPeople,
}

export type Groups = ReturnType<typeof groups>

/** Creates groups, and manages their settings and members. */
export function groups(
  service: Service,
  core: Core,
  permissions: Permissions,
  assistant: Assistant,
  notices: Notices,
) {
  const { db, isWithinLimit } = service

  function find(convId: number): Conversation {
    const group = core.conversation(convId)
    if (group?.type !== 'group') throw new ServiceError(404, '群聊不存在', 'NO_GROUP')
    return group
  }

  const memberCount = (convId: number) =>
    db.value<number>`select count(*) from members where convId = ${convId}`

  const tokenOf = ({ token }: Conversation) => (token ? (JSON.parse(token) as GroupToken) : null)

  async function checkHolding(group: Conversation, userId: number) {
    const token = group.joinMode === 'token' && tokenOf(group)
    const missing = token && (await missingAmount(service, userId, token))
    if (!missing || missing === '0') return
    const needToken = { ...token, symbol: tokenLabel(token), missing }
    throw new ServiceError(403, '持有的群代币未达到入群门槛', 'TOKEN_GATE', undefined, {
      needToken,
    })
  }

  function admit(group: Conversation, userId: number) {
    const { id: convId, lastSeq } = group
    db.run`delete from join_requests where convId = ${convId} and userId = ${userId}`
    db.run`delete from departures where convId = ${convId} and userId = ${userId}`
    const { changes } = db.run`insert or ignore into members (convId, userId, readSeq)
      values (${convId}, ${userId}, ${lastSeq})`
    if (!changes) return
    // Keeps only the newest system message about a user, in case they join and leave repeatedly.
    core.erase('senderId = 0 and aboutId = ? and convId = ?', userId, convId)
    core.announce(convId, '{name} 加入了群聊', userId)
    assistant.welcome(convId, userId)
  }

  const findDeparture = ({ id }: Conversation, userId: number) =>
    db.row<{ byChoice: 0 | 1 }>`select byChoice from departures
      where convId = ${id} and userId = ${userId}`

  /** Whether the owner or an admin has to approve the user. */
  const needsApproval = (group: Conversation, userId: number) =>
    group.joinMode === 'apply' || findDeparture(group, userId)?.byChoice === 0

  /** Creates a join request. If a member invited the user, the admins see that. */
  function request(group: Conversation, userId: number, note: string, inviterId?: number) {
    const { changes } = db.run`insert or ignore into join_requests
      values (${group.id}, ${userId}, ${note}, ${inviterId ?? null})`
    if (!changes) return
    const requesterId = inviterId ?? userId
    const { handle } = service.people.person(requesterId)
    const admins = db.values<number>`select userId from members
      where convId = ${group.id} and role <> 'member'`
    for (const adminId of admins) {
      if (service.people.hasBlock(adminId, requesterId)) continue
      notices.add(adminId, {
        from: requesterId,
        box: 'social',
        category: 'chat',
        kind: 'im_join_request',
        title: inviterId ? '{name} 邀请朋友加入「{group}」' : '{name} 申请加入「{group}」',
        values: { name: core.nameOf(requesterId), group: group.title ?? '' },
        data: { convId: group.id },
        linkUrl: `profile:${handle}`,
      })
    }
  }

  /** With `needsRequest`, the user always needs approval. */
  async function join(
    convId: number,
    userId: number,
    { note = '', needsRequest = false } = {},
  ): Promise<'joined' | 'pending'> {
    const group = find(convId)
    if (core.member(convId, userId)) return 'joined'
    if (!isWithinLimit('entries', userId)) throw tooManyRequests()
    const mustRequest = () => needsRequest || needsApproval(group, userId)
    if (!mustRequest()) await checkHolding(group, userId)
    // Check again, because the user may have been removed meanwhile.
    if (mustRequest()) {
      request(group, userId, note)
      return 'pending'
    }
    admit(group, userId)
    return 'joined'
  }

  /** Whether a user may send another one an invitation: only if they may send them messages. */
  const mayInvite = (userId: number, otherId: number) =>
    service.people.person(otherId).handle !== '' &&
    !permissions.refusal(userId, otherId) &&
    permissions.canContact(userId, otherId)

  /** Sends the group's card to a user, unless they already have it. */
  function sendCard({ id }: Conversation, userId: number, otherId: number) {
    const convId = service.chat.directChat(userId, otherId)
    const sent = db.row`select 1 from messages where convId = ${convId} and senderId = ${userId}
      and type = 'group' and json_extract(body, '$.convId') = ${id}`
    if (sent) return
    const body = messageBody(service, 'group', JSON.stringify({ convId: id }), userId)
    service.chat.post({ convId, senderId: userId, type: 'group', body })
  }

  /** Whether a user has a relation to the inviting one. Others can't be added without their consent. */
  const hasRelation = (otherId: number, userId: number) =>
    permissions.friends(userId, otherId) || service.people.follows(otherId, userId)

  /**
   * Adds users to a group. Admins add users who trust them immediately, other members need approval where
   * the group requires it. All others get the group's card and can join themselves: strangers, former
   * members, and everybody in groups with a token requirement. Checking their balance here would reveal it
   * to the group.
   */
  function invite(convId: number, userId: number, invited: number[]) {
    const group = find(convId)
    const counts = { added: 0, pending: 0, invited: 0, skipped: 0 }
    const isAdmin = core.role(convId, userId) !== 'member'
    for (const otherId of invited) {
      if (core.member(convId, otherId) || !mayInvite(userId, otherId)) {
        counts.skipped += 1
      } else if (
        group.joinMode === 'token' ||
        findDeparture(group, otherId)?.byChoice ||
        !hasRelation(otherId, userId)
      ) {
        sendCard(group, userId, otherId)
        counts.invited += 1
      } else if (!isAdmin && needsApproval(group, otherId)) {
        request(group, otherId, '', userId)
        counts.pending += 1
      } else {
        admit(group, otherId)
        counts.added += 1
      }
    }
    return counts
  }

  /** Makes open chats reload the group. */
  const notifyChange = (convId: number) =>
    core.push(core.members(convId), { type: 'group', convId })

  /** Validates the fields of a new or changed group. */
  function check(group: z.output<z.ZodObject<typeof groupChanges>>) {
    const { title, joinMode, token, avatarUrl, aiWelcome, sceneDapp } = group
    if (title === '') throw new ServiceError(400, '请输入群名称', 'NO_TITLE')
    if (joinMode === 'token' && !token?.min) {
      throw new ServiceError(400, '持币加入需要设置代币与最低持仓', 'NO_TOKEN')
    }
    checkTitle(title)
    checkName(sceneDapp?.name)
    const isInvalidAvatar = avatarUrl && !service.uploads.isSmallPicture(avatarUrl)
    if (isInvalidAvatar) throw new ServiceError(400, '请求参数有误', 'BAD_GROUP')
    // The assistant posts this text, and new members trust it.
    if (looksLikeScam(aiWelcome ?? '')) {
      throw new ServiceError(400, '不能向别人索要助记词、私钥或验证码', 'SWINDLE')
    }
    if (aiWelcome?.includes('://')) {
      throw new ServiceError(400, '欢迎语由 AI 助手发出,不能包含链接', 'WELCOME_LINK')
    }
  }

  return {
    find,
    admit,
    join,
    needsApproval(convId: number, userId: number) {
      const group = core.conversation(convId)
      return !!group && needsApproval(group, userId)
    },

    detail: (group: Conversation, readerId: number): GroupDetail => ({
      title: group.title ?? undefined,
      intro: group.official
        ? core.translateFor(readerId, '公告与帮助', {})
        : (group.intro ?? undefined),
      avatarUrl: group.avatarUrl ?? undefined,
      code: group.code ?? undefined,
      ownerId: group.ownerId ?? undefined,
      joinMode: group.joinMode,
      token: tokenOf(group),
      memberCount: memberCount(group.id),
      retentionSec: group.retentionSec || undefined,
      ...JSON.parse(group.settings),
    }),

    card(convId: number): ReturnType<Chat['group']> {
      const group = core.conversation(convId)
      if (group?.type !== 'group') return null
      const { title, avatarUrl, official, code } = group
      const intro = official ? null : group.intro // all members see the same card, so it isn't translated
      const names = { title: title ?? '', avatarUrl, intro, code: code ?? '' }
      return { convId, ...names, memberCount: memberCount(convId) }
    },

    create(userId: number, group: z.output<z.ZodObject<typeof newGroup>>) {
      check(group)
      const { title, intro, avatarUrl, token, discoverable, memberUserIds } = group
      if (!isWithinLimit('groups', userId)) throw tooManyRequests()
      const { id: convId } = db.insert<Conversation>('conversations', {
        type: 'group',
        title,
        intro: intro ?? null,
        avatarUrl: avatarUrl ?? null,
        code: randomCode(8),
        ownerId: userId,
        joinMode: group.joinMode,
        token: token ? JSON.stringify(token) : null,
        discoverable: Number(discoverable === true),
        lastAt: new Date().toISOString(),
      })
      db.run`insert into members (convId, userId, role) values (${convId}, ${userId}, 'owner')`
      core.announce(convId, '{name} 创建了群聊', userId)
      return { convId, invited: invite(convId, userId, memberUserIds).invited }
    },

    update(convId: number, changes: z.output<z.ZodObject<typeof groupChanges>>) {
      const group = find(convId)
      check({ joinMode: group.joinMode, token: tokenOf(group), ...changes })
      const settings: Record<string, unknown> = JSON.parse(group.settings)
      for (const [field, value] of Object.entries(changes)) {
        if (!COLUMNS.includes(field)) {
          settings[field] =
            field === 'tickers'
              ? changes.tickers?.map((ticker) => tokenFacts(service, ticker))
              : value
          continue
        }
        db.prepare(`update conversations set ${field} = ? where id = ?`).run(
          typeof value === 'string' || value === null ? value : JSON.stringify(value),
          convId,
        )
      }
      db.run`update conversations set settings = ${JSON.stringify(settings)} where id = ${convId}`
      notifyChange(convId)
    },

    invite,

    /** Removes a member. The group gets a new owner if needed, or is deleted with its last member. */
    leave(convId: number, userId: number, wasRemoved = false) {
      const group = find(convId)
      const byChoice = Number(!wasRemoved)
      db.run`insert or replace into departures values (${convId}, ${userId}, ${byChoice})`
      db.run`delete from members where convId = ${convId} and userId = ${userId}`
      core.push([userId], { type: 'left', convId })
      const newOwner = db.row<{ userId: number }>`select members.userId from members
        left join silences on silences.convId = members.convId
        and silences.userId = members.userId and until > ${Date.now()}
        where members.convId = ${convId}
        order by until is null desc, role = 'admin' desc, members.rowid`
      if (!newOwner) {
        core.erase('convId = ?', convId)
        db.run`delete from conversations where id = ${convId}`
      } else if (group.ownerId === userId) {
        db.run`update conversations set ownerId = ${newOwner.userId} where id = ${convId}`
        db.run`update members set role = 'owner' where convId = ${convId}
          and userId = ${newOwner.userId}`
        // If the new owner stayed muted, nobody could unmute them.
        db.run`delete from silences where convId = ${convId} and userId = ${newOwner.userId}`
      }
      notifyChange(convId)
    },
  }
}
