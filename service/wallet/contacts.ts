import type { Service } from '../context'
import { ServiceError } from '../errors'
import { BASE } from './base'

const text = (value: unknown, longest: number) =>
  typeof value === 'string' ? value.trim().slice(0, longest) : ''

/** The address book. */
export function contacts({ app, db, accounts }: Service) {
  db.exec(`create table if not exists contacts (
    id integer primary key autoincrement,
    user_id integer not null references users on delete cascade,
    name text not null, label text not null, address text not null, chain_family text not null);
    create index if not exists contacts_of_user on contacts (user_id)`)

  app.get(`${BASE}/contacts`, (request) => ({
    list: db
      .prepare(
        `select id, name, label, address, chain_family from contacts
         where user_id = ? order by id desc`,
      )
      .all(accounts.session(request).userId),
  }))

  app.post<{ Body: Record<string, unknown> }>(`${BASE}/contacts`, (request) => {
    const { userId } = accounts.session(request)
    const address = text(request.body?.address, 128)
    if (!address) throw new ServiceError(400, '请填写地址', 'BAD_CONTACT')
    const name = text(request.body?.name, 64) || address.slice(0, 8)
    const { lastInsertRowid } = db
      .prepare(
        'insert into contacts (user_id, name, label, address, chain_family) values (?, ?, ?, ?, ?)',
      )
      .run(
        userId,
        name,
        text(request.body?.label, 64) || name,
        address,
        text(request.body?.chainFamily, 16) || 'EVM',
      )
    return { ok: true, id: Number(lastInsertRowid) }
  })

  app.delete<{ Params: { id: string } }>(`${BASE}/contacts/:id`, (request) => {
    const { changes } = db
      .prepare('delete from contacts where id = ? and user_id = ?')
      .run(Number(request.params.id), accounts.session(request).userId)
    if (!changes) throw new ServiceError(404, '联系人不存在', 'NO_CONTACT')
    return { ok: true }
  })
}
