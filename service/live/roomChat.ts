/*
 * Serves the messages of a live room and lets managers hide them, members send reactions, and
 * people report the room. Each request first gets the room and the rights of its sender from
 * `core`. Changes are saved before they are pushed to the members. Reactions are only pushed, so
 * they don't appear in the message history.
 */
import { z } from 'zod'
import { REACTIONS } from '../../src/live/room/reactions'
import type { Service } from '../context'
import { id, maybe, text, whole } from '../fields'
import { clientId } from '../idempotency'
import { takes } from '../requests'
import { looksLikeScam } from '../scamFilter'
import { words } from '../social/words'
import { type Core, isManager, nowSec } from './core'
import { inRoom, ROOM, toRoom } from './paths'
import { refuse } from './refuse'
import type { Screens } from './screens'
import type { LineRow } from './tables'

const PAGE = 50
const MAX_MESSAGE_CHARS = 1000

/** The chat of a room, with moderation and reports. */
export function roomChat({ app, db, accounts, once }: Service, core: Core, screens: Screens) {
  const pages = takes({ params: toRoom, query: { beforeId: maybe(id) } })
  app.get(`${ROOM}/messages`, pages, (request) => {
    const { room } = core.admitted(request)
    // Without beforeId, or with 0, the limit is above every id, so the newest messages are
    // returned.
    const before = request.query.beforeId || Number.MAX_SAFE_INTEGER
    const lines = db.rows<LineRow>`
      select * from live_lines where roomId = ${room.id} and id < ${before} and not hidden
      order by id desc limit ${PAGE}`
    // The query takes the newest lines first, so that the limit drops the oldest. Reversing them
    // puts the page in reading order.
    return { messages: lines.reverse().map(core.asLine) }
  })

  app.post(
    `${ROOM}/messages`,
    takes({
      params: toRoom,
      body: {
        kind: z.literal('text'),
        content: words(MAX_MESSAGE_CHARS, 12).refine(Boolean),
        clientId,
      },
    }),
    (request) => {
      const { room, member, userId } = core.inside(request)
      const { kind, content, clientId } = request.body
      // These checks come before `once`, so a repeated request from someone muted in the meantime
      // is refused too. Managers are exempt from the scam filter only.
      if (member.chatMuted) throw refuse('muted')
      if (!isManager(member.role) && looksLikeScam(content)) throw refuse('swindle')
      // The key combines room, sender and client id, so the same client id in another room or from
      // another user counts as a separate message.
      return once({ what: `line in ${room.id}`, by: userId, name: clientId }, () => ({
        message: core.say(room.id, { userId, kind, content, clientKey: clientId }),
      }))
    },
  )

  app.post(`${ROOM}/messages/clear`, inRoom, (request) => {
    const { room } = core.managed(request)
    // Lines are hidden, not deleted, so the message counts in the host's history still include
    // them.
    db.run`update live_lines set hidden = 1 where roomId = ${room.id}`
    core.push(room.id, { type: 'message_clear' })
  })

  const message = takes({ params: { ...toRoom, messageId: id } })
  app.post(`${ROOM}/messages/:messageId/hide`, message, (request) => {
    const { room } = core.managed(request)
    const { messageId } = request.params
    // The room is part of the condition, so managers can't hide messages of other rooms. Hiding a
    // line twice succeeds, because SQLite also counts matched rows whose value stays the same.
    const { changes } = db.run`
      update live_lines set hidden = 1 where id = ${messageId} and roomId = ${room.id}`
    if (!changes) throw refuse('badParam')
    core.push(room.id, { type: 'message_hide', messageId })
  })

  const reaction = takes({ params: toRoom, body: { emoji: z.enum(REACTIONS) } })
  app.post(`${ROOM}/reaction`, reaction, (request) => {
    const { room, userId } = core.inside(request)
    const { emoji } = request.body
    core.push(room.id, { type: 'reaction', userId, emoji })
  })

  const report = takes({
    params: toRoom,
    body: {
      reason: text().min(1),
      targetUserId: maybe(id),
      messageId: maybe(id),
      mediaId: maybe(id),
      mediaPage: maybe(whole()),
    },
  })
  app.post(`${ROOM}/report`, report, (request) => {
    // Uses the session and the running room instead of `core.inside`, so that being present is not
    // required.
    const { userId } = accounts.session(request)
    const room = core.running(request.params.code)
    // Removed members can still report the room.
    if (!core.memberOf(room.id, userId)) throw refuse('notInRoom')
    // The evidence is whatever `screens` returns at the moment of the report. Room and reporter
    // come from the service, not from the body.
    db.insert('live_reports', {
      ...request.body,
      roomId: room.id,
      reporterId: userId,
      evidence: screens.picture(room.id),
      createdAt: nowSec(),
    })
  })
}
