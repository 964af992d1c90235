import type { Service } from '../context'
import type { DevSettings } from '../dev/settings'
import { BASE } from './base'

/** Home banners and usage records. */
export function content(service: Service, settings: DevSettings) {
  const { app, db, accounts, origin } = service
  db.exec(`
    create table if not exists usage_records (
      id integer primary key, user_id integer not null references users on delete cascade,
      kind text not null, record text not null, created_at text not null);
  `)

  const banners = [
    ['chains', 'Tabs/assets'],
    ['gas', 'GasPack'],
    ['receive', JSON.stringify({ screen: 'Receive', params: { chain: 'ETH' } })],
  ]
  app.get(`${BASE}/banners`, ({ headers }) => {
    const chosen = settings.get('banners')
    if (chosen.length) return { list: chosen }
    // The app asks in Chinese or, from whoever reads another language, in English.
    const lang = headers['accept-language']?.startsWith('zh') ? 'zh' : 'en'
    const list = banners.map(([art, linkValue], index) => ({
      id: index + 1,
      imageUrl: `${origin}/banners/${art}-${lang}.svg`,
      imageUrlEn: `${origin}/banners/${art}-en.svg`,
      linkType: 'internal',
      linkValue,
    }))
    return { list }
  })

  for (const kind of ['swap-log', 'dapp-call', 'dapp-open']) {
    app.post(`${BASE}/${kind}`, (request) => {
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
