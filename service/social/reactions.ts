/*
 * Stores likes and comments in two tables that posts and signals share, told apart by `kind`. A
 * caller creates one set of functions per kind and validates its requests with the schemas
 * exported here. Changes only write rows, so the radar routes call `counts` afterwards to answer
 * with new totals.
 */
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { flag, id, maybe } from '../fields'
import { clientId } from '../idempotency'
import { takes } from '../requests'
import { words } from './words'

const MAX_COMMENT = 600
/** Number of comments on a page, newest first. */
const MAX_SHOWN = 1000

type Comment = { id: number; user_id: number; text: string; at: number }

const byId = { params: { id } }
/** Validation of requests that change likes and comments. */
export const onLike = takes({ ...byId, body: { on: maybe(flag) } })
export const onComment = takes({ ...byId, body: { text: words(MAX_COMMENT, 12), clientId } })

export type Reactions = ReturnType<typeof reactions>

/** Likes and comments of posts or signals. */
export function reactions({ db, accounts, people }: Service, kind: 'post' | 'signal') {
  // Deletes rows of both kinds at once, so it does no harm that each call of `reactions` registers
  // this again.
  accounts.onDelete((userId) => {
    db.run`delete from social_likes where user_id = ${userId}`
    db.run`delete from social_comments where user_id = ${userId}`
  })
  // A block in either direction hides a comment from the count, but likes count regardless of
  // blocks.
  const readCounts = db.prepare(`select
    (select count(*) from social_likes where kind = :kind and item_id = :id and liked) as likeCount,
    (select count(*) from social_comments as comments
       where kind = :kind and item_id = :id and not exists (select 1 from blocks
         where (blocks.user_id = :readerId and blocked_id = comments.user_id)
         or (blocks.user_id = comments.user_id and blocked_id = :readerId))) as commentCount,
    (select count(*) from posts where quote_kind = :kind and quote_id = :id) as repostCount,
    exists (select 1 from social_likes where kind = :kind and item_id = :id and liked
      and user_id = :readerId) as liked`)

  return {
    counts(id: number, readerId: number | null) {
      // Without a reader, 0 takes the place of the ID, so the SQL doesn't compare with null.
      const row = readCounts.get({ kind, id, readerId: readerId ?? 0 }) as Record<string, number>
      const { likeCount, commentCount, repostCount, liked } = row
      return { likeCount, commentCount, repostCount, liked: Boolean(liked) }
    },

    /** Returns whether the user likes the item for the first time. */
    like(id: number, userId: number, on: boolean): boolean {
      // An unlike keeps the row with `liked` set to 0. On, off and on again therefore return true,
      // false and false, so switching back and forth counts as one first like.
      const { changes } =
        db.run`insert or ignore into social_likes values (${kind}, ${id}, ${userId}, ${Number(on)})`
      if (changes) return on
      db.run`update social_likes set liked = ${Number(on)} where kind = ${kind} and item_id = ${id}
        and user_id = ${userId}`
      return false
    },

    comment(id: number, userId: number, text: string) {
      if (!text) throw new ServiceError(400, '请输入内容', 'NO_TEXT')
      db.run`insert into social_comments
        values (null, ${kind}, ${id}, ${userId}, ${text}, ${Date.now()})`
      return { ok: true }
    },

    /** Oldest first. */
    comments(id: number, readerId: number | null) {
      // Sorting downwards makes the limit keep the newest comments; the rows are turned round
      // afterwards. Blocked authors are removed after the limit, so fewer than 1000 may remain
      // even if more are stored.
      const rows = db.rows<Comment>`select * from social_comments
        where kind = ${kind} and item_id = ${id} order by id desc limit ${MAX_SHOWN}`
      return rows
        .reverse()
        .filter(({ user_id }) => readerId === null || !people.hasBlock(readerId, user_id))
        .map((row) => ({
          ...people.person(row.user_id),
          id: row.id,
          text: row.text,
          createdAt: new Date(row.at).toISOString(),
        }))
    },
  }
}
