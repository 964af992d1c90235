import { randomInt } from 'node:crypto'
import { HOUR } from '../../src/platform/durations'
import type { Database } from '../db'
import { ServiceError } from '../errors'
import { inLanguage, type LangCode } from '../language'
import type { Mailbox } from './mailbox'
import { digest, newToken } from './secrets'

const CODE_LIFE_MS = 10 * 60_000
const TEMP_TOKEN_LIFE_MS = 30 * 60_000
/** A used code stays valid for this time, because the response may have been lost. */
const USED_CODE_LIFE_MS = 60_000
/** With these limits for wrong attempts and for unused codes per hour, guessing a code takes years. */
const MAX_TRIES = 5
const MAX_CODES = 5
/**
 * A thief could reach the limits on purpose to lock out the owner. Further codes are therefore too long to
 * guess and have no limit. For some minutes, new requests send no e-mail, because the last code is still
 * valid.
 */
const LONG_CODE_DIGITS = 12
const LONG_CODE_PAUSE_MS = CODE_LIFE_MS / 2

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

/** One-time codes by e-mail. Earlier codes stay valid, because e-mails can arrive in a different order. */
export function codes(db: Database, mailbox: Mailbox) {
  db.exec(`
    create table if not exists codes (
      email text not null, purpose text not null, digest text not null, sent_at integer not null,
      expires_at integer not null, tries integer not null default 0);
    create index if not exists codes_for_address on codes (email);
    create index if not exists codes_by_time on codes (sent_at);
    create table if not exists temp_tokens (
      digest text primary key, email text not null, purpose text not null,
      expires_at integer not null);
    create index if not exists temp_tokens_for_address on temp_tokens (email);
    create index if not exists temp_tokens_by_time on temp_tokens (expires_at);
    drop table if exists wrong_codes;
    drop table if exists code_homes;
  `)

  /** Returns the purpose of a code. Counts wrong codes and throws. */
  function purposeOf(email: string, code: string): string {
    type Open = { purpose: string; digest: string; tries: number }
    const open = db.rows<Open>`select purpose, digest, tries from codes
      where email = ${email} and expires_at > ${Date.now()}`
    const codeDigest = digest(`${email} ${code}`)
    const canTry = ({ tries }: Open) => tries < MAX_TRIES || code.length === LONG_CODE_DIGITS
    const match = open.find((entry) => canTry(entry) && entry.digest === codeDigest)
    if (match) return match.purpose
    db.run`update codes set tries = tries + 1 where email = ${email}`
    throw open.length > 0 && open.every(({ tries }) => tries >= MAX_TRIES - 1)
      ? new ServiceError(400, '输错次数过多,请重新获取验证码', 'CODE_SPENT')
      : new ServiceError(400, '验证码错误或已过期', 'BAD_CODE')
  }

  return {
    /** Returns the number of digits. */
    send(email: string, purpose: string, lang: LangCode): number {
      const subject = Object.hasOwn(subjects, purpose) ? subjects[purpose] : undefined
      if (!subject) throw new ServiceError(400, '请求参数有误', 'BAD_PURPOSE')
      const now = Date.now()
      db.run`delete from codes where sent_at < ${now - HOUR} and expires_at < ${now}`
      const sent = db.values<number>`select sent_at from codes where email = ${email}
        and purpose = ${purpose} and sent_at > ${now - HOUR} order by sent_at desc`
      const [last = 0] = sent
      if (sent.length > MAX_CODES && last > now - LONG_CODE_PAUSE_MS) return LONG_CODE_DIGITS
      const digits = sent.length < MAX_CODES ? 6 : LONG_CODE_DIGITS
      const code = String(randomInt(10 ** digits)).padStart(digits, '0')
      db.run`insert into codes values (${email}, ${purpose}, ${digest(`${email} ${code}`)}, ${now},
        ${now + CODE_LIFE_MS}, 0)`
      mailbox.send({
        to: email,
        subject: inLanguage(subject, lang),
        text: inLanguage('验证码 {code},10 分钟内有效。请勿告诉任何人。', lang, { code }),
        code,
      })
      return digits
    },

    /** Exchanges a code for a temporary token, which is valid for the same purpose. */
    verify(email: string, code: string) {
      const purpose = purposeOf(email, code)
      const now = Date.now()
      db.run`update codes set sent_at = 0, expires_at = min(expires_at, ${now + USED_CODE_LIFE_MS})
        where email = ${email} and purpose = ${purpose}`
      const tempToken = newToken()
      db.run`delete from temp_tokens where expires_at < ${now}`
      db.run`insert into temp_tokens values (${digest(tempToken)}, ${email}, ${purpose},
        ${now + TEMP_TOKEN_LIFE_MS})`
      return tempToken
    },

    holder: (tempToken: string) =>
      db.row<{ email: string; purpose: string }>`select email, purpose from temp_tokens
        where digest = ${digest(tempToken)} and expires_at > ${Date.now()}`,

    /** Invalidates codes and proofs that a thief may have obtained from the owner. */
    endProofs(email: string) {
      db.run`delete from temp_tokens where email = ${email}`
      db.run`update codes set expires_at = 0 where email = ${email} and sent_at = 0`
    },

    /**
     * Keeps the proofs until they expire, so that a phone without a response can find out that the account is
     * gone.
     */
    forget: (email: string) => void db.run`delete from codes where email = ${email}`,
  }
}
