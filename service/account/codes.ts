import { randomInt } from 'node:crypto'
import type { Database } from '../db'
import { ServiceError } from '../errors'
import { inLanguage, type LangCode } from '../language'
import type { Mailbox } from './mailbox'
import { digest, newToken } from './secrets'

const CODE_LIFE_MS = 10 * 60_000
const TEMP_TOKEN_LIFE_MS = 30 * 60_000
const MAX_TRIES = 5
/** With so few tries each, a guesser needs years. Only codes that nobody entered count. */
const MAX_CODES_PER_HOUR = 10
const MAX_FROM_ALL_PER_HOUR = 40
const HOUR_MS = 60 * 60_000

const subjects: Record<string, string> = {
  login: '你的登录验证码',
  recovery_setup: '设置恢复码的验证码',
  recovery_reset: '更换恢复码的验证码',
}

export function normalizeEmail(email = ''): string {
  const address = email.trim().toLowerCase()
  if (address.length > 254 || !/^[^\s@<>"]+@[^\s@<>"]+\.[^\s@<>"]+$/.test(address)) {
    throw new ServiceError(400, '请输入有效的邮箱地址', 'BAD_EMAIL')
  }
  return address
}

/**
 * One-time codes by e-mail, one per address, purpose and sender. A sender is whoever asks from one
 * network: strangers can use up neither the tries nor the codes of the owner. Elsewhere a code works
 * too, with tries of its own, as phones change networks.
 */
export function codes(db: Database, mailbox: Mailbox) {
  db.exec(`
    create table if not exists codes (
      email text not null, purpose text not null, sender text not null, digest text not null,
      expires_at integer not null, tries integer not null default 0,
      tries_elsewhere integer not null default 0, sent integer not null, sent_since integer not null,
      primary key (email, purpose, sender));
    create table if not exists temp_tokens (
      digest text primary key, email text not null, purpose text not null,
      expires_at integer not null);
  `)

  return {
    send(email: string, purpose: string, sender: string, lang: LangCode) {
      const subject = Object.hasOwn(subjects, purpose) ? subjects[purpose] : undefined
      if (!subject) throw new ServiceError(400, '请求参数有误', 'BAD_PURPOSE')
      const now = Date.now()
      const since = now - HOUR_MS
      db.prepare('delete from codes where sent_since < ? and expires_at < ?').run(since, now)
      const last = db
        .prepare(
          `select sent, sent_since from codes
           where email = ? and purpose = ? and sender = ? and sent_since > ?`,
        )
        .get(email, purpose, sender, since) as { sent: number; sent_since: number } | undefined
      const { all } = db
        .prepare('select sum(sent) as "all" from codes where email = ? and sent_since > ?')
        .get(email, since) as { all: number | null }
      if ((last?.sent ?? 0) >= MAX_CODES_PER_HOUR || (all ?? 0) >= MAX_FROM_ALL_PER_HOUR) {
        throw new ServiceError(429, '操作过于频繁,请稍后再试', 'TOO_MANY_CODES')
      }
      const code = String(randomInt(1_000_000)).padStart(6, '0')
      db.prepare('insert or replace into codes values (?, ?, ?, ?, ?, 0, 0, ?, ?)').run(
        email,
        purpose,
        sender,
        digest(`${email} ${code}`),
        now + CODE_LIFE_MS,
        (last?.sent ?? 0) + 1,
        last?.sent_since ?? now,
      )
      mailbox.send({
        to: email,
        subject: inLanguage(subject, lang),
        text: inLanguage('验证码 {code},10 分钟内有效。请勿告诉任何人。', lang, { code }),
        code,
      })
    },

    /** Trades a code for a temporary token that proves the address for the code's purpose. */
    verify(email: string, code: string, sender: string) {
      const now = Date.now()
      const open = db
        .prepare(
          `select purpose, digest from codes where email = ? and expires_at > ?
             and case when sender = ? then tries else tries_elsewhere end < ?`,
        )
        .all(email, now, sender, MAX_TRIES) as { purpose: string; digest: string }[]
      const match = open.find((candidate) => candidate.digest === digest(`${email} ${code}`))
      if (!match) {
        db.prepare(
          `update codes set tries = tries + (sender = :sender),
             tries_elsewhere = tries_elsewhere + (sender <> :sender) where email = :email`,
        ).run({ email, sender })
        throw new ServiceError(400, '验证码错误或已过期', 'BAD_CODE')
      }
      db.prepare('update codes set expires_at = 0, sent = 0 where email = ? and purpose = ?').run(
        email,
        match.purpose,
      )
      const tempToken = newToken()
      db.prepare('delete from temp_tokens where expires_at < ?').run(now)
      db.prepare('insert into temp_tokens values (?, ?, ?, ?)').run(
        digest(tempToken),
        email,
        match.purpose,
        now + TEMP_TOKEN_LIFE_MS,
      )
      return tempToken
    },

    holder(tempToken: string): { email: string; purpose: string } | null {
      const row = db
        .prepare('select email, purpose from temp_tokens where digest = ? and expires_at > ?')
        .get(digest(tempToken), Date.now()) as { email: string; purpose: string } | undefined
      return row ? { email: row.email, purpose: row.purpose } : null
    },

    forget(email: string) {
      db.prepare('delete from codes where email = ?').run(email)
      db.prepare('delete from temp_tokens where email = ?').run(email)
    },
  }
}
