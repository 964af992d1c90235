import type { Database } from '../db'
import { isSeen, maybe, text } from '../fields'

/**
 * What people write for all to read, without the gaps and the endless lines that push everything else off
 * the screen.
 */
export const words = (most: number, mostLines: number) =>
  text(most).transform((sent) => {
    const lines = sent.replace(/\n\s*\n/g, '\n\n').split('\n')
    const last = lines.splice(mostLines - 1).join(' ')
    return isSeen(sent) ? [...lines, last].join('\n').trim() : ''
  })

/** The name that a client gives to one thing that it writes, however often it has to send it. */
export const clientId = maybe(text(100))

/**
 * Writes something and answers its id. Sent again, as when the first answer was lost, it answers
 * what was written then.
 */
export function writeOnce(
  db: Database,
  userId: number,
  name: string | undefined,
  write: () => number,
): { id: number; isNew: boolean } {
  const earlier = db
    .prepare('select item_id as id from social_written where user_id = ? and client_id = ?')
    .get(userId, name ?? '') as { id: number } | undefined
  if (earlier) return { id: earlier.id, isNew: false }
  return db.transaction(() => {
    const id = write()
    if (name) db.prepare('insert into social_written values (?, ?, ?)').run(userId, name, id)
    return { id, isNew: true }
  })()
}
