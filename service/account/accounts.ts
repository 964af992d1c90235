import type { FastifyRequest } from 'fastify'
import { z } from 'zod'
import type { Accounts, Service, Session, Tier } from '../context'
import type { DevSettings } from '../dev/settings'
import { ServiceError } from '../errors'
import { id, maybe, text } from '../fields'
import { deleteFromBusiestHour } from '../keepNewest'
import { appLanguage, type LangCode, loadLanguages, readerLanguage } from '../language'
import { takes } from '../requests'
import type { Notices } from '../wallet/notices'
import { codes, normalizeEmail } from './codes'
import { deletionGuard, requireRecentSignIn } from './deletion'
import { describeDevice } from './deviceName'
import { mailbox } from './mailbox'
import { digest, newToken } from './secrets'

const BASE = '/api/consumer/v1/consumer'

const NEW_DEVICE_MS = 10 * 60_000
/** Limits the sessions that somebody can open with a single code. */
const MAX_DEVICES = 100

/** Sign-in by e-mail code, sessions and devices. */
export function accounts(service: Service, settings: DevSettings, news: Notices): Accounts {
  const { app, db } = service
  db.exec(`
    create table if not exists users (
      id integer primary key autoincrement, email text not null unique, created_at text not null,
      sign_ins integer not null default 0, lang text not null default 'en');
    create table if not exists sessions (
      id integer primary key autoincrement, digest text not null unique,
      user_id integer not null references users on delete cascade, tier text,
      device_name text not null, device_platform text not null, created_at text not null,
      replaces integer);
    create index if not exists sessions_of_user on sessions (user_id);
    create index if not exists sessions_renewed on sessions (replaces);
  `)
  const oneTimeCodes = codes(db, mailbox(db))
  const deletionListeners: Parameters<Accounts['onDelete']>[0][] = []
  const logoutListeners: Parameters<Accounts['onLogout']>[0][] = []
  const ensureDeletable = deletionGuard(service)

  const userByEmail = (email: string) =>
    db.row<{ id: number }>`select id from users where email = ${email}`

  type Row = Omit<Session, 'token' | 'tier'> & {
    tier: Tier | null
    replaces: number | null
    openedAt: string
  }

  function sessionOf(token: string): (Session & { openedAt: string }) | null {
    const row = db.row<Row>`select sessions.id as sessionId, user_id as userId, email, tier, replaces,
      sessions.created_at as openedAt
      from sessions join users on users.id = user_id where digest = ${digest(token)}`
    if (!row) return null
    if (row.replaces) {
      db.run`delete from sessions where id = ${row.replaces}`
      db.run`update sessions set replaces = null where replaces = ${row.replaces}`
      // Keep the session ID, because other tables refer to it.
      db.run`update sessions set id = ${row.replaces} where id = ${row.sessionId}`
      row.sessionId = row.replaces
    }
    const { tier, replaces, ...session } = row
    return { token, ...session, ...(tier && { tier }) }
  }

  /** Notifications use the language of the user's last request. */
  const languages = new Map<number, LangCode>()
  function languageOf(userId: number): LangCode {
    const known = languages.get(userId)
    if (known) return known
    const user = db.row<{ lang: LangCode }>`select lang from users where id = ${userId}`
    const lang = user?.lang ?? 'en'
    languages.set(userId, lang)
    return lang
  }
  app.addHook('onReady', loadLanguages)

  function requireSession(request: FastifyRequest) {
    const token = bearerToken(request)
    const session = token ? sessionOf(token) : null
    if (!session) throw new ServiceError(401, '登录已失效,请重新登录', 'SIGNED_OUT')
    const lang = appLanguage(request.headers)
    if (lang && lang !== languageOf(session.userId)) {
      db.run`update users set lang = ${lang} where id = ${session.userId}`
      languages.set(session.userId, lang)
    }
    return session
  }

  /** Adds a welcome notice at the first sign-in, and a warning at later ones. */
  function announce(userId: number, request: FastifyRequest) {
    const counted = db.row<{ sign_ins: number }>`update users set sign_ins = sign_ins + 1
      where id = ${userId} returning sign_ins`
    if (counted?.sign_ins === 1) {
      news.add(userId, {
        box: 'notice',
        kind: 'notice.welcome',
        title: '欢迎使用 Zelvian',
        body: settings.get('emptyWallets')
          ? undefined
          : '每个新钱包都会在各条链上收到少量资金,可以马上试试收款和转账。',
      })
      return
    }
    const device = describeDevice(request.headers['user-agent'])
    const otherSession = db.row`select 1 from sessions where user_id = ${userId}`
    const notice = {
      box: 'security',
      kind: 'security.login',
      severity: otherSession ? 'alert' : 'warning',
      title: '账户有新的登录',
      body: '你的账户刚刚在 {device} 上登录。如果不是你本人,请立即注销该设备。',
      values: { device: [device.name, device.platform].filter(Boolean).join(' · ') },
    } as const
    news.add(userId, notice, request)
  }

  const self: Accounts = {
    session: requireSession,
    isSignedIn: (sessionId) => db.row`select 1 from sessions where id = ${sessionId}` !== undefined,
    readTempToken(tempToken) {
      const verifiedEmail = oneTimeCodes.holder(tempToken)
      return verifiedEmail
        ? { ...verifiedEmail, userId: userByEmail(verifiedEmail.email)?.id ?? null }
        : null
    },
    accountFor(email) {
      const address = normalizeEmail(email)
      const existing = userByEmail(address)
      if (existing) return { userId: existing.id, isNew: false }
      const { lastInsertRowid } = db.run`insert into users (email, created_at)
        values (${address}, ${new Date().toISOString()})`
      return { userId: Number(lastInsertRowid), isNew: true }
    },
    openSession(userId, request, tier, byEmail = true) {
      const token = newToken()
      const device = describeDevice(request.headers['user-agent'])
      // If the device already has a session, the new token renews it. The old token stays valid until the new
      // one is used, because the response may be lost.
      const requestToken = bearerToken(request)
      const previousSession = requestToken ? sessionOf(requestToken) : null
      const renewed = previousSession?.userId === userId ? previousSession : null
      if (!renewed) announce(userId, request)
      const openedAt = renewed && !byEmail ? renewed.openedAt : new Date().toISOString()
      db.run`insert into sessions
        (digest, user_id, tier, device_name, device_platform, created_at, replaces)
        values (${digest(token)}, ${userId}, ${tier ?? null}, ${device.name}, ${device.platform},
        ${openedAt}, ${renewed?.sessionId ?? null})`
      deleteFromBusiestHour(db, 'sessions', userId, MAX_DEVICES)
      return token
    },
    languageOf,
    onDelete: (listener) => void deletionListeners.push(listener),
    onLogout: (listener) => void logoutListeners.push(listener),
  }

  // Validated later, because invalid addresses have their own error message.
  const email = maybe(text(1000))
  app.post(
    `${BASE}/auth/email-otp`,
    takes({ body: { email, purpose: maybe(text()), lang: maybe(text()) } }),
    (request) => {
      const { purpose = 'login', lang } = request.body
      const email = normalizeEmail(request.body.email)
      return { digits: oneTimeCodes.send(email, purpose, readerLanguage(request.headers, lang)) }
    },
  )

  const code = takes({ body: { email, otp: z.union([text(), z.number()]).transform(String) } })
  app.post(`${BASE}/auth/verify-otp`, code, (request) => {
    const email = normalizeEmail(request.body.email)
    const tempToken = oneTimeCodes.verify(email, request.body.otp)
    const user = userByEmail(email)
    return {
      tempToken,
      hasAccount: Boolean(user),
      hasWallet: user ? service.wallets.of(user.id).length > 0 : false,
      leftWallets: service.wallets.hasRecoverable(email),
    }
  })

  app.post(`${BASE}/auth/otp-login`, takes({ body: { tempToken: text() } }), (request) => {
    const verifiedEmail = self.readTempToken(request.body.tempToken)
    if (verifiedEmail?.purpose !== 'login') {
      throw new ServiceError(401, '验证已过期,请重新获取验证码', 'BAD_TEMP_TOKEN')
    }
    if (!verifiedEmail.userId) throw new ServiceError(404, '该邮箱还没有账户', 'NO_ACCOUNT')
    return {
      token: self.openSession(verifiedEmail.userId, request, 'otp'),
      userId: verifiedEmail.userId,
    }
  })

  app.get(`${BASE}/auth/me`, (request) => {
    const { userId, email, tier } = requireSession(request)
    return { user: { id: userId, email, tier } }
  })

  /** Also ends the session if it was renewed with a token that the device hasn't used yet. */
  const signOut = (userId: number, sessionId: number) =>
    db.run`delete from sessions where user_id = ${userId} and ${sessionId} in (id, replaces)`
      .changes > 0

  app.post(`${BASE}/auth/logout`, (request) => {
    const { userId, sessionId } = requireSession(request)
    signOut(userId, sessionId)
    for (const listener of logoutListeners) listener(sessionId)
  })

  app.delete(`${BASE}/auth/account`, async (request) => {
    await ensureDeletable(requireSession(request))
    const { userId, email } = requireSession(request) // throws if the session was ended meanwhile
    db.transaction(() => {
      for (const listener of deletionListeners) listener(userId, email)
      oneTimeCodes.forget(email)
      db.run`delete from sessions where user_id = ${userId}`
      db.run`delete from users where id = ${userId}`
    })()
    // the write-ahead log still contains the deleted data
    db.exec('pragma wal_checkpoint(truncate)')
  })

  app.get(`${BASE}/devices`, (request) => {
    const { userId, sessionId } = requireSession(request)
    const devices = db.rows<{ id: number }>`select id, device_name, device_platform, created_at
      from sessions where user_id = ${userId} order by id desc`
    return { list: devices.map((device) => ({ ...device, current: device.id === sessionId })) }
  })

  app.delete(`${BASE}/devices/:id`, takes({ params: { id } }), (request) => {
    const session = requireSession(request)
    const { userId, email } = session
    const { id } = request.params
    const isNew = db.row`select 1 from sessions where id = ${id} and user_id = ${userId}
      and created_at > ${new Date(Date.now() - NEW_DEVICE_MS).toISOString()}`
    // The app then asks for an e-mail code. CODE_NEEDED doesn't trigger a warning about misuse.
    if (isNew && !service.isWithinLimit('newDevicesEnded', userId))
      requireRecentSignIn(session, 'CODE_NEEDED')
    if (!signOut(userId, id)) throw new ServiceError(404, '设备不存在或已注销', 'NO_DEVICE')
    oneTimeCodes.endProofs(email)
  })

  return self
}

/** Browsers can't send headers with a web socket, so the URL contains the token. */
function bearerToken(request: FastifyRequest): string | undefined {
  const header = request.headers.authorization
  if (header) return /^Bearer (\S+)$/i.exec(header)?.[1]
  if (!request.ws) return undefined
  return new URL(request.url, 'http://localhost').searchParams.get('token') ?? undefined
}
