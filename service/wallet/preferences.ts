import { digest } from '../account/secrets'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { BASE } from './base'
import { PUSH_CATEGORIES } from './notices'

/** Which news a user wants, and the devices that would get it. */
export function preferences({ app, db, accounts }: Service) {
  // A push token ends with the session of its device.
  db.exec(`create table if not exists push_tokens (
    token text primary key, platform text not null, locale text,
    session text not null references sessions (digest) on delete cascade);
    create index if not exists push_tokens_of_session on push_tokens (session)`)

  app.get(`${BASE}/pref`, (request) => {
    const chosen = db
      .prepare('select category, wanted from push_preferences where user_id = ?')
      .all(accounts.session(request).userId) as { category: string; wanted: 0 | 1 }[]
    return {
      pushPrefs: Object.fromEntries(chosen.map(({ category, wanted }) => [category, wanted === 1])),
    }
  })

  app.put<{ Body: { pushPrefs?: Record<string, unknown> } }>(`${BASE}/pref`, (request) => {
    const { userId } = accounts.session(request)
    const changes = Object.entries(request.body?.pushPrefs ?? {})
    const known = ([category, wanted]: [string, unknown]) =>
      PUSH_CATEGORIES.some((name) => name === category) && typeof wanted === 'boolean'
    if (!changes.every(known)) throw new ServiceError(400, '请求参数有误', 'BAD_PREFERENCE')
    for (const [category, wanted] of changes) {
      db.prepare('insert or replace into push_preferences values (?, ?, ?)').run(
        userId,
        category,
        wanted ? 1 : 0,
      )
    }
    return { ok: true }
  })

  app.post<{ Body: { token?: unknown; platform?: unknown; locale?: unknown } }>(
    `${BASE}/push/register-device`,
    (request) => {
      const session = accounts.session(request)
      const { token, platform, locale } = request.body ?? {}
      if (typeof token !== 'string' || !token || typeof platform !== 'string') {
        throw new ServiceError(400, '请求参数有误', 'BAD_PUSH_TOKEN')
      }
      db.prepare('insert or replace into push_tokens values (?, ?, ?, ?)').run(
        token,
        platform,
        typeof locale === 'string' ? locale : null,
        digest(session.token),
      )
      return { ok: true }
    },
  )
}
