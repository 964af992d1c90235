import { randomBytes } from 'node:crypto'
import type { FastifyRequest } from 'fastify'
import type { Service } from '../../context'
import type { Database } from '../../db'
import { text } from '../../fields'
import { takes } from '../../requests'
import { BASE } from '../../wallet/base'

const THIRTY_DAYS = 30 * 24 * 3600

export function inviteCode(db: Database, userId: number): string {
  db.run`insert or ignore into invite_codes values (${userId},
    ${randomBytes(4).toString('hex').toUpperCase()})`
  return db.value<string>`select code from invite_codes where user_id = ${userId}`
}

/**
 * Referrals: counts new accounts that were created after opening an invitation link. A cookie remembers the visit until
 * the sign-up.
 */
export function invitations({ app, db, accounts, people, origin }: Service) {
  db.exec(`
    create table if not exists invite_codes (
      user_id integer primary key references users on delete cascade, code text not null unique);
    create table if not exists invite_visits (
      id text primary key, inviter_id integer not null references users on delete cascade,
      at text not null);
    create table if not exists invitees (
      user_id integer primary key references users on delete cascade,
      inviter_id integer not null references users on delete cascade, registered_at text not null);
    create index if not exists invitees_of on invitees (inviter_id, registered_at);
  `)

  const inviteesOf = (userId: number) =>
    db.rows<{ email: string; created_at: string }>`select email, registered_at as created_at
      from invitees join users on users.id = user_id
      where inviter_id = ${userId} order by registered_at desc, user_id desc`

  app.get(`${BASE}/invite/me`, (request) => {
    const { userId } = accounts.session(request)
    const code = inviteCode(db, userId)
    const total = inviteesOf(userId).length
    return { code, shareUrl: `${origin}/invite/${code}`, stats: { total } }
  })

  app.get(`${BASE}/invite/invitees`, (request) => {
    const invitees = inviteesOf(accounts.session(request).userId)
    return { list: invitees.map((invitee) => ({ ...invitee, email: masked(invitee.email) })) }
  })

  app.get('/invite/:code', takes({ params: { code: text(20) } }), ({ params }, reply) => {
    const inviter = db.row<{ id: number }>`select user_id as id from invite_codes
      where code = ${params.code.toUpperCase()}`
    if (inviter) {
      const visit = randomBytes(16).toString('hex')
      const now = new Date().toISOString()
      db.run`insert into invite_visits values (${visit}, ${inviter.id}, ${now})`
      reply.header('set-cookie', cookie(visit, THIRTY_DAYS))
    }
    // The inviter of a sign-up that hasn't finished yet.
    const place = inviter ? `/u/${people.person(inviter.id).handle}?join` : '/'
    return reply.header('cache-control', 'no-store').redirect(place, 302)
  })

  /**
   * Treats "ann+2@example.com" as "ann@example.com", so that nobody can invite themselves or the same friend
   * twice.
   */
  function isNewTo(inviterId: number, email: string) {
    const inviterEmails = db.values<string>`select email from users where id = ${inviterId}`
    const known = [...inviterEmails, ...inviteesOf(inviterId).map((invitee) => invitee.email)]
    return !known.map(mailboxOf).includes(mailboxOf(email))
  }

  function signedInUser(request: FastifyRequest) {
    if (!request.headers.authorization) return null
    try {
      return accounts.session(request)
    } catch {
      return null // the request itself handles an invalid session
    }
  }

  app.addHook('onRequest', async (request, reply) => {
    const id = /(?:^|; )invitation=(\w+)/.exec(request.headers.cookie ?? '')?.[1]
    const user = id ? signedInUser(request) : null
    if (!id || !user) return
    reply.header('set-cookie', cookie('', 0))
    const visit = db.row<{ inviterId: number; at: string }>`delete from invite_visits
      where id = ${id} returning inviter_id as inviterId, at`
    if (!visit || !isNewTo(visit.inviterId, user.email)) return
    // The account existed before the visit, so this was a sign-in.
    db.run`insert or ignore into invitees
      select id, ${visit.inviterId}, created_at from users where id = ${user.userId}
      and created_at >= ${visit.at}`
  })
}

const cookie = (visit: string, seconds: number) =>
  `invitation=${visit}; Path=/; Max-Age=${seconds}; HttpOnly; SameSite=Lax`

const mailboxOf = (email: string) => email.replace(/\+[^@]*@/, '@')

/** Masks the address. Friends still recognise it. */
const masked = (email: string) => email.replace(/^(.{1,2}).*@/, '$1***@')
