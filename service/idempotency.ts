import { DAY } from '../src/platform/durations'
import type { Service } from './context'
import { ServiceError } from './errors'
import { maybe, text } from './fields'

/** The client's ID of an action. Retries use the same ID. */
export const clientId = maybe(text(100))

const RETENTION_MS = DAY

type Action = {
  /** The type of the action. Each type has its own IDs. */
  what: string
  by: number | string
  /** Without an ID, the action always runs. */
  name: string | undefined
  /** The parameters, if reusing the ID for another action must be refused. */
  asked?: string
}

/**
 * Runs an action once per ID. If the response is lost, the client can repeat the request hours later, even
 * after a restart, and gets the first response. Errors are not stored. Immediate retries by the browser
 * don't get this far: see replayResponses.ts.
 */
export function idempotency({ db, accounts }: Service) {
  db.exec(`
    create table if not exists sent_once (
      what text not null, sender text not null, name text not null, asked text not null,
      answer text not null, at integer not null, primary key (what, sender, name)) without rowid;
    create index if not exists sent_once_by_time on sent_once (at);
    drop table if exists social_written;
  `)
  accounts.onDelete((userId) => {
    db.run`delete from sent_once where sender = ${String(userId)}`
  })
  // Keeps the IDs of an earlier version, so that repeated orders don't run twice.
  if (db.row`select 1 from sqlite_master where name = 'exchange_requests'`) {
    db.transaction(() =>
      db.exec(`
        insert into sent_once select 'order', address, id, asked, answer, at from exchange_requests;
        drop table exchange_requests`),
    )()
  }
  return function once<Result extends object>(
    { what, by, name, asked = '' }: Action,
    action: () => Result,
  ): Result {
    if (!name) return db.transaction(action)()
    return db.transaction(() => {
      db.run`delete from sent_once where at < ${Date.now() - RETENTION_MS}`
      const stored = db.row<{ asked: string; answer: string }>`
        select asked, answer from sent_once where what = ${what} and sender = ${String(by)}
        and name = ${name}`
      if (stored && stored.asked !== asked) {
        throw new ServiceError(422, 'Idempotency-Key of another request', 'KEY_REUSED')
      }
      if (stored) return JSON.parse(stored.answer) as Result
      const result = action()
      db.run`
        insert into sent_once values (${what}, ${String(by)}, ${name}, ${asked},
        ${JSON.stringify(result)}, ${Date.now()})`
      return result
    })()
  }
}
