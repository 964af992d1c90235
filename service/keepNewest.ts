import type { Database } from './db'

/** Forgets what a user has beyond so many rows of a table, the oldest first: only a script needs more. */
export const keepNewest = (db: Database, table: string, userId: number, most: number) =>
  db
    .prepare(
      `delete from ${table} where user_id = ?1 and rowid <= (
         select rowid from ${table} where user_id = ?1 order by rowid desc limit 1 offset ?2)`,
    )
    .run(userId, most)
