import type { FastifyRequest } from 'fastify'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { clipped, maybe, text } from '../fields'
import { takes } from '../requests'
import { pending } from './pending'
import { BASE } from './wallets'
import { challengeOf, createdKey, type PasskeyAnswer, passkeyAnswer, signedIn } from './webauthn'

/**
 * Passkeys: a further proof for whoever has a session or an e-mail code. Alone they let nobody in, so
 * a lost phone that was signed out stays out.
 */
export function passkeys({ app, db, accounts, origin }: Service) {
  db.exec(`
    create table if not exists passkeys (
      id text primary key, user_id integer not null, email text not null, public_key text not null,
      device_name text, created_at text not null);
  `)
  const challenges = pending<{ tempToken?: string }>()

  function holderOf(request: FastifyRequest, tempToken: string | undefined) {
    if (tempToken === undefined) return accounts.session(request)
    const holder = accounts.codeHolder(tempToken)
    if (holder?.purpose !== 'login') {
      throw new ServiceError(400, '验证已过期,请重新获取验证码', 'BAD_TEMP_TOKEN')
    }
    return holder
  }

  /** Whoever asked for the answer's challenge, if they may still do so: they can be signed out since. */
  function holderFor(request: FastifyRequest, answer: PasskeyAnswer) {
    const asked = challenges.take(challengeOf(answer))
    if (!asked) throw new ServiceError(400, '通行密钥无效,请重试', 'BAD_PASSKEY')
    return { ...holderOf(request, asked.tempToken), proved: asked.tempToken !== undefined }
  }

  accounts.onDelete((userId) => {
    db.prepare('delete from passkeys where user_id = ?').run(userId)
  })

  app.post(`${BASE}/passkey/options`, takes({ body: { tempToken: maybe(text()) } }), (request) => {
    const { tempToken } = request.body
    const { email } = holderOf(request, tempToken)
    const ids = db.prepare('select id from passkeys where email = ?').all(email) as { id: string }[]
    return { challenge: challenges.add({ tempToken }), email, passkeys: ids.map(({ id }) => id) }
  })

  app.post(
    `${BASE}/passkey/create`,
    takes({ body: { ...passkeyAnswer, deviceName: maybe(clipped()) } }),
    (request) => {
      const answer = request.body
      const { email, proved } = holderFor(request, answer)
      const publicKey = createdKey(answer, origin)
      if (!publicKey) throw new ServiceError(400, '通行密钥无效,请重试', 'BAD_PASSKEY')
      const { userId } = accounts.accountFor(email)
      db.prepare('insert into passkeys values (?, ?, ?, ?, ?, ?)').run(
        answer.id,
        userId,
        email,
        publicKey,
        answer.deviceName ?? null,
        new Date().toISOString(),
      )
      return { userId, token: proved ? accounts.open(userId, request, 'passkey') : undefined }
    },
  )

  app.post(`${BASE}/passkey/login`, takes({ body: passkeyAnswer }), (request) => {
    const answer = request.body
    const { email } = holderFor(request, answer)
    const passkey = db
      .prepare(
        'select user_id as userId, public_key as publicKey from passkeys where id = ? and email = ?',
      )
      .get(answer.id, email) as { userId: number; publicKey: string } | undefined
    if (!passkey || !signedIn(answer, passkey.publicKey, origin)) {
      throw new ServiceError(400, '通行密钥验证失败,请重试', 'BAD_PASSKEY')
    }
    const { userId } = passkey
    return { userId, token: accounts.open(userId, request, 'passkey') }
  })
}
