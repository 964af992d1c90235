import type { FastifyRequest } from 'fastify'
import type { GroupRole, MessageType, StoredMessage } from '../../src/api/im'
import { previewOf } from '../../src/chat/store/records'
import type { Person, Service } from '../context'
import { ServiceError } from '../errors'
import { id, list, maybe } from '../fields'
import { inLanguage } from '../language'
import { filesOf, personOn } from './bodies'
import type { Sockets } from './sockets'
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
  /** Whom a line of the service names. */
  aboutId?: number
}

const EXCERPT = 80

export const namedAs = ({ displayName, handle }: Pick<Person, 'displayName' | 'handle'>) =>
  displayName ?? `@${handle}`

/**
 * Which messages reach `:readerId`: nobody is reached by what was reported, nor by whom they have
 * blocked. Given the type of the conversation, a direct chat keeps the words from before.
 */
export const isShown = (messages: string, type = `'group'`) => `(${messages}.moderated = 0
  and not exists (select 1 from chat_reports
    where reporterId = :readerId and messageId = ${messages}.id)
  and (${type} = 'single' or not exists (select 1 from blocks
    where user_id = :readerId and blocked_id = ${messages}.senderId)))`

export type Core = ReturnType<typeof core>

/** Whom somebody picks, each once. More at a time would cost the service too many look-ups. */
export const chosenPeople = maybe(list(id, 500)).transform((ids) => [...new Set(ids)])

