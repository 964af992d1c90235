import type { Service } from '../context'
import { ServiceError } from '../errors'
import { pending } from './pending'
import { BASE } from './wallets'
import { challengeOf, createdKey, type PasskeyAnswer, signedIn } from './webauthn'

/** Passkeys: made with an e-mail code or a session, and then the way to sign in. */
export function passkeys({ app, db, accounts, origin }: Service) {
  db.exec(`
    create table if not exists passkeys (
      id text primary key, user_id integer not null, email text not null, public_key text not null,
      device_name text, created_at text not null);
  `)
  /** Whom a challenge was made for. `proved`: the e-mail code was right, a session may open. */
  const creations = pending<{ email: string; proved: boolean }>()
  const logins = pending<string>()

  const idsOf = (email: string) =>
    (db.prepare('select id from passkeys where email = ?').all(email) as { id: string }[]).map(
      ({ id }) => id,
    )

  accounts.onDelete((userId) => {
    db.prepare('delete from passkeys where user_id = ?').run(userId)
  })

  app.post<{ Body: { tempToken?: string } }>(`${BASE}/passkey/create-options`, (request) => {
    const { tempToken } = request.body ?? {}
    const holder =
      tempToken === undefined ? accounts.session(request) : accounts.codeHolder(tempToken)
    if (!holder) throw new ServiceError(400, '验证已过期,请重新获取验证码', 'BAD_TEMP_TOKEN')
    const { email } = holder
    return {
      challenge: creations.add({ email, proved: tempToken !== undefined }),
      email,
      passkeys: idsOf(email),
    }
  })

  app.post<{ Body: PasskeyAnswer & { deviceName?: string } }>(
    `${BASE}/passkey/create`,
    (request) => {
      const answer = request.body
      const holder = creations.take(challengeOf(answer))
      const publicKey = holder && createdKey(answer, origin)
      if (!publicKey) throw new ServiceError(400, '通行密钥无效,请重试', 'BAD_PASSKEY')
      const { userId } = accounts.accountFor(holder.email)
      db.prepare('insert into passkeys values (?, ?, ?, ?, ?, ?)').run(
        answer.id,
        userId,
        holder.email,
        publicKey,
        answer.deviceName ?? null,
        new Date().toISOString(),
      )
      return {
        userId,
        token: holder.proved ? accounts.open(userId, request, 'passkey') : undefined,
      }
    },
  )

  app.post<{ Body: { email?: string } }>(`${BASE}/passkey/login-options`, (request) => {
    const email = String(request.body?.email ?? '')
      .trim()
      .toLowerCase()
    return { challenge: logins.add(email), passkeys: idsOf(email) }
  })

  app.post<{ Body: PasskeyAnswer }>(`${BASE}/passkey/login`, (request) => {
    const answer = request.body
    const email = logins.take(challengeOf(answer))
    const passkey = db
      .prepare(
        'select user_id as userId, public_key as publicKey from passkeys where id = ? and email = ?',
      )
      .get(String(answer?.id), email) as { userId: number; publicKey: string } | undefined
    if (!passkey || !signedIn(answer, passkey.publicKey, origin)) {
      throw new ServiceError(400, '通行密钥验证失败,请重试', 'BAD_PASSKEY')
    }
    const { userId } = passkey
    return { userId, token: accounts.open(userId, request, 'passkey') }
  })
}
