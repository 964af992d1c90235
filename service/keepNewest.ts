import type { Database } from './db'

/** Deletes a user's oldest rows in a table if there are too many. Only scripts reach the limit. */
export const keepNewest = (db: Database, table: string, userId: number, maxRows: number) =>
  db
    .prepare(
      `delete from ${table} where user_id = ?1 and rowid <= (
         select rowid from ${table} where user_id = ?1 order by rowid desc limit 1 offset ?2)`,
    )
    .run(userId, maxRows)

/**
 * Limits a user's rows in a table, but keeps the new one. Deletes from the hour with most rows first:
 * otherwise, somebody with a stolen e-mail code could push out the owner's rows.
 */
export const deleteFromBusiestHour = (
  db: Database,
  table: string,
  userId: number,
  maxRows: number,
) =>
  db
    .prepare(
      `delete from ${table} where rowid in (
         select rowid from ${table} where user_id = ?
         order by rowid = last_insert_rowid() desc,
           count(*) over (partition by substr(created_at, 1, 13)), created_at desc limit -1 offset ?)`,
    )
    .run(userId, maxRows)
