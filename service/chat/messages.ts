/*
 * Registers the HTTP routes with which chat members list, send, recall, mark as read, burn, clear
 * and report messages, and show that they are typing. Each handler takes the user from the
 * request, and changes to a chat come only after a membership or write check through core or
 * permissions. Positions in a chat are seq numbers: a member's clearedSeq and readSeq and the
 * conversation's lastSeq and burnAfter are compared with them to decide what is shown, read or
 * erased. The tables are changed first, and then a frame is pushed to the users whose view is
 * affected.
 */
import { z } from 'zod'
import { DAY } from '../../src/platform/durations'
import type { Service } from '../context'
import { ServiceError, tooManyRequests } from '../errors'
import { id, maybe, pageSize, text, whole } from '../fields'
import { takes } from '../requests'
import type { Assistant } from './assistant'
import { messageBody, sentTypes } from './bodies'
import { type Core, chosenPeople } from './core'
import type { Permissions } from './permissions'
import type { Message } from './tables'

export const IM = '/api/im/v1/im'

/** The app offers this for two minutes. The rest is time for the request. */
const RECALL_WITHIN_MS = 130_000
/** Limit per day for messages to a user who isn't a friend and has never replied. */
const MAX_UNANSWERED = 50
/** Offline phones may resend a message that was already read and deleted. It is refused for this time. */
const BURNT_RETENTION_MS = DAY

