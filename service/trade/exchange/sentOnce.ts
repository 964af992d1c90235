import type { FastifyRequest } from 'fastify'
import type { Database } from '../../db'
import { ServiceError } from '../../errors'

const KEPT_MS = 24 * 3_600_000

/**
 * Does what a request asks for once, however often it arrives with the same `Idempotency-Key`: who got
 * no answer may send an order again minutes later, and to a service that has started anew. Refusals are
 * not kept.
 */
export function sentOnce(db: Database) {
  db.exec(`
    create table if not exists exchange_requests (
      address text not null, id text not null, asked text not null, answer text not null,
      at integer not null, primary key (address, id)
    );
    create index if not exists exchange_requests_by_time on exchange_requests (at);
  `)
  return function once<Answer extends object>(
    { headers, url, body }: Pick<FastifyRequest, 'headers' | 'url' | 'body'>,
    address: string,
    work: () => Answer,
  ): Answer {
    const id = headers['idempotency-key']
    if (typeof id !== 'string' || !id) return work()
    const asked = `${url} ${JSON.stringify(body)}`
    return db.transaction(() => {
      db.prepare('delete from exchange_requests where at < ?').run(Date.now() - KEPT_MS)
      const known = db
        .prepare('select asked, answer from exchange_requests where address = ? and id = ?')
        .get(address, id) as { asked: string; answer: string } | undefined
      if (known && known.asked !== asked) {
        throw new ServiceError(422, 'Idempotency-Key of another request', 'KEY_REUSED')
      }
      if (known) return JSON.parse(known.answer) as Answer
      const answer = work()
      db.prepare('insert into exchange_requests values (?, ?, ?, ?, ?)').run(
        address,
        id,
        asked,
        JSON.stringify(answer),
        Date.now(),
      )
      return answer
    })()
  }
}
