import type { FastifyRequest } from 'fastify'
import type { MessageType, StoredMessage } from '../../src/api/im'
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

/** A code that the chat room knows: it shows the reason. */
export const MUTED = 40308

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
    db.row<Conversation>`select * from conversations where id = ${convId}`

  /** For how long somebody has no voice in a group. */
  const silentMinutes = (convId: number, userId: number) => {
    const [until = 0] = db.values<number>`select until from silences
      where convId = ${convId} and userId = ${userId}`
    return (until - Date.now()) / 60_000
  }

  /** Admins without a voice have no more rights than others until they get it back. */
  function member(convId: number, userId: number): Member | undefined {
    const found = db.row<Member>`select * from members
      where convId = ${convId} and userId = ${userId}`
    const isTurnedOff = found?.role === 'admin' && silentMinutes(convId, userId) > 0
    return isTurnedOff ? { ...found, role: 'member' } : found
  }

  const members = (convId: number) =>
    db.values<number>`select userId from members where convId = ${convId}`

  /** A conversation and the part that a user has in it. */
  function own(convId: number, userId: number) {
    const found = conversation(convId)
    const part = member(convId, userId)
    if (!found || !part) throw new ServiceError(404, '会话不存在或你已不在其中', 'NO_CONVERSATION')
    return { conversation: found, member: part }
  }

  function administered(convId: number, userId: number) {
    const found = own(convId, userId)
    if (found.conversation.type !== 'group' || found.member.role === 'member') {
      checkVoice(convId, userId)
      throw new ServiceError(403, '仅群主和管理员可以操作', 'NOT_ADMIN')
    }
    return found
  }

  function checkVoice(convId: number, userId: number) {
    const minutes = silentMinutes(convId, userId)
    if (minutes <= 0) return
    const [text, length] =
      minutes <= 90
        ? ['你已被禁言,{n} 分钟后可以发言', minutes]
        : minutes <= 48 * 60
          ? ['你已被禁言,{n} 小时后可以发言', minutes / 60]
          : ['你已被禁言,{n} 天后可以发言', minutes / 60 / 24]
    const told = inWordsOf(userId, text, { n: String(Math.ceil(length)) })
    throw new ServiceError(403, told, MUTED)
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
    db.row<Message>`select * from messages where convId = ${convId} and seq = ${seq}`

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
    const moderated = Boolean(
      message.moderated ||
        db.row`select 1 from chat_reports where reporterId = ${readerId} and messageId = ${id}`,
    )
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
    const seq = db.value<number>`update conversations
      set lastSeq = lastSeq + 1, lastAt = ${createdAt} where id = ${convId} returning lastSeq`
    const written = db.insert<Message>('messages', {
      convId,
      seq,
      senderId,
      type,
      body,
      filled: values ? JSON.stringify(values) : null,
      clientMsgId,
      replySeq: message.replySeq ?? null,
      mentions: mentions?.length ? JSON.stringify(mentions) : null,
      aboutId: message.aboutId ?? personOn(service, message) ?? null,
      createdAt,
    })
    for (const address of filesOf(written)) {
      db.run`insert into message_files values (${address}, ${written.id})`
    }
    db.run`update members set listed = 1 where convId = ${convId} and not listed`
    return written
  })

  /** Members who have cleared or reported what a message quotes, or blocked who wrote it. */
  function apartFromQuote({ convId, replySeq }: Message): Set<number> {
    const quoted = replySeq && messageAt(convId, replySeq)
    if (!quoted) return new Set()
    return new Set(db.values<number>`select userId from members
      where convId = ${convId} and (clearedSeq >= ${replySeq}
        or exists (select 1 from blocks where user_id = userId and blocked_id = ${quoted.senderId})
        or exists (select 1 from chat_reports
          where reporterId = userId and messageId = ${quoted.id}))`)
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
      const shown = db.rows<Message>`select messages.* from message_files
        join messages on id = messageId where address = ${address}`
      if (shown.some(({ body }) => body !== null)) continue
      // The last copy may be somebody else's; the file belongs to whoever sent it first.
      const senders = new Set([message, ...shown].map(({ senderId }) => senderId))
      for (const senderId of senders) service.uploads.delete(address, senderId)
    }
  }

  /** `removed`: not by its sender. */
  function recall(message: Message, removed = false) {
    db.run`update messages set type = 'recall', body = null, filled = null, replySeq = null,
      mentions = null, removed = ${Number(removed)} where id = ${message.id}`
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
    const first = db.row<Message>`select * from messages where convId = ${id} order by seq limit 1`
    if (first && first.createdAt < since) erase('convId = ? and createdAt < ?', id, since)
  }

  return {
    push,
    userOf,
    conversation,
    member,
    members,
    own,
    administered,
    checkVoice,
    nameOf,
    inWordsOf,
    preview,
    asRead,
    write,
    recall,
    erase,
    applyRetention,
    role: (convId: number, userId: number) => member(convId, userId)?.role ?? null,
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
