import type { FastifyRequest } from 'fastify'
import type { MessageType, StoredMessage } from '../../src/api/im'
import { previewOf } from '../../src/chat/store/records'
import type { Person, Service } from '../context'
import { ServiceError } from '../errors'
import { id, list, maybe } from '../fields'
import { inLanguage } from '../language'
import { filesOf, personInCard } from './bodies'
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
  /** The user mentioned in a system message. */
  aboutId?: number
}

const EXCERPT_LENGTH = 80

/** An error code that makes the app show the message. */
export const MUTED = 40308

export const nameToShow = ({ displayName, handle }: Pick<Person, 'displayName' | 'handle'>) =>
  displayName ?? `@${handle}`

/**
 * SQL condition for messages that `:readerId` may see: hides reported messages and, in groups, those of
 * blocked users. Direct chats keep old messages after a block. `type` is the SQL for the conversation's
 * type.
 */
export const isShown = (messages: string, type = `'group'`) => `(${messages}.moderated = 0
  and not exists (select 1 from chat_reports
    where reporterId = :readerId and messageId = ${messages}.id)
  and (${type} = 'single' or not exists (select 1 from blocks
    where user_id = :readerId and blocked_id = ${messages}.senderId)))`

export type Core = ReturnType<typeof core>

/** A list of user IDs without duplicates. Limited, because each one is looked up. */
export const chosenPeople = maybe(list(id, 500)).transform((ids) => [...new Set(ids)])

