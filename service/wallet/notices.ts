import type { FastifyRequest } from 'fastify'
import { z } from 'zod'
import { HOUR } from '../../src/platform/durations'
import { nameToShow } from '../chat/core'
import type { Service } from '../context'
import type { Database } from '../db'
import { id, maybe, pageSize, text } from '../fields'
import { inLanguage, readerLanguage } from '../language'
import { takes } from '../requests'
import { BASE } from './base'

const BOXES = ['tx', 'security', 'notice', 'social'] as const
type Box = (typeof BOXES)[number]

/** Optional categories. Users who turned one off get neither a push nor an inbox entry. */
export const PUSH_CATEGORIES = ['chat', 'contacts', 'live', 'social', 'feed', 'market'] as const

/** `title` and `body` are Chinese source texts; `values` fill their placeholders. */
export const notice = z.object({
  box: z.enum(BOXES),
  kind: text(),
  title: text(),
  body: text(2000).optional(),
  values: z.record(z.string(), z.string()).optional(),
  severity: z.enum(['alert', 'warning']).optional(),
  data: z.record(z.string(), z.unknown()).optional(),
  linkUrl: text(2000).optional(),
  category: z.enum(PUSH_CATEGORIES).optional(),
  /** The account that caused it. The notice is deleted with this account. */
  from: id.optional(),
})
export type Notice = z.output<typeof notice>

type Row = {
  id: number
  box: Box
  kind: string
  severity: string | null
  title: string
  body: string | null
  filled: string
  data: string | null
  link_url: string | null
  created_at: string
  is_read: 0 | 1
  from_id: number | null
}

/** Per box, so that nobody can push out a warning with other notices. */
const MAX_IN_BOX = 500
/** Per sender and hour, because each notice makes a phone ring. */
const MAX_FROM_ONE = 30
/** Phones with their own read state, per user. A phone above the limit sees old warnings as new. */
const MAX_READERS = 50

export type Notices = ReturnType<typeof notices>

/** The inbox, to which every part of the service can add. */
export function notices(db: Database) {
  db.exec(`
    create table if not exists notices (
      id integer primary key autoincrement,
      user_id integer not null references users on delete cascade,
      box text not null, kind text not null, severity text, title text not null, body text,
      filled text not null, data text, link_url text, created_at text not null,
      is_read integer not null default 0, from_id integer);
    create index if not exists notices_of_user on notices (user_id, id);
    create index if not exists notices_in_box on notices (user_id, box, id);
    create index if not exists unread_notices on notices (user_id, box) where is_read = 0;
    -- Warnings are read on each phone: whoever stole a session must not hide them from the owner's.
    create table if not exists read_warnings (
      notice_id integer not null references notices on delete cascade, reader text not null,
      primary key (notice_id, reader));
    create table if not exists push_preferences (
      user_id integer not null references users on delete cascade, category text not null,
      wanted integer not null, primary key (user_id, category));
  `)

  /** Number of notices that one account caused for a user within an hour. */
  const toldBy = (fromId: number, userId: number) =>
    db.value<number>`select count(*) from notices where user_id = ${userId} and from_id = ${fromId}
      and created_at > ${new Date(Date.now() - HOUR).toISOString()}`

  return {
    /** `cause` is the request that led to the notice. The phone that sent it needs no warning. */
    add(userId: number, notice: Notice, cause?: Pick<FastifyRequest, 'headers'>) {
      const { box, kind, severity, title, body, from, values = {}, data } = notice
      const refused = db.row`select 1 from push_preferences where user_id = ${userId}
        and category = ${notice.category ?? ''} and wanted = 0`
      if (refused) return
      if (from && toldBy(from, userId) >= MAX_FROM_ONE) return
      const { id } = db.insert<Row>('notices', {
        user_id: userId,
        box,
        kind,
        severity,
        title,
        body,
        filled: JSON.stringify(values),
        data: data && JSON.stringify(data),
        link_url: notice.linkUrl,
        created_at: new Date().toISOString(),
        from_id: from,
      })
      const reader = cause?.headers['x-reader-id']
      if (reader) db.run`insert into read_warnings values (${id}, ${String(reader).slice(0, 100)})`
      db.run`delete from notices where user_id = ${userId} and box = ${box} and id <= (
        select id from notices where user_id = ${userId} and box = ${box}
        order by id desc limit 1 offset ${MAX_IN_BOX})`
    },
    /** Marks notices as read whose request is done. */
    settle(userId: number, kind: string, linkUrl: string) {
      db.run`update notices set is_read = 1 where user_id = ${userId} and kind = ${kind}
        and link_url = ${linkUrl}`
    },
  }
}

