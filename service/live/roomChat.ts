import { looksLikeSwindle } from '../chat/assistant'
import type { Service } from '../context'
import { type Core, isManager, nowSec } from './core'
import { pace } from './pace'
import { refuse } from './refuse'
import { type InRoom, ROOM } from './roomRoutes'
import type { Screens } from './screens'
import type { LineRow } from './tables'

const PAGE = 50
const LONGEST = 1000
/** Each may keep a picture. */
const REPORTS = 20
const REPORTS_WITHIN_MS = 10 * 60_000

type OfMessage = { Params: { code: string; messageId: string } }

/** What people write in a room, and how it is kept clean. */
export function roomChat({ app, db, accounts }: Service, core: Core, screens: Screens) {
  app.get<InRoom & { Querystring: { beforeId?: string } }>(`${ROOM}/messages`, (request) => {
    const { userId } = accounts.session(request)
    const { room } = core.admitted(request.params.code, userId)
    const before = Number(request.query.beforeId) || Number.MAX_SAFE_INTEGER
    const lines = db
      .prepare(
        `select * from live_lines where roomId = ? and id < ? and not hidden
         order by id desc limit ?`,
      )
      .all(room.id, before, PAGE) as LineRow[]
    return { messages: lines.reverse().map(core.asLine) }
  })

  app.post<InRoom & { Body?: { kind?: unknown; content?: unknown } }>(
    `${ROOM}/messages`,
    (request) => {
      const { userId } = accounts.session(request)
      const { room, member } = core.inside(request.params.code, userId)
      const { kind, content } = request.body ?? {}
      const text = typeof content === 'string' ? content.trim() : ''
      if (member.chatMuted) throw refuse('muted')
      if (kind !== 'text' || !text || text.length > LONGEST) throw refuse('badParam')
      if (!isManager(member.role) && looksLikeSwindle(text)) throw refuse('badTexts')
      return { message: core.say(room.id, { userId, kind, content: text }) }
    },
  )

  app.post<InRoom>(`${ROOM}/messages/clear`, (request) => {
    const { userId } = accounts.session(request)
    const { room } = core.managed(request.params.code, userId)
    db.prepare('update live_lines set hidden = 1 where roomId = ?').run(room.id)
    core.push(room.id, { type: 'message_clear' })
    return { ok: true }
  })

  app.post<OfMessage>(`${ROOM}/messages/:messageId/hide`, (request) => {
    const { userId } = accounts.session(request)
    const { room } = core.managed(request.params.code, userId)
    const messageId = Number(request.params.messageId) || 0
    const { changes } = db
      .prepare('update live_lines set hidden = 1 where id = ? and roomId = ?')
      .run(messageId, room.id)
    if (!changes) throw refuse('badParam')
    core.push(room.id, { type: 'message_hide', messageId })
    return { ok: true }
  })

  app.post<InRoom & { Body?: { emoji?: unknown } }>(`${ROOM}/reaction`, (request) => {
    const { userId } = accounts.session(request)
    const { room } = core.inside(request.params.code, userId)
    const emoji = request.body?.emoji
    if (typeof emoji !== 'string' || !emoji || emoji.length > 16) throw refuse('badParam')
    core.push(room.id, { type: 'reaction', userId, emoji })
    return { ok: true }
  })

  const mayReport = pace(REPORTS, REPORTS_WITHIN_MS)
  type Report = Partial<
    Record<'reason' | 'targetUserId' | 'messageId' | 'mediaId' | 'mediaPage', unknown>
  >
  app.post<InRoom & { Body?: Report }>(`${ROOM}/report`, (request) => {
    const { userId } = accounts.session(request)
    const { room } = core.admitted(request.params.code, userId)
    const { reason, targetUserId, messageId, mediaId, mediaPage } = request.body ?? {}
    if (typeof reason !== 'string' || !reason || reason.length > 200) throw refuse('badParam')
    if (!mayReport(userId)) throw refuse('tooFast')
    const number = (value: unknown) => Number(value) || null
    db.prepare(
      `insert into live_reports (roomId, reporterId, reason, targetUserId, messageId, mediaId,
         mediaPage, evidence, createdAt) values (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      room.id,
      userId,
      reason,
      number(targetUserId),
      number(messageId),
      number(mediaId),
      number(mediaPage),
      screens.picture(room.id),
      nowSec(),
    )
    return { ok: true }
  })
}
