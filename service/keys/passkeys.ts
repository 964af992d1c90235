import type { FastifyRequest } from 'fastify'
import { z } from 'zod'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { id, maybe, text, truncated } from '../fields'
import { deleteFromBusiestHour } from '../keepNewest'
import { takes } from '../requests'
import type { Notices } from '../wallet/notices'
import type { keyShares } from './keyShares'
import { sealed } from './packets'
import { pending } from './pending'
import { BASE } from './wallets'
import { challengeOf, createdKey, passkeyAnswer, signedIn } from './webauthn'

/** Browsers accept at most 64 passkeys in a request. */
const MAX_PASSKEYS = 50

type Asked = Pick<FastifyRequest, 'headers'>

/**
 * Passkeys are a second factor, in addition to a session or an e-mail code. They don't sign in alone, so a lost
 * phone that was signed out stays out.
 */
export function passkeys(
  { app, db, accounts, origin }: Service,
  shares: ReturnType<typeof keyShares>,
  news: Notices,
) {
  db.exec(`
    create table if not exists passkeys (
      id text primary key, user_id integer not null, email text not null, public_key text not null,
      device_name text, created_at text not null);
    create index if not exists passkeys_of_user on passkeys (user_id);
    create index if not exists passkeys_for_address on passkeys (email);
  `)
  const challenges = pending<{ tempToken?: string }>()

  function holderOf(request: Asked, tempToken: string | undefined) {
    if (tempToken === undefined) return accounts.session(request)
    const verifiedEmail = accounts.readTempToken(tempToken)
    if (verifiedEmail?.purpose !== 'login') {
      throw new ServiceError(400, '验证已过期,请重新获取验证码', 'BAD_TEMP_TOKEN')
    }
    return verifiedEmail
  }

  /** Returns the user who requested the challenge. Fails if they were signed out since. */
  function holderFor(request: Asked, challenge: string) {
    const stored = challenges.take(challenge)
    if (!stored) throw new ServiceError(400, '通行密钥无效,请重试', 'BAD_PASSKEY')
    return { ...holderOf(request, stored.tempToken), byEmail: stored.tempToken !== undefined }
  }

  accounts.onDelete((userId) => {
    db.run`delete from passkeys where user_id = ${userId}`
  })

  const maybeByEmail = takes({ body: { tempToken: maybe(text()) } })
  app.post(`${BASE}/passkey/options`, maybeByEmail, (request) => {
    const { tempToken } = request.body
    const { email, userId } = holderOf(request, tempToken)
    const ids = db.rows<{ id: string }>`select id from passkeys where email = ${email}`
    const owner = tempToken ?? accounts.session(request).sessionId
    const challenge = challenges.add({ tempToken }, owner)
    return { challenge, email, userId, passkeys: ids.map(({ id }) => id) }
  })

  const created = {
    ...passkeyAnswer,
    deviceName: maybe(truncated(64)),
    wallet: maybe(z.object({ id, proof: sealed })),
  }
  app.post(`${BASE}/passkey/create`, takes({ body: created }), (request) => {
    const { wallet, deviceName, ...answer } = request.body
    const challenge = challengeOf(answer)
    const { email, byEmail } = holderFor(request, challenge)
    // Otherwise a thief could turn a stolen session into a passkey, and that into permanent access. A wallet that
    // was added during the session proves nothing, unless it is the account's first one.
    const isOwnDevice = () =>
      wallet &&
      db.row`select 1 from wallets join sessions using (user_id) where wallets.id = ${wallet.id}
        and sessions.id = ${accounts.session(request).sessionId} and (
          wallets.created_at < unixepoch(sessions.created_at) * 1000
          or wallets.id = (select min(id) from wallets where user_id = sessions.user_id))` &&
      shares.isFromDevice(wallet.id, wallet.proof, 'passkey', challenge)
    if (!byEmail && !isOwnDevice()) {
      throw new ServiceError(403, '请退出登录,再用邮箱验证码重新登录', 'PROOF_NEEDED')
    }
    const publicKey = createdKey(answer, origin)
    if (!publicKey) throw new ServiceError(400, '通行密钥无效,请重试', 'BAD_PASSKEY')
    const { userId, isNew } = accounts.accountFor(email)
    db.run`insert into passkeys values (${answer.id}, ${userId}, ${email}, ${publicKey},
      ${deviceName ?? null}, ${new Date().toISOString()})`
    deleteFromBusiestHour(db, 'passkeys', userId, MAX_PASSKEYS)
    if (!isNew) {
      const notice = {
        box: 'security',
        kind: 'security.passkey',
        severity: 'warning',
        title: '账户有了新的通行密钥',
        body: '有一台设备为你的账户创建了通行密钥。如果不是你本人操作,请立即注销不认识的设备,并检查你的邮箱是否安全。',
      } as const
      news.add(userId, notice, request)
    }
    return { userId, token: byEmail ? accounts.openSession(userId, request, 'passkey') : undefined }
  })

  app.post(`${BASE}/passkey/login`, takes({ body: passkeyAnswer }), (request) => {
    const answer = request.body
    const { email, byEmail } = holderFor(request, challengeOf(answer))
    const passkey = db.row<{ userId: number; publicKey: string }>`select user_id as userId,
      public_key as publicKey from passkeys where id = ${answer.id} and email = ${email}`
    if (!passkey || !signedIn(answer, passkey.publicKey, origin)) {
      throw new ServiceError(400, '通行密钥验证失败,请重试', 'BAD_PASSKEY')
    }
    const { userId } = passkey
    return { userId, token: accounts.openSession(userId, request, 'passkey', byEmail) }
  })
}
