import { DAY } from '../src/platform/durations'
import type { Service } from './context'
import { ServiceError } from './errors'
import { maybe, text } from './fields'

/** The name that an app gives to one thing that it sends, however often it has to send it. */
export const clientId = maybe(text(100))

const KEPT_MS = DAY

type Deed = {
  /** A kind of deed: each has names of its own. */
  what: string
  by: number | string
  /** Without one, each request is a deed of its own. */
  name: string | undefined
  /** Everything that was asked for, where another deed under the same name has to be refused. */
  asked?: string
}

/**
 * Does a deed once, however often it is ordered under its name: whoever got no answer may send it again
 * hours later, and to a service that has started anew, and gets the first answer. Refusals are not kept.
 * What a browser repeats by itself never comes so far: see replayResponses.ts.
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
  // An order whose answer was lost in an update is not carried out again.
  if (db.row`select 1 from sqlite_master where name = 'exchange_requests'`) {
    db.transaction(() =>
      db.exec(`
        insert into sent_once select 'order', address, id, asked, answer, at from exchange_requests;
        drop table exchange_requests`),
    )()
  }
  return function once<Answer extends object>(
    { what, by, name, asked = '' }: Deed,
    work: () => Answer,
  ): Answer {
    if (!name) return db.transaction(work)()
    return db.transaction(() => {
      db.run`delete from sent_once where at < ${Date.now() - KEPT_MS}`
      const known = db.row<{ asked: string; answer: string }>`
        select asked, answer from sent_once where what = ${what} and sender = ${String(by)}
        and name = ${name}`
      if (known && known.asked !== asked) {
        throw new ServiceError(422, 'Idempotency-Key of another request', 'KEY_REUSED')
      }
      if (known) return JSON.parse(known.answer) as Answer
      const answer = work()
      db.run`
        insert into sent_once values (${what}, ${String(by)}, ${name}, ${asked},
        ${JSON.stringify(answer)}, ${Date.now()})`
      return answer
    })()
  }
}