/** Functions for conversations, members and messages. */
export function core(service: Service, { push, connectedUsers }: Sockets) {
  const { db, accounts, people } = service

  const userOf = (request: FastifyRequest) => accounts.session(request).userId

  const conversation = (convId: number) =>
    db.row<Conversation>`select * from conversations where id = ${convId}`

  /** Returns the remaining minutes of a user's mute in a group. Not positive if they aren't muted. */
  const mutedMinutes = (convId: number, userId: number) => {
    const [until = 0] = db.values<number>`select until from silences
      where convId = ${convId} and userId = ${userId}`
    return (until - Date.now()) / 60_000
  }

  /** Returns a member. Muted admins count as normal members, so that they can't unmute themselves. */
  function member(convId: number, userId: number): Member | undefined {
    const found = db.row<Member>`select * from members
      where convId = ${convId} and userId = ${userId}`
    const isMutedAdmin = found?.role === 'admin' && mutedMinutes(convId, userId) > 0
    return isMutedAdmin ? { ...found, role: 'member' } : found
  }

  const members = (convId: number) =>
    db.values<number>`select userId from members where convId = ${convId}`

  /** Returns a conversation and the user's membership, or throws. */
  function requireMember(convId: number, userId: number) {
    const found = conversation(convId)
    const membership = member(convId, userId)
    if (!found || !membership)
      throw new ServiceError(404, '会话不存在或你已不在其中', 'NO_CONVERSATION')
    return { conversation: found, member: membership }
  }

  function requireAdmin(convId: number, userId: number) {
    const found = requireMember(convId, userId)
    if (found.conversation.type !== 'group' || found.member.role === 'member') {
      checkNotMuted(convId, userId)
      throw new ServiceError(403, '仅群主和管理员可以操作', 'NOT_ADMIN')
    }
    return found
  }

  function checkNotMuted(convId: number, userId: number) {
    const minutes = mutedMinutes(convId, userId)
    if (minutes <= 0) return
    const [text, length] =
      minutes <= 90
        ? ['你已被禁言,{n} 分钟后可以发言', minutes]
        : minutes <= 48 * 60
          ? ['你已被禁言,{n} 小时后可以发言', minutes / 60]
          : ['你已被禁言,{n} 天后可以发言', minutes / 60 / 24]
    const message = translateFor(userId, text, { n: String(Math.ceil(length)) })
    throw new ServiceError(403, message, MUTED)
  }

  const nameOf = (userId: number) => nameToShow(people.person(userId))

  /** Translates a system text to a user's language. */
  const translateFor = (readerId: number, text: string, values: Record<string, string>) =>
    inLanguage(text, accounts.languageOf(readerId), values)

  const translatedBody = ({ body, filled }: Pick<Message, 'body' | 'filled'>, readerId: number) =>
    body && filled ? translateFor(readerId, body, JSON.parse(filled)) : body

  const preview = (message: Pick<Message, 'type' | 'body' | 'filled'>, readerId: number) =>
    previewOf({ type: message.type, body: translatedBody(message, readerId) })

  const messageAt = (convId: number, seq: number) =>
    db.row<Message>`select * from messages where convId = ${convId} and seq = ${seq}`

  function quoted({ convId, seq, replySeq }: Message, readerId: number): StoredMessage['replyTo'] {
    // The quoted message must be older. Otherwise a later message could change the meaning of the reply.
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
      text: Array.from(preview(message, readerId)).slice(0, EXCERPT_LENGTH).join(''),
      sender: message.senderId ? nameOf(message.senderId) : null,
    }
  }

  function messageFor(message: Message, readerId: number): StoredMessage {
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
      body: moderated ? null : translatedBody(message, readerId),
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
    const saved = db.insert<Message>('messages', {
      convId,
      seq,
      senderId,
      type,
      body,
      filled: values ? JSON.stringify(values) : null,
      clientMsgId,
      replySeq: message.replySeq ?? null,
      mentions: mentions?.length ? JSON.stringify(mentions) : null,
      aboutId: message.aboutId ?? personInCard(service, message) ?? null,
      createdAt,
    })
    for (const address of filesOf(saved)) {
      db.run`insert into message_files values (${address}, ${saved.id})`
    }
    db.run`update members set listed = 1 where convId = ${convId} and not listed`
    return saved
  })

  /**
   * Returns the members who may not see the quoted message, because they have cleared or reported it, or
   * blocked its author.
   */
  function membersWithoutQuote({ convId, replySeq }: Message): Set<number> {
    const quoted = replySeq && messageAt(convId, replySeq)
    if (!quoted) return new Set()
    return new Set(db.values<number>`select userId from members
      where convId = ${convId} and (clearedSeq >= ${replySeq}
        or exists (select 1 from blocks where user_id = userId and blocked_id = ${quoted.senderId})
        or exists (select 1 from chat_reports
          where reporterId = userId and messageId = ${quoted.id}))`)
  }

  /** Returns the sender's name for a group message. Null for the assistant and in direct chats. */
  function writerIn(convId: number, senderId: number): string | null {
    if (!senderId || conversation(convId)?.type !== 'group') return null
    return member(convId, senderId)?.card ?? nameOf(senderId)
  }

  function write(message: NewMessage): Message {
    const saved = store(message)
    const { convId, senderId } = saved
    const withoutQuote = membersWithoutQuote(saved)
    /** Users who get the same content, so that it is created only once. */
    const audiences = new Map<string, number[]>()
    for (const userId of connectedUsers(members(convId))) {
      const variant = `${accounts.languageOf(userId)} ${withoutQuote.has(userId)}`
      const others = audiences.get(variant)
      if (others) others.push(userId)
      else audiences.set(variant, [userId])
    }
    const senderName = writerIn(convId, senderId)
    for (const userIds of audiences.values()) {
      const content = messageFor(saved, userIds[0] ?? 0)
      push(userIds, { type: 'msg', message: { ...content, ...(senderName && { senderName }) } })
    }
    return saved
  }

  /** Deletes the files of a removed message, unless another message contains them. */
  function deleteFiles(message: Message) {
    for (const address of filesOf(message)) {
      const otherMessages = db.rows<Message>`select messages.* from message_files
        join messages on id = messageId where address = ${address}`
      if (otherMessages.some(({ body }) => body !== null)) continue
      // The last message may be a copy, but only the first sender owns the file.
      const senders = new Set([message, ...otherMessages].map(({ senderId }) => senderId))
      for (const senderId of senders) service.uploads.delete(address, senderId)
    }
  }

  /** Replaces a message by a note. `removed` means that somebody else than the sender did it. */
  function recall(message: Message, removed = false) {
    db.run`update messages set type = 'recall', body = null, filled = null, replySeq = null,
      mentions = null, removed = ${Number(removed)} where id = ${message.id}`
    deleteFiles(message)
    const { convId, seq } = message
    push(members(convId), { type: 'recall', convId, seq, removed })
  }

  /** Permanently deletes messages and returns them. */
  function erase(where: string, ...values: (number | string)[]): Message[] {
    const erased = db
      .prepare(`delete from messages where ${where} returning *`)
      .all(...values) as Message[]
    for (const message of erased) deleteFiles(message)
    return erased
  }

  function applyRetention({ id, retentionSec }: Conversation) {
    if (!retentionSec) return
    const oldestAllowed = new Date(Date.now() - retentionSec * 1000).toISOString()
    const first = db.row<Message>`select * from messages where convId = ${id} order by seq limit 1`
    if (first && first.createdAt < oldestAllowed)
      erase('convId = ? and createdAt < ?', id, oldestAllowed)
  }

  return {
    push,
    userOf,
    conversation,
    member,
    members,
    requireMember,
    requireAdmin,
    checkNotMuted,
    nameOf,
    translateFor,
    preview,
    messageFor,
    write,
    recall,
    erase,
    applyRetention,
    role: (convId: number, userId: number) => member(convId, userId)?.role ?? null,
    /** Posts a system message, which each member sees in their own language. It can mention a user. */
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
