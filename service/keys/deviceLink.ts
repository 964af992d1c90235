import { newToken } from '../account/secrets'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { text } from '../fields'
import { type RequestOf, takes } from '../requests'
import { BASE } from './wallets'

const LIFE_MS = 10 * 60_000
/** Enough for all keys of an account. Each has less than 1 kB. */
const payload = text(400_000).min(1)

type Link = { name: string; userId: number; payload: string | null }

/**
 * Transfers encrypted keys between two devices of an account. They are stored on disk, because many sessions
 * could fill the memory.
 */
export function deviceLink({ app, db, accounts }: Service) {
  db.exec(`create table if not exists device_links (
    name text primary key, user_id integer not null references users on delete cascade,
    session_id integer not null, payload text, until integer not null)`)

  function linkOf(request: RequestOf<{ id: string }>) {
    const { userId } = accounts.session(request)
    const link = db.row<Link>`select name, user_id as userId, payload from device_links
      where name = ${request.params.id} and until > ${Date.now()}`
    if (!link) throw new ServiceError(410, '二维码已过期,请重新生成', 'LINK_EXPIRED')
    // Safe to reveal, because session IDs can't be guessed.
    if (link.userId !== userId) {
      const reason = '两台手机登录的不是同一个账号,请用同一个邮箱登录后再试'
      throw new ServiceError(403, reason, 'LINK_OF_OTHER')
    }
    return link
  }

  app.post(`${BASE}/device-link`, (request) => {
    const { userId, sessionId } = accounts.session(request)
    const now = Date.now()
    // Each device has only one link, the one on its screen.
    db.run`delete from device_links where until < ${now} or session_id = ${sessionId}
      or session_id not in (select id from sessions)`
    const name = newToken()
    db.run`insert into device_links values (${name}, ${userId}, ${sessionId}, null, ${now + LIFE_MS})`
    return { sessionId: name }
  })

  const params = { id: text() }
  app.get(`${BASE}/device-link/:id`, takes({ params }), (request) => ({
    payload: linkOf(request).payload ?? undefined,
  }))

  app.post(`${BASE}/device-link/:id`, takes({ params, body: { payload } }), (request) => {
    const link = linkOf(request)
    const { payload } = request.body
    // The same keys arrive again if the first response was lost.
    if (link.payload && link.payload !== payload) {
      throw new ServiceError(409, '密钥已经发送过,请重新生成二维码', 'LINK_USED')
    }
    db.run`update device_links set payload = ${payload} where name = ${link.name}`
  })
}
