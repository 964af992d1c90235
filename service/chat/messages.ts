import type { MessageType, NewMessage } from '../../src/api/im'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import type { Assistant } from './assistant'
import { messageBody } from './bodies'
import { type Core, idsOf } from './core'
import type { Rights } from './rights'
import type { Message } from './tables'

export const IM = '/api/im/v1/im'

/** The app offers it for two minutes; what was tapped in time may arrive a little later. */
const RECALL_WITHIN_MS = 130_000
/** So many members have to report a message of a group before nobody sees it any more. */
const REPORTS_TO_HIDE = 3

/** Everything that happens to messages. */
export function messages(service: Service, core: Core, rights: Rights, assistant: Assistant) {
  const { app, db } = service

  const messageIn = (convId: number, messageId: unknown) => {
    const message = db
      .prepare('select * from messages where convId = ? and id = ?')
      .get(convId, Number(messageId)) as Message | undefined
    if (!message) throw new ServiceError(404, '消息不存在', 'NO_MESSAGE')
    return message
  }

  app.get<{ Querystring: Record<'convId' | 'afterSeq' | 'beforeSeq' | 'limit', string> }>(
    `${IM}/messages`,
    (request) => {
      const userId = core.userOf(request)
      const { convId, afterSeq, beforeSeq, limit } = request.query
      const { conversation, member } = core.own(Number(convId), userId)
      core.applyRetention(conversation)
      const after = Math.max(member.clearedSeq, Number(afterSeq) || 0)
      const rows = db
        .prepare(
          `select * from messages where convId = ? and seq > ? and seq < ?
           order by seq ${afterSeq ? 'asc' : 'desc'} limit ?`,
        )
        .all(
          conversation.id,
          after,
          Number(beforeSeq) || Number.MAX_SAFE_INTEGER,
          Math.min(100, Math.max(1, Number(limit) || 50)),
        ) as Message[]
      rows.sort((left, right) => left.seq - right.seq)
      return { messages: rows.map((row) => core.asRead(row, userId)) }
    },
  )

  app.post<{ Body: Partial<NewMessage> }>(`${IM}/messages`, (request) => {
    const userId = core.userOf(request)
    const { clientMsgId, type, body, replyToSeq, mentions } = request.body ?? {}
    const convId = Number(request.body?.convId)
    if (typeof clientMsgId !== 'string' || !clientMsgId || clientMsgId.length > 100) {
      throw new ServiceError(400, '请求参数有误', 'BAD_MESSAGE')
    }
    // The answer to the first attempt may have been lost on its way.
    const sent = db
      .prepare(
        `select * from messages where senderId = ? and convId = ? and clientMsgId = ?
         and clientMsgId <> ''`, // names the index, which holds no others
      )
      .get(userId, convId, clientMsgId) as Message | undefined
    if (sent) return { message: core.asRead(sent, userId) }

    rights.checkMayWrite(convId, userId)
    const members = core.members(convId)
    const message = core.write({
      convId,
      senderId: userId,
      type: type as MessageType,
      body: messageBody(service, type as MessageType, String(body ?? ''), userId),
      clientMsgId,
      replySeq: Number(replyToSeq) || undefined,
      mentions: idsOf(mentions).filter((id) => members.includes(id)),
    })
    assistant.hear(message)
    return { message: core.asRead(messageIn(convId, message.id), userId) }
  })

  app.post<{ Body: { convId?: unknown; messageId?: unknown } }>(`${IM}/recall`, (request) => {
    const userId = core.userOf(request)
    const { conversation, member } = core.own(Number(request.body?.convId), userId)
    const message = messageIn(conversation.id, request.body?.messageId)
    const own = message.senderId === userId
    const recent = Date.now() - Date.parse(message.createdAt) < RECALL_WITHIN_MS
    const administers = conversation.type === 'group' && member.role !== 'member'
    if (!administers && !(own && recent)) {
      throw new ServiceError(403, '只能撤回自己 2 分钟内的消息', 'TOO_LATE')
    }
    if (message.type !== 'recall') core.recall(message)
    return { ok: true }
  })

  app.post<{ Body: { convId?: unknown; seq?: unknown } }>(`${IM}/read`, (request) => {
    const userId = core.userOf(request)
    const { conversation, member } = core.own(Number(request.body?.convId), userId)
    const seq = Math.min(Number(request.body?.seq) || 0, conversation.lastSeq)
    if (seq <= member.readSeq) return { ok: true }
    db.prepare('update members set readSeq = ? where convId = ? and userId = ?').run(
      seq,
      conversation.id,
      userId,
    )
    const frame = { type: 'read', convId: conversation.id, userId, seq }
    core.push(core.members(conversation.id), frame)
    return { ok: true }
  })

  app.post<{ Body: { convId?: unknown } }>(`${IM}/typing`, (request) => {
    const userId = core.userOf(request)
    const convId = Number(request.body?.convId)
    rights.checkMayWrite(convId, userId)
    const others = core.members(convId).filter((id) => id !== userId)
    core.push(others, { type: 'typing', convId, userId })
    return { ok: true }
  })

  app.post<{ Body: { convId?: unknown; upToSeq?: unknown } }>(`${IM}/burn`, (request) => {
    const userId = core.userOf(request)
    const { conversation } = core.own(Number(request.body?.convId), userId)
    const { id: convId, burnAfter, lastSeq } = conversation
    const upToSeq = Math.min(Number(request.body?.upToSeq) || 0, lastSeq)
    if (burnAfter === null || upToSeq <= burnAfter) return { ok: true }
    core.erase(
      'convId = ? and seq > ? and seq <= ? and senderId <> ?',
      convId,
      burnAfter,
      upToSeq,
      userId,
    )
    // Older messages stay when only new ones burn.
    const frame = { type: 'burn', convId, upToSeq, afterSeq: burnAfter, by: userId }
    core.push(core.members(convId), frame)
    return { ok: true }
  })

  app.post<{ Params: { id: string } }>(`${IM}/conversations/:id/clear`, (request) => {
    const userId = core.userOf(request)
    const { conversation } = core.own(Number(request.params.id), userId)
    db.prepare(
      'update members set clearedSeq = ?, readSeq = ? where convId = ? and userId = ?',
    ).run(conversation.lastSeq, conversation.lastSeq, conversation.id, userId)
    return { ok: true }
  })

  app.post<{ Body: Record<'convId' | 'targetUserId' | 'messageId' | 'reason', unknown> }>(
    `${IM}/report`,
    (request) => {
      const userId = core.userOf(request)
      const { convId, targetUserId, messageId, reason } = request.body ?? {}
      const { conversation, member } = core.own(Number(convId), userId)
      if (!['spam', 'harassment', 'scam', 'other'].includes(String(reason))) {
        throw new ServiceError(400, '请求参数有误', 'BAD_REASON')
      }
      const message = messageId ? messageIn(conversation.id, messageId) : null
      db.prepare('insert or ignore into chat_reports values (?, ?, ?, ?, ?, ?, ?)').run(
        userId,
        conversation.id,
        message?.senderId ?? (Number(targetUserId) || null),
        message?.id ?? null,
        String(reason),
        message?.body ?? null,
        new Date().toISOString(),
      )
      if (!message || conversation.type !== 'group') return { ok: true }
      const { reports } = db
        .prepare('select count(*) as reports from chat_reports where messageId = ?')
        .get(message.id) as { reports: number }
      if (reports >= REPORTS_TO_HIDE || member.role !== 'member') {
        db.prepare('update messages set moderated = 1, body = null where id = ?').run(message.id)
        const frame = { type: 'hide', convId: conversation.id, seq: message.seq }
        core.push(core.members(conversation.id), frame)
      }
      return { ok: true }
    },
  )
}