/** Routes for messages. */
export function messages(
  service: Service,
  core: Core,
  permissions: Permissions,
  assistant: Assistant,
) {
  const { app, db, isWithinLimit } = service

  // Matches on the chat as well as the message ID, so an ID from another chat gives 404. It
  // doesn't check membership itself, so callers must do that for the same chat first.
  const messageIn = (convId: number, messageId: number) => {
    const message = db.row<Message>`select * from messages
      where convId = ${convId} and id = ${messageId}`
    if (!message) throw new ServiceError(404, '消息不存在', 'NO_MESSAGE')
    return message
  }

  app.get(
    `${IM}/messages`,
    takes({
      query: {
        convId: id,
        afterSeq: maybe(whole()),
        beforeSeq: maybe(whole()),
        limit: pageSize(50, 100),
      },
    }),
    (request) => {
      const userId = core.userOf(request)
      const { convId, afterSeq, beforeSeq, limit } = request.query
      const { conversation, member } = core.requireMember(convId, userId)
      core.applyRetention(conversation)
      // Both bounds are exclusive, and a member never gets messages at or below their clearedSeq,
      // whatever afterSeq says. With seqs 1 to 200 and a limit of 50, no bounds give 151 to 200,
      // afterSeq 100 gives 101 to 150, and beforeSeq 151 also gives 101 to 150. Zero counts as no
      // bound.
      const after = Math.max(member.clearedSeq, afterSeq ?? 0)
      const rows = db
        .prepare(
          `select * from messages where convId = ? and seq > ? and seq < ?
           order by seq ${afterSeq ? 'asc' : 'desc'} limit ?`,
        )
        .all(convId, after, beforeSeq || Number.MAX_SAFE_INTEGER, limit) as Message[]
      // Without afterSeq the query runs newest first, so that the limit keeps the latest rows.
      // Sorting gives the client ascending order in both cases.
      rows.sort((left, right) => left.seq - right.seq)
      return { messages: rows.map((row) => core.messageFor(row, userId)) }
    },
  )

  const newMessage = takes({
    body: {
      convId: id,
      clientMsgId: text(100).min(1),
      type: z.enum(sentTypes),
      body: text(20_000),
      replyToSeq: maybe(whole()),
      mentions: chosenPeople,
    },
  })

  // True if the user has sent 50 messages to a single chat within a day, nobody else has ever
  // written there, and no member is a friend. One reply of any age makes the count 0, because the
  // "not exists" part has no time limit. Rows with senderId 0 don't count as a reply.
  function isIgnored(convId: number, userId: number) {
    if (core.conversation(convId)?.type !== 'single') return false
    const since = new Date(Date.now() - DAY).toISOString()
    const unansweredCount = db.value<number>`select count(*) from messages
      where convId = ${convId} and senderId = ${userId} and createdAt > ${since} and not exists (
        select 1 from messages where convId = ${convId} and senderId not in (0, ${userId}))`
    if (unansweredCount < MAX_UNANSWERED) return false
    return !core.members(convId).some((otherId) => permissions.friends(userId, otherId))
  }

  app.post(`${IM}/messages`, newMessage, (request) => {
    const userId = core.userOf(request)
    const { convId, clientMsgId, type, body, replyToSeq, mentions } = request.body
    // A retry after a lost response.
    const existing = db.row<Message>`select * from messages
      where convId = ${convId} and clientMsgId = ${clientMsgId}
      and clientMsgId <> ''` // needed to use the index, which excludes empty IDs
    // Comes before the permission and rate checks, so a retry gets the stored message back without
    // using up a limit, even if the user may no longer write.
    if (existing?.senderId === userId) return { message: core.messageFor(existing, userId) }
    if (db.row`select 1 from burnt where convId = ${convId} and clientMsgId = ${clientMsgId}`) {
      throw new ServiceError(410, '消息不存在', 'BURNT')
    }

    permissions.checkMayWrite(convId, userId)
    // Another member has used the same ID on purpose: all members can see the IDs.
    if (existing) throw new ServiceError(409, '请求参数有误', 'ID_TAKEN')
    // This limit is counted per chat and user, the later one per user over all chats. A message
    // refused as unanswered never reaches the later one.
    if (!isWithinLimit('messagesInChat', `${convId} ${userId}`)) throw tooManyRequests()
    if (isIgnored(convId, userId)) {
      throw new ServiceError(409, '对方还没有回复你,请稍后再发', 'UNANSWERED')
    }
    if (!isWithinLimit('messages', userId)) {
      throw new ServiceError(429, '你 24 小时内发送的消息过多,请稍后再发', 'TOO_MANY_MESSAGES')
    }
    // Mentions of people outside the chat are dropped without an error: with members 1 and 4,
    // mentions of 4 and 9 become just 4.
    const members = core.members(convId)
    const message = core.write({
      convId,
      senderId: userId,
      type,
      body: messageBody(service, type, body, userId),
      clientMsgId,
      replySeq: replyToSeq || undefined,
      mentions: mentions.filter((id) => members.includes(id)),
    })
    assistant.respondTo(message)
    return { message: core.messageFor(messageIn(convId, message.id), userId) }
  })

  app.post(`${IM}/recall`, takes({ body: { convId: id, messageId: id } }), (request) => {
    const userId = core.userOf(request)
    const { conversation, member } = core.requireMember(request.body.convId, userId)
    const message = messageIn(conversation.id, request.body.messageId)
    const isOwn = message.senderId === userId
    // The age must be strictly below the limit: after 125 seconds the sender can still recall,
    // after exactly 130 no longer. Group members with a role other than "member" can recall any
    // message at any age.
    const isRecent = Date.now() - Date.parse(message.createdAt) < RECALL_WITHIN_MS
    const isAdmin = conversation.type === 'group' && member.role !== 'member'
    if (!isAdmin && !(isOwn && isRecent)) {
      throw new ServiceError(403, '只能撤回自己 2 分钟内的消息', 'TOO_LATE')
    }
    // Recalling twice succeeds and changes nothing. The second argument is true if an admin
    // recalls somebody else's message.
    if (message.type !== 'recall') core.recall(message, !isOwn)
  })

  app.post(`${IM}/read`, takes({ body: { convId: id, seq: whole() } }), (request) => {
    const userId = core.userOf(request)
    const { conversation, member } = core.requireMember(request.body.convId, userId)
    // Limited to lastSeq, since a higher value would mark future messages as read. With lastSeq 40
    // and readSeq 30, a request for 100 stores 40. Repeated or late requests stop at the next
    // line, so readSeq never moves back here.
    const seq = Math.min(request.body.seq, conversation.lastSeq)
    if (seq <= member.readSeq) return
    db.run`update members set readSeq = ${seq} where convId = ${conversation.id}
      and userId = ${userId}`
    // Read receipts show when somebody is online. Groups and users blocked by the reader don't get them.
    const getsReceipt = (id: number) =>
      id === userId || (conversation.type === 'single' && !service.people.hasBlock(id, userId))
    const frame = { type: 'read', convId: conversation.id, userId, seq }
    core.push(core.members(conversation.id).filter(getsReceipt), frame)
  })

  app.post(`${IM}/typing`, takes({ body: { convId: id } }), (request) => {
    const userId = core.userOf(request)
    const { convId } = request.body
    permissions.checkMayWrite(convId, userId)
    // Ends without an error, since a skipped typing signal loses nothing.
    if (!isWithinLimit('typing', userId)) return
    // Not sent before the first message, because the chat isn't in the other user's list yet. Not sent to
    // blocked users either.
    const others = db.values<number>`select userId from members
      where convId = ${convId} and userId <> ${userId} and listed and not exists (
        select 1 from blocks where (user_id = userId and blocked_id = ${userId})
        or (user_id = ${userId} and blocked_id = userId))`
    core.push(others, { type: 'typing', convId, userId })
  })

  const seenRange = takes({ body: { convId: id, upToSeq: whole(), fromSeq: maybe(whole()) } })
  app.post(`${IM}/burn`, seenRange, (request) => {
    const userId = core.userOf(request)
    const { conversation } = core.requireMember(request.body.convId, userId)
    const { id: convId, burnAfter, lastSeq } = conversation
    const upToSeq = Math.min(request.body.upToSeq, lastSeq)
    if (burnAfter === null) return
    // Blocked users can neither delete messages nor send read receipts.
    if (core.members(convId).some((id) => service.people.hasBlock(id, userId))) return
    // Keeps older messages if only new ones disappear, and messages that the user hasn't seen.
    const afterSeq = Math.max(burnAfter, (request.body.fromSeq ?? 0) - 1)
    // Red packets can still be claimed later.
    const erased = core.erase(
      `convId = ? and seq > ? and seq <= ? and senderId <> ?
       and type not in ('system', 'redpacket')`,
      convId,
      afterSeq,
      upToSeq,
      userId,
    )
    if (erased.length === 0) return
    const now = Date.now()
    // Expired entries are removed only here, when something new is burnt. The remaining ones make
    // the send route answer 410 to a resend.
    db.run`delete from burnt where at < ${now - BURNT_RETENTION_MS}`
    for (const { clientMsgId } of erased) {
      db.run`insert or ignore into burnt values (${convId}, ${clientMsgId}, ${now})`
    }
    // The range has the same bounds as the deletion, but can also span messages that were kept,
    // such as those sent by the user in "by".
    const frame = { type: 'burn', convId, upToSeq, afterSeq, by: userId }
    core.push(core.members(convId), frame)
  })

  app.post(`${IM}/conversations/:id/clear`, takes({ params: { id } }), (request) => {
    const userId = core.userOf(request)
    const { id: convId, lastSeq: upToSeq } = core.requireMember(
      request.params.id,
      userId,
    ).conversation
    // Moves only this member's markers and deletes no messages, so the others still see the chat.
    // With lastSeq 40, the list starts at 41 for this user. Moving readSeq as well keeps it from
    // falling behind clearedSeq.
    db.run`update members set clearedSeq = ${upToSeq}, readSeq = ${upToSeq}
      where convId = ${convId} and userId = ${userId}`
    core.push([userId], { type: 'cleared', convId, upToSeq })
  })

  app.post(
    `${IM}/report`,
    takes({
      body: {
        convId: id,
        targetUserId: maybe(id),
        messageId: maybe(id),
        reason: z.enum(['spam', 'harassment', 'scam', 'other']),
      },
    }),
    (request) => {
      const userId = core.userOf(request)
      const { convId, targetUserId, messageId, reason } = request.body
      const { conversation, member } = core.requireMember(convId, userId)
      const message = messageId ? messageIn(conversation.id, messageId) : null
      // The sender of a reported message takes precedence over the targetUserId in the request. A
      // duplicate that the table rejects is ignored, and the steps below still run.
      db.run`insert or ignore into chat_reports values (${userId}, ${conversation.id},
        ${message?.senderId ?? targetUserId ?? null}, ${message?.id ?? null}, ${reason},
        ${message?.body ?? null}, ${new Date().toISOString()})`
      // A report without a message is only recorded, as there is nothing to hide.
      if (!message) return
      // A report hides the message for the user, or for all members if an admin reports it. The report
      // keeps its text.
      const isForAll = conversation.type === 'group' && member.role !== 'member'
      // Only a group admin's report changes the message row. For others, the report row is all
      // that is stored here, and the frame goes to the reporter alone.
      if (isForAll) db.run`update messages set moderated = 1 where id = ${message.id}`
      const frame = { type: 'hide', convId: conversation.id, seq: message.seq }
      core.push(isForAll ? core.members(conversation.id) : [userId], frame)
    },
  )
}
