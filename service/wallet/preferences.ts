import { z } from 'zod'
import { digest } from '../account/secrets'
import type { Service } from '../context'
import { flag, maybe, text } from '../fields'
import { takes } from '../requests'
import { BASE } from './base'
import { PUSH_CATEGORIES } from './notices'

/** Notification settings and push tokens. */
export function preferences({ app, db, accounts }: Service) {
  // Push tokens are deleted with the device's session.
  db.exec(`create table if not exists push_tokens (
    token text primary key, platform text not null, locale text,
    session text not null references sessions (digest) on delete cascade);
    create index if not exists push_tokens_of_session on push_tokens (session)`)

  app.get(`${BASE}/pref`, (request) => {
    const chosen = db.rows<{ category: string; wanted: 0 | 1 }>`select category, wanted
      from push_preferences where user_id = ${accounts.session(request).userId}`
    return {
      pushPrefs: Object.fromEntries(
        chosen.map(({ category, wanted: isEnabled }) => [category, isEnabled === 1]),
      ),
    }
  })

  const pushPrefs = z.partialRecord(z.enum(PUSH_CATEGORIES), flag)
  app.put(`${BASE}/pref`, takes({ body: { pushPrefs } }), (request) => {
    const { userId } = accounts.session(request)
    for (const [category, isEnabled] of Object.entries(request.body.pushPrefs)) {
      db.run`insert or replace into push_preferences
        values (${userId}, ${category}, ${isEnabled ? 1 : 0})`
    }
  })

  app.post(
    `${BASE}/push/register-device`,
    takes({ body: { token: text(4000).min(1), platform: text(40), locale: maybe(text(40)) } }),
    (request) => {
      const session = accounts.session(request)
      const { token, platform, locale } = request.body
      const device = digest(session.token)
      db.run`delete from push_tokens where session = ${device}` // replaced by the new one
      db.run`insert or replace into push_tokens values (${token}, ${platform}, ${locale ?? null},
        ${device})`
    },
  )
}
