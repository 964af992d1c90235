import type { Database } from './db'

/** Forgets what a user has beyond so many rows of a table, the oldest first: only a script needs more. */
export const keepNewest = (db: Database, table: string, userId: number, most: number) =>
  db
    .prepare(
      `delete from ${table} where user_id = ?1 and rowid <= (
         select rowid from ${table} where user_id = ?1 order by rowid desc limit 1 offset ?2)`,
    )
    .run(userId, most)

/**
 * Keeps the row that was just added, and so many in all. Those of an hour with many go first: whoever got
 * hold of one e-mailed code could else crowd out what the owner has, and whatever the owner adds later.
 */
export const deleteFromBusiestHour = (db: Database, table: string, userId: number, most: number) =>
  db
    .prepare(
      `delete from ${table} where rowid in (
         select rowid from ${table} where user_id = ?
         order by rowid = last_insert_rowid() desc,
           count(*) over (partition by substr(created_at, 1, 13)), created_at desc limit -1 offset ?)`,
    )
    .run(userId, most)
