import type { Service } from '../context'
import { ServiceError } from '../errors'
import { address, id, maybe, text, truncated } from '../fields'
import { takes } from '../requests'
import { BASE } from './base'

const MAX_CONTACTS = 1000

const shortText = maybe(truncated(64))
const newContact = takes({
  body: {
    address: maybe(address),
    name: shortText,
    label: shortText,
    chainFamily: maybe(text(16)),
  },
})

/** The address book. */
export function contacts({ app, db, accounts }: Service) {
  db.exec(`create table if not exists contacts (
    id integer primary key autoincrement,
    user_id integer not null references users on delete cascade,
    name text not null, label text not null, address text not null, chain_family text not null);
    create index if not exists contacts_of_user on contacts (user_id)`)

  app.get(`${BASE}/contacts`, (request) => ({
    list: db.rows`select id, name, label, address, chain_family from contacts
      where user_id = ${accounts.session(request).userId} order by id desc`,
  }))

  app.post(`${BASE}/contacts`, newContact, (request) => {
    const { userId } = accounts.session(request)
    const { address, label, chainFamily = 'EVM' } = request.body
    if (!address) throw new ServiceError(400, '请填写地址', 'BAD_CONTACT')
    const name = request.body.name || address.slice(0, 8)
    // A retry after a lost response.
    const same = db.row<{ id: number }>`select id from contacts
      where user_id = ${userId} and name = ${name} and address = ${address}
      and chain_family = ${chainFamily}`
    if (same) return { ok: true, id: same.id }
    const count = db.value<number>`select count(*) from contacts where user_id = ${userId}`
    if (count >= MAX_CONTACTS) {
      throw new ServiceError(400, '联系人数量已达上限,请先删除一些', 'TOO_MANY_CONTACTS')
    }
    const { lastInsertRowid } =
      db.run`insert into contacts (user_id, name, label, address, chain_family)
        values (${userId}, ${name}, ${label || name}, ${address}, ${chainFamily})`
    return { ok: true, id: Number(lastInsertRowid) }
  })

  app.delete(`${BASE}/contacts/:id`, takes({ params: { id } }), (request) => {
    const { changes } = db.run`delete from contacts where id = ${request.params.id}
      and user_id = ${accounts.session(request).userId}`
    if (!changes) throw new ServiceError(404, '联系人不存在', 'NO_CONTACT')
  })
}