/** The inbox without social entries, which have their own list. */
const INBOX_BOXES = BOXES.filter((box) => box !== 'social')

const box = maybe(z.enum(['all', ...BOXES]))

const boxesOf = (requested: z.output<typeof box>): readonly Box[] =>
  !requested || requested === 'all' ? INBOX_BOXES : [requested]

/** An ID that the phone chose, independent of its session. */
const reader = maybe(text(100))

export function inbox(service: Service) {
  const { app, db, accounts } = service
  accounts.onDelete((userId) => db.run`delete from notices where from_id = ${userId}`)

  // A new phone starts with old warnings marked as read.
  const isUnread = `is_read = 0
    and (box <> 'security' or created_at > strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '-30 days'))
    and not exists (select 1 from read_warnings where notice_id = notices.id and reader = ?)`

  app.get(
    `${BASE}/notifications`,
    takes({
      query: { box, before: maybe(id), limit: pageSize(30, 100), lang: maybe(text(20)), reader },
    }),
    (request) => {
      const { userId } = accounts.session(request)
      const { box, before, limit: size, reader = '' } = request.query
      const lang = readerLanguage(request.headers, request.query.lang)
      const boxes = boxesOf(box)
      const rows = db
        .prepare(
          `select *, not (${isUnread}) as is_read from notices where user_id = ? and id < ?
           and box in (${boxes.map(() => '?').join()}) order by id desc limit ?`,
        )
        .all(reader, userId, before || Number.MAX_SAFE_INTEGER, ...boxes, size + 1) as Row[]

      const counts = db
        .prepare(
          `select box, count(*) as unread from notices where user_id = ? and ${isUnread} group by box`,
        )
        .all(userId, reader) as { box: Box; unread: number }[]
      const unreadBy = Object.fromEntries(
        BOXES.map((name) => [name, counts.find((count) => count.box === name)?.unread ?? 0]),
      ) as Record<Box, number>

      return {
        list: rows.slice(0, size).map((row) => {
          const from = row.from_id ? service.people.person(row.from_id) : null
          const values = JSON.parse(row.filled)
          // The sender's current name, because many users choose one only later.
          if (from?.handle && values.name) values.name = nameToShow(from)
          return {
            id: row.id,
            box: row.box,
            kind: row.kind,
            severity: row.severity,
            title: inLanguage(row.title, lang, values),
            body: row.body && inLanguage(row.body, lang, values),
            data: row.data && JSON.parse(row.data),
            link_url: row.link_url,
            created_at: row.created_at,
            is_read: row.is_read,
          }
        }),
        hasMore: rows.length > size,
        unread: boxes.reduce((sum, name) => sum + unreadBy[name], 0),
        unreadBy,
      }
    },
  )

  app.post(
    `${BASE}/notifications/read/:id`,
    takes({ params: { id: z.union([z.literal('all'), id]) }, query: { box, reader } }),
    (request) => {
      const { userId } = accounts.session(request)
      const { id } = request.params
      const { box, reader = '' } = request.query
      const ownNotices = db.rows<{ id: number; box: Box }>`select id, box from notices
        where user_id = ${userId}`
      const read = ownNotices.filter((row) =>
        id === 'all' ? boxesOf(box).includes(row.box) : row.id === id,
      )
      db.transaction(() => {
        for (const { id, box } of read) {
          if (box !== 'security') db.run`update notices set is_read = 1 where id = ${id}`
          else db.run`insert or ignore into read_warnings values (${id}, ${reader})`
        }
        db.run`delete from read_warnings
          where notice_id in (select id from notices where user_id = ${userId})
          and reader in (select reader from read_warnings join notices on id = notice_id
            where user_id = ${userId} group by reader
            order by max(read_warnings.rowid) desc limit -1 offset ${MAX_READERS})`
      })()
    },
  )
}