/** Conversations, who is in them, and what was written there. */
export function core(service: Service, { push, reached }: Sockets) {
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

  const nameOf = (userId: number) => namedAs(people.person(userId))

  /** A text of the service in the language of its reader. */
  const inWordsOf = (readerId: number, text: string, values: Record<string, string>) =>
    inLanguage(text, accounts.languageOf(readerId), values)

  const wording = ({ body, filled }: Pick<Message, 'body' | 'filled'>, readerId: number) =>
    body && filled ? inWordsOf(readerId, body, JSON.parse(filled)) : body

  const preview = (message: Pick<Message, 'type' | 'body' | 'filled'>, readerId: number) =>
    previewOf({ type: message.type, body: wording(message, readerId) })

  const messageAt = (convId: number, seq: number) =>
    db.prepare('select * from messages where convId = ? and seq = ?').get(convId, seq) as
      | Message
      | undefined

  const hasReported = (readerId: number, { id }: Message) =>
    db
      .prepare('select 1 from chat_reports where reporterId = ? and messageId = ?')
      .get(readerId, id) !== undefined

  function quoted({ convId, seq, replySeq }: Message, readerId: number): StoredMessage['replyTo'] {
    // What comes later was not what the answer was about.
    if (!replySeq || replySeq >= seq) return null
    const message = db
      .prepare(
        `select messages.* from messages join conversations on conversations.id = convId
         where convId = :convId and seq = :replySeq
         and ${isShown('messages', 'conversations.type')}
         and seq > (select clearedSeq from members
           where convId = :convId and userId = :readerId)`,
      )
      .get({ convId, replySeq, readerId }) as Message | undefined
    if (!message) return null
    return {
      seq: message.seq,
      text: Array.from(preview(message, readerId)).slice(0, EXCERPT).join(''),
      sender: message.senderId ? nameOf(message.senderId) : null,
    }
  }

  function asRead(message: Message, readerId: number): StoredMessage {
    const { id, convId, seq, senderId, type, clientMsgId, createdAt, mentions, removed } = message
    const moderated = Boolean(message.moderated) || hasReported(readerId, message)
    return {
      id,
      convId,
      seq,
      senderId,
      type,
      body: moderated ? null : wording(message, readerId),
      clientMsgId,
      createdAt,
      replyTo: quoted(message, readerId),
      ...(mentions && { mentions: JSON.parse(mentions) }),
      moderated,
      ...(removed && { removed: true }),
    }
  }

  const store = db.transaction((message: NewMessage): Message => {
    const { convId, senderId, type, body, values, clientMsgId = '', mentions } = message
    const createdAt = new Date().toISOString()
    const { lastSeq: seq } = db
      .prepare(
        'update conversations set lastSeq = lastSeq + 1, lastAt = ? where id = ? returning lastSeq',
      )
      .get(createdAt, convId) as { lastSeq: number }
    db.prepare(
      `insert into messages
         (convId, seq, senderId, type, body, filled, clientMsgId, replySeq, mentions, aboutId,
          createdAt)
       values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      convId,
      seq,
      senderId,
      type,
      body,
      values ? JSON.stringify(values) : null,
      clientMsgId,
      message.replySeq ?? null,
      mentions?.length ? JSON.stringify(mentions) : null,
      message.aboutId ?? personOn(service, message) ?? null,
      createdAt,
    )
    const written = messageAt(convId, seq) as Message
    for (const address of filesOf(written)) {
      db.prepare('insert into message_files values (?, ?)').run(address, written.id)
    }
    db.prepare('update members set listed = 1 where convId = ? and not listed').run(convId)
    return written
  })

  /** Members who have cleared or reported what a message quotes, or blocked who wrote it. */
  function apartFromQuote({ convId, replySeq }: Message): Set<number> {
    const quoted = replySeq && messageAt(convId, replySeq)
    if (!quoted) return new Set()
    const rows = db
      .prepare(
        `select userId from members where convId = :convId and (clearedSeq >= :replySeq
           or exists (select 1 from blocks where user_id = userId and blocked_id = :senderId)
           or exists (select 1 from chat_reports where reporterId = userId and messageId = :id))`,
      )
      .all({ convId, replySeq, senderId: quoted.senderId, id: quoted.id }) as { userId: number }[]
    return new Set(rows.map(({ userId }) => userId))
  }

  /** What a writer is called in a group; null for its assistant, and in a direct chat. */
  function writerIn(convId: number, senderId: number): string | null {
    if (!senderId || conversation(convId)?.type !== 'group') return null
    return member(convId, senderId)?.card ?? nameOf(senderId)
  }

  function write(message: NewMessage): Message {
    const written = store(message)
    const { convId, senderId } = written
    const apart = apartFromQuote(written)
    /** Who read the same are told together. */
    const readers = new Map<string, number[]>()
    for (const userId of reached(members(convId))) {
      const reading = `${accounts.languageOf(userId)} ${apart.has(userId)}`
      const others = readers.get(reading)
      if (others) others.push(userId)
      else readers.set(reading, [userId])
    }
    const senderName = writerIn(convId, senderId)
    for (const userIds of readers.values()) {
      const read = asRead(written, userIds[0] ?? 0)
      push(userIds, { type: 'msg', message: { ...read, ...(senderName && { senderName }) } })
    }
    return written
  }

  /** What is gone takes its files along once nobody shows them any more. */
  function dropFiles(message: Message) {
    for (const address of filesOf(message)) {
      const shown = db
        .prepare(
          'select senderId, body from message_files join messages on id = messageId where address = ?',
        )
        .all(address) as Pick<Message, 'senderId' | 'body'>[]
      if (shown.some(({ body }) => body !== null)) continue
      // The last copy may be somebody else's; the file belongs to whoever sent it first.
      const senders = new Set([message, ...shown].map(({ senderId }) => senderId))
      for (const senderId of senders) service.uploads.drop(address, senderId)
    }
  }

  /** `removed`: not by its sender. */
  function recall(message: Message, removed = false) {
    db.prepare(
      `update messages set type = 'recall', body = null, filled = null, replySeq = null,
       mentions = null, removed = ? where id = ?`,
    ).run(Number(removed), message.id)
    dropFiles(message)
    const { convId, seq } = message
    push(members(convId), { type: 'recall', convId, seq, removed })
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
    /** A line of the service itself, which may name somebody; everybody reads it in the own language. */
    announce: (convId: number, text: string, aboutId?: number) =>
      write({
        convId,
        senderId: 0,
        type: 'system',
        body: text,
        values: aboutId === undefined ? {} : { name: nameOf(aboutId) },
        aboutId,
      }),
  }
}
