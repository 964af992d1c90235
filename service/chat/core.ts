import type { FastifyRequest } from 'fastify'
import type { GroupRole, MessageType, StoredMessage } from '../../src/api/im'
import { previewOf } from '../../src/chat/store/records'
import type { Chat, Service } from '../context'
import { ServiceError } from '../errors'
import { id, list, maybe } from '../fields'
import { inLanguage } from '../language'
import { filesOf } from './bodies'
import type { Conversation, Member, Message } from './tables'

export type NewMessage = {
  convId: number
  senderId: number
  type: MessageType
  body: string | null
  values?: Record<string, string>
  clientMsgId?: string
  replySeq?: number
  mentions?: number[]
}

const EXCERPT = 80

export type Core = ReturnType<typeof core>

/** Whom somebody picks, each once. More at a time would cost the service too many look-ups. */
export const chosenPeople = maybe(list(id, 500)).transform((ids) => [...new Set(ids)])

/** Conversations, who is in them, and what was written there. */
export function core(service: Service, { push }: Pick<Chat, 'push'>) {
  const { db, accounts, people } = service

  const userOf = (request: FastifyRequest) => accounts.session(request).userId

  const conversation = (convId: number) =>
    (db.prepare('select * from conversations where id = ?').get(convId) ??
      null) as Conversation | null

  const member = (convId: number, userId: number) =>
    (db.prepare('select * from members where convId = ? and userId = ?').get(convId, userId) ??
      null) as Member | null

  const members = (convId: number) =>
    (
      db.prepare('select userId from members where convId = ?').all(convId) as { userId: number }[]
    ).map(({ userId }) => userId)

  const memberCount = (convId: number) =>
    (
      db.prepare('select count(*) as count from members where convId = ?').get(convId) as {
        count: number
      }
    ).count

  /** Milliseconds; 0 for who was never silenced there. */
  const silentUntil = (convId: number, userId: number): number => {
    const row = db
      .prepare('select until from silences where convId = ? and userId = ?')
      .get(convId, userId) as { until: number } | undefined
    return row?.until ?? 0
  }

  /** A conversation and the part that a user has in it. */
  function own(convId: number, userId: number) {
    const found = conversation(convId)
    const part = found && member(convId, userId)
    if (!part) throw new ServiceError(404, '会话不存在或你已不在其中', 'NO_CONVERSATION')
    return { conversation: found, member: part }
  }

  function administered(convId: number, userId: number) {
    const found = own(convId, userId)
    if (found.conversation.type !== 'group' || found.member.role === 'member') {
      throw new ServiceError(403, '仅群主和管理员可以操作', 'NOT_ADMIN')
    }
    return found
  }

  function nameOf(userId: number) {
    const { displayName, handle } = people.person(userId)
    return displayName ?? `@${handle}`
  }

  /** A text of the service in the language of its reader. */
  const inWordsOf = (readerId: number, text: string, values: Record<string, string>) =>
    inLanguage(text, accounts.languageOf(readerId), values)

  const wording = ({ body, filled }: Message, readerId: number) =>
    body && filled ? inWordsOf(readerId, body, JSON.parse(filled)) : body

  const preview = (message: Message, readerId: number) =>
    previewOf({ type: message.type, body: wording(message, readerId) })

  const messageAt = (convId: number, seq: number) =>
    db.prepare('select * from messages where convId = ? and seq = ?').get(convId, seq) as
      | Message
      | undefined

  function quoted({ convId, replySeq }: Message, readerId: number): StoredMessage['replyTo'] {
    const message = replySeq && messageAt(convId, replySeq)
    if (!message || message.moderated) return null
    return {
      seq: message.seq,
      text: Array.from(preview(message, readerId)).slice(0, EXCERPT).join(''),
      sender: message.senderId ? nameOf(message.senderId) : null,
    }
  }

  function asRead(message: Message, readerId: number): StoredMessage {
    const { id, convId, seq, senderId, type, clientMsgId, createdAt, mentions, moderated } = message
    return {
      id,
      convId,
      seq,
      senderId,
      type,
      body: wording(message, readerId),
      clientMsgId,
      createdAt,
      replyTo: quoted(message, readerId),
      ...(mentions && { mentions: JSON.parse(mentions) }),
      moderated: Boolean(moderated),
    }
  }

  const store = db.transaction((message: NewMessage): Message => {
    const { convId, senderId, type, body, values, clientMsgId = '', replySeq, mentions } = message
    const createdAt = new Date().toISOString()
    const { lastSeq: seq } = db
      .prepare(
        'update conversations set lastSeq = lastSeq + 1, lastAt = ? where id = ? returning lastSeq',
      )
      .get(createdAt, convId) as { lastSeq: number }
    db.prepare(
      `insert into messages
         (convId, seq, senderId, type, body, filled, clientMsgId, replySeq, mentions, createdAt)
       values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      convId,
      seq,
      senderId,
      type,
      body,
      values ? JSON.stringify(values) : null,
      clientMsgId,
      replySeq ?? null,
      mentions?.length ? JSON.stringify(mentions) : null,
      createdAt,
    )
    const written = messageAt(convId, seq) as Message
    for (const address of filesOf(written)) {
      db.prepare('insert into message_files values (?, ?)').run(address, written.id)
    }
    db.prepare('update members set listed = 1 where convId = ? and not listed').run(convId)
    db.prepare('update members set readSeq = ? where convId = ? and userId = ?').run(
      seq,
      convId,
      senderId,
    )
    return written
  })

  function write(message: NewMessage): Message {
    const written = store(message)
    const readers = new Map<string, number[]>()
    for (const userId of members(message.convId)) {
      const lang = accounts.languageOf(userId)
      const others = readers.get(lang)
      if (others) others.push(userId)
      else readers.set(lang, [userId])
    }
    for (const userIds of readers.values()) {
      push(userIds, { type: 'msg', message: asRead(written, userIds[0] ?? 0) })
    }
    return written
  }

  /** What is gone takes its files along, unless somebody passed them on. */
  function dropFiles(message: Message) {
    for (const address of filesOf(message)) {
      const kept = db
        .prepare(
          `select 1 from message_files join messages on id = messageId
           where address = ? and body is not null`,
        )
        .get(address)
      if (!kept) service.uploads.drop(address, message.senderId)
    }
  }

  function recall(message: Message) {
    db.prepare(
      `update messages set type = 'recall', body = null, filled = null, replySeq = null,
       mentions = null where id = ?`,
    ).run(message.id)
    dropFiles(message)
    push(members(message.convId), { type: 'recall', convId: message.convId, seq: message.seq })
  }

  /** Deletes messages for good, and answers them. */
  function erase(where: string, ...values: (number | string)[]): Message[] {
    const erased = db
      .prepare(`delete from messages where ${where} returning *`)
      .all(...values) as Message[]
    for (const message of erased) dropFiles(message)
    return erased
  }

  function applyRetention({ id, retentionSec }: Conversation) {
    if (!retentionSec) return
    const since = new Date(Date.now() - retentionSec * 1000).toISOString()
    const first = db
      .prepare('select createdAt from messages where convId = ? order by seq limit 1')
      .get(id) as Pick<Message, 'createdAt'> | undefined
    if (first && first.createdAt < since) erase('convId = ? and createdAt < ?', id, since)
  }

  return {
    push,
    userOf,
    conversation,
    member,
    members,
    memberCount,
    silentUntil,
    own,
    administered,
    nameOf,
    inWordsOf,
    preview,
    asRead,
    write,
    recall,
    erase,
    applyRetention,
    role: (convId: number, userId: number): GroupRole | null =>
      member(convId, userId)?.role ?? null,
    /** A line of the service itself; everybody reads it in the own language. */
    announce: (convId: number, text: string, values: Record<string, string>) =>
      write({ convId, senderId: 0, type: 'system', body: text, values }),
  }
}
