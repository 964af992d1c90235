/*
 * Keeps the rooms that hosts plan ahead in live_schedules, and the users who want a reminder in
 * live_reminders. A row begins as waiting and then becomes started or cancelled; nothing here
 * turns it back. Requests for one schedule load it through find, and those kept for its host go
 * through requireOwn, before anything is written. The lists are filtered from current() instead.
 * Users hear of a start, a cancellation or a due time through notify. Due times depend on a caller
 * that runs remind() repeatedly, because no timer is set here.
 */
import type { FastifyRequest } from 'fastify'
import type { LiveSchedule } from '../../src/api/live'
import type { Service } from '../context'
import { flag, id, whole } from '../fields'
import { type RequestOf, takes } from '../requests'
import { readerOf } from '../social/people'
import type { Notices } from '../wallet/notices'
import { type Core, nowSec } from './core'
import type { openRoom } from './openRoom'
import { LIVE } from './paths'
import { refuse } from './refuse'
import { isSame, type RoomPlan, readPlan, roomPlan } from './roomFields'

/** Hosts can start a little early. */
const EARLY_SEC = 300
/** After this time a schedule has expired. */
const LATE_SEC = 6 * 3600
const FARTHEST_SEC = 90 * 24 * 3600
/**
 * Counted per host over current(), so cancelled and expired schedules and those of ended rooms
 * free their place.
 */
const MAX_SCHEDULES = 20

/**
 * A row of live_schedules. scheduledAt is in seconds, like nowSec(), and roomCode stays null until
 * the start route writes it.
 */
type Row = RoomPlan & {
  id: number
  hostUserId: number
  scheduledAt: number
  status: 'waiting' | 'started' | 'cancelled'
  roomCode: string | null
  /** True after the reminders were sent. */
  told: 0 | 1
}

const byId = takes({ params: { id } })
type OfSchedule = RequestOf<{ id: number }>

