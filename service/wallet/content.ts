/*
 * Serves the home banners and stores usage events as JSON text in one table for all kinds. Setup
 * creates the table before it registers the routes that write to it. Banners are read without a
 * session, while each record belongs to the session's user.
 */
import type { Service } from '../context'
import type { DevSettings } from '../dev/settings'
import { flag, maybe, number, truncated } from '../fields'
import { keepNewest } from '../keepNewest'
import { inBothFields, readerLanguage } from '../language'
import { takes } from '../requests'
import { BASE } from './base'

const KEPT_RECORDS = 1000

/** Home banners and usage records. */
export function content(service: Service, settings: DevSettings) {
  const { app, db, accounts, origin } = service
  db.exec(`
    create table if not exists usage_records (
      id integer primary key, user_id integer not null references users on delete cascade,
      kind text not null, record text not null, created_at text not null);
    create index if not exists usage_records_of_user on usage_records (user_id, id);
  `)

  const banners = [
    ['chains', 'Tabs/assets'],
    ['gas', 'GasPack'],
    ['receive', JSON.stringify({ screen: 'Receive', params: { chain: 'ETH' } })],
  ]
  app.get(`${BASE}/banners`, ({ headers }) => {
    // A non-empty list from the settings replaces the built-in banners completely, with no
    // language handling; an empty one falls through to them.
    const chosen = settings.get('banners')
    if (chosen.length) return { list: chosen }
    const lang = readerLanguage(headers)
    // IDs follow the array position, so 'gas' gets 2, and inserting a banner before it would make
    // it 3.
    const list = banners.map(([art, linkValue], index) => ({
      id: index + 1,
      ...inBothFields('imageUrl', lang, (lang) => `${origin}/banners/${art}-${lang}.svg`),
      linkType: 'internal',
      linkValue,
    }))
    return { list }
  })

  const shortText = maybe(truncated())
  const records = {
    'swap-log': {
      provider: shortText,
      fromChain: shortText,
      toChain: shortText,
      fromToken: shortText,
      toToken: shortText,
      amountInUsd: maybe(number),
      amountOutUsd: maybe(number),
      isCross: maybe(flag),
    },
    'dapp-call': { dappHost: shortText, chain: shortText, method: shortText, kind: shortText },
    'dapp-open': {
      dappHost: shortText,
      url: maybe(truncated(2000)),
      chain: shortText,
      source: shortText,
    },
  }
  // Each key is both the route's last segment and the stored `kind`, so renaming one changes the
  // URL and separates new rows from old ones.
  for (const [kind, body] of Object.entries(records)) {
    app.post(`${BASE}/${kind}`, takes({ body }), (request) => {
      const { userId } = accounts.session(request)
      db.run`insert into usage_records (user_id, kind, record, created_at)
        values (${userId}, ${kind}, ${JSON.stringify(request.body)}, ${new Date().toISOString()})`
      // Trims after the insert, so the new row counts too. The kind isn't passed: the limit is per
      // user, not per kind.
      keepNewest(db, 'usage_records', userId, KEPT_RECORDS)
    })
  }
}
