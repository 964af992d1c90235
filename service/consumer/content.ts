/*
 * Registers the routes behind the app's home screen and creates the two tables they need, so the
 * `users` table that both refer to belongs to another area. Banners and the empty catalogue lists
 * are answered without a session. The invitation and usage routes take the user from the session,
 * never from the request's own data. Invite codes are created on first request, and usage records
 * are only written here.
 */
import { randomBytes } from 'node:crypto'
import type { Service } from '../context'
import type { DevSettings } from '../dev/settings'
import { BASE } from './base'

/** Home banners, invitations, campaigns and usage records. */
export function content(service: Service, settings: DevSettings) {
  const { app, db, accounts, origin } = service
  db.exec(`
    create table if not exists invite_codes (
      user_id integer primary key references users on delete cascade, code text not null unique);
    create table if not exists usage_records (
      id integer primary key, user_id integer not null references users on delete cascade,
      kind text not null, record text not null, created_at text not null);
  `)

  // `art` selects a pair of pictures: "gas" gives /banners/gas-zh.svg and /banners/gas-en.svg.
  // `linkValue` is either a plain target or, if the screen needs parameters, JSON like that of the
  // third banner.
  const banner = (id: number, art: string, linkValue: string) => ({
    id,
    imageUrl: `${origin}/banners/${art}-zh.svg`,
    imageUrlEn: `${origin}/banners/${art}-en.svg`,
    linkType: 'internal',
    linkValue,
  })
  const banners = [
    banner(1, 'chains', 'Tabs/assets'),
    banner(2, 'gas', 'GasPack'),
    banner(3, 'receive', JSON.stringify({ screen: 'Receive', params: { chain: 'ETH' } })),
  ]
  app.get(`${BASE}/banners`, () => {
    // Read for each request. An empty list means that the built-in banners apply, so it can't be
    // used to hide them all.
    const chosen = settings.get('banners')
    return { list: chosen.length ? chosen : banners }
  })

  // Nothing runs at present; the app keeps its own catalogue and says that there is nothing.
  for (const path of ['dapps', 'airdrop/seasons', 'activities']) {
    app.get(`${BASE}/${path}`, () => ({ list: [] }))
  }

  app.get(`${BASE}/invite/me`, (request) => {
    const { userId } = accounts.session(request)
    // `user_id` is the primary key, so only the first call stores its code and later calls discard
    // theirs. The code must therefore be read back rather than returned from here. Four random
    // bytes give eight hex digits, such as "9F03A1C4".
    db.prepare('insert or ignore into invite_codes values (?, ?)').run(
      userId,
      randomBytes(4).toString('hex').toUpperCase(),
    )
    const { code } = db.prepare('select code from invite_codes where user_id = ?').get(userId) as {
      code: string
    }
    return { code, shareUrl: `${origin}/?invite=${code}`, stats: { total: 0 } }
  })
  app.get(`${BASE}/invite/invitees`, (request) => {
    // Called only to refuse requests without a session.
    accounts.session(request)
    return { list: [] }
  })

  for (const kind of ['swap-log', 'dapp-call', 'dapp-open']) {
    app.post(`${BASE}/${kind}`, (request) => {
      // The arguments are evaluated before `run`, so a request without a session throws before
      // anything is written. The limit of 4000 applies to the serialized text, so a record that
      // was cut is not complete JSON.
      db.prepare(
        'insert into usage_records (user_id, kind, record, created_at) values (?, ?, ?, ?)',
      ).run(
        accounts.session(request).userId,
        kind,
        JSON.stringify(request.body ?? {}).slice(0, 4000),
        new Date().toISOString(),
      )
      return { ok: true }
    })
  }
}