/** Scheduled rooms and their reminders. */
export function schedules(
  service: Service,
  core: Core,
  news: Notices,
  open: ReturnType<typeof openRoom>,
) {
  const { app, db, accounts, people } = service
  // The primary key of live_reminders allows one row per user and schedule, which "insert or
  // ignore" relies on when a user asks twice.
  db.exec(`
    create table if not exists live_schedules (
      id integer primary key autoincrement,
      hostUserId integer not null references users on delete cascade, title text not null,
      intro text, micMode text not null, joinMode text not null, joinPass text,
      scheduledAt integer not null, status text not null default 'waiting', roomCode text,
      told integer not null default 0);
    create table if not exists live_reminders (
      scheduleId integer not null references live_schedules on delete cascade,
      userId integer not null references users on delete cascade, primary key (scheduleId, userId));
    create index if not exists live_schedules_by_time on live_schedules (scheduledAt);
  `)

  const userOf = (request: Pick<FastifyRequest, 'headers'>) => accounts.session(request).userId

  const remindedOf = (id: number) =>
    db.values<number>`select userId from live_reminders where scheduleId = ${id}`

  // A guest has a null readerId and gets reminded: false. remindCount counts all reminders, even
  // of users whom notify would skip because of a block.
  function describe(row: Row, readerId: number | null): LiveSchedule {
    const reminded = remindedOf(row.id)
    return {
      id: row.id,
      hostUserId: row.hostUserId,
      hostAvatar: people.person(row.hostUserId).avatarUrl ?? undefined,
      title: row.title,
      scheduledAt: row.scheduledAt,
      remindCount: reminded.length,
      reminded: readerId !== null && reminded.includes(readerId),
      status: row.status,
      roomCode: row.roomCode ?? undefined,
    }
  }

  /** Returns the schedules that have not expired, by time. */
  const current = () =>
    db.rows<Row>`
      select * from live_schedules where status <> 'cancelled'
      and scheduledAt > ${nowSec() - 24 * 3600}
      order by scheduledAt`.filter(({ status, roomCode, scheduledAt }) =>
      status === 'started'
        ? core.byCode(roomCode ?? '')?.status === 'live'
        : scheduledAt > nowSec() - LATE_SEC,
    )

  /** The mode of a started room may have changed. */
  const modeOf = ({ roomCode, joinMode }: Row) => core.byCode(roomCode ?? '')?.joinMode ?? joinMode

  /** Only the host sees a private schedule, because it contains the code of the room. */
  const mayKnow = (row: Row, readerId: number | null) =>
    row.hostUserId === readerId ||
    (modeOf(row) !== 'private' && !(readerId && people.hasBlock(readerId, row.hostUserId)))

  // Missing, cancelled and hidden schedules give the same error, so the answer doesn't reveal that
  // a private schedule exists.
  function find(request: OfSchedule, userId: number): Row {
    const row = db.row<Row>`select * from live_schedules where id = ${request.params.id}`
    if (!row || row.status === 'cancelled' || !mayKnow(row, userId)) throw refuse('notFound')
    return row
  }

  // Because find runs first, noRight reaches only users who may see the schedule; the others get
  // notFound.
  function requireOwn(request: OfSchedule): Row {
    const userId = userOf(request)
    const row = find(request, userId)
    if (row.hostUserId !== userId) throw refuse('noRight')
    return row
  }

  // The name of the schedule travels in values, apart from the message with its {title} slot.
  // Without a code the notice has no link.
  function notify(
    userIds: number[],
    title: string,
    { hostUserId, title: name }: Row,
    code?: string,
  ) {
    for (const userId of userIds) {
      if (people.hasBlock(userId, hostUserId)) continue // blocked since the reminder was set
      news.add(userId, {
        from: hostUserId,
        box: 'notice',
        category: 'live',
        kind: 'live_schedule',
        title,
        values: { title: name },
        linkUrl: code && `zelvian://live/${code}`,
      })
    }
  }

  const newPlan = takes({ body: { ...roomPlan, scheduledAt: whole() } })
  app.post(`${LIVE}/schedules`, newPlan, (request) => {
    const hostUserId = userOf(request)
    const { scheduledAt, ...plan } = request.body
    const newSchedule = { ...readPlan(plan), scheduledAt }
    const secondsUntilStart = scheduledAt - nowSec()
    // Both ends are excluded: a start right now is refused, and so is one exactly 7,776,000
    // seconds (90 days) ahead.
    if (!(secondsUntilStart > 0 && secondsUntilStart < FARTHEST_SEC)) throw refuse('badParam')
    const ownSchedules = current().filter((row) => row.hostUserId === hostUserId)
    const same = ownSchedules.find((row) => isSame(row, newSchedule))
    // A repeated request gets the existing schedule back. This comes before the limit, so a repeat
    // still succeeds for a host who has 20 schedules.
    if (same) return { schedule: describe(same, hostUserId) }
    if (ownSchedules.length >= MAX_SCHEDULES) throw refuse('tooFast')
    const row = db.insert<Row>('live_schedules', { ...newSchedule, hostUserId })
    return { schedule: describe(row, hostUserId) }
  })

  app.get(`${LIVE}/schedules/upcoming`, (request) => {
    const readerId = readerOf(service, request)
    const shown = current().filter((row) => mayKnow(row, readerId))
    // The cut comes after the filter, so hidden schedules don't use up any of the 50 places.
    return { schedules: shown.slice(0, 50).map((row) => describe(row, readerId)) }
  })

  app.get(`${LIVE}/schedules/mine`, (request) => {
    const userId = userOf(request)
    const ownSchedules = current().filter(({ hostUserId }) => hostUserId === userId)
    return { schedules: ownSchedules.map((row) => describe(row, userId)) }
  })

  const reminder = takes({ params: { id }, body: { on: flag } })
  app.post(`${LIVE}/schedules/:id/remind`, reminder, (request) => {
    const userId = userOf(request)
    const { id } = find(request, userId)
    // Both branches can be repeated without harm: a second insert is ignored, and a delete without
    // a row changes nothing.
    if (request.body.on) db.run`insert or ignore into live_reminders values (${id}, ${userId})`
    else db.run`delete from live_reminders where scheduleId = ${id} and userId = ${userId}`
  })

  app.post(`${LIVE}/schedules/:id/start`, byId, (request) => {
    const row = requireOwn(request)
    const { id, hostUserId, title, intro, micMode, joinMode, joinPass, scheduledAt } = row
    if (row.status === 'started') {
      // After a second tap the room has already started.
      if (core.byCode(row.roomCode ?? '')?.status === 'live') return { code: row.roomCode }
      // A schedule opens one room at most. Once that room is no longer live, the host needs a new
      // schedule.
      throw refuse('ended')
    }
    // A room planned for 10:00 can be opened from 9:55.
    if (scheduledAt > nowSec() + EARLY_SEC) throw refuse('badParam')
    const plan = { title, intro, micMode, joinMode, joinPass }
    // The room is opened before the row changes. If open throws, the schedule is still waiting and
    // the host can try again.
    const { code } = open(hostUserId, plan)
    db.run`
      update live_schedules set status = 'started', told = 1, roomCode = ${code} where id = ${id}`
    // The code is passed separately because row was read before the update and still has a null
    // roomCode.
    notify(remindedOf(id), '你预约的直播「{title}」开播了', row, code)
    return { code }
  })

  app.delete(`${LIVE}/schedules/:id`, byId, (request) => {
    const row = requireOwn(request)
    // Refuses a started schedule. A second cancellation doesn't get this far, because find already
    // answers notFound.
    if (row.status !== 'waiting') throw refuse('badParam')
    db.run`update live_schedules set status = 'cancelled' where id = ${row.id}`
    notify(remindedOf(row.id), '你预约的直播「{title}」已取消', row)
  })

  return {
    /** Sends the reminders that are due. */
    remind() {
      // Marks and reads the due rows in one statement, so a later run doesn't return them again,
      // even if sending a notice fails.
      const due = db.rows<Row>`
        update live_schedules set told = 1
        where status = 'waiting' and not told and scheduledAt <= ${nowSec()} returning *`
      for (const row of due) {
        // Too late to be useful, for example when remind() did not run for hours. A schedule for
        // 08:00 first seen at 14:01 stays marked as told, but nobody is notified.
        if (row.scheduledAt < nowSec() - LATE_SEC) continue
        notify([row.hostUserId], '你预约的直播「{title}」到时间了,现在可以开播', row)
        // The host may have set a reminder too, and has just received their own message.
        const others = remindedOf(row.id).filter((userId) => userId !== row.hostUserId)
        notify(others, '你预约的直播「{title}」即将开播', row)
      }
    },
  }
}
