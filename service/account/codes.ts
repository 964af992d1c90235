import { randomInt } from 'node:crypto'
import type { Database } from '../db'
import { ServiceError } from '../errors'
import { inLanguage, type LangCode } from '../language'
import type { Mailbox } from './mailbox'
import { digest, newToken } from './secrets'

const CODE_LIFE_MS = 10 * 60_000
const TEMP_TOKEN_LIFE_MS = 30 * 60_000
/** For so long the same phone gets the same proof for its code: the answer may have been lost. */
const REPEAT_MS = 60_000
const MAX_TRIES = 5
const HOUR_MS = 60 * 60_000
const DAY_MS = 24 * HOUR_MS
/** In an hour, and only codes that nobody entered. With so few tries each, a guesser needs years. */
const MAX_CODES = {
  /** For one address and purpose, from one sender. */
  alike: 10,
  /**
   * For one address, from all senders together. Beyond that, whoever has none yet gets one, as long as
   * there are no more senders than this: a stranger could else keep an owner out who is on the way.
   */
  forAddress: 32,
  /** From one sender for all addresses together: whole companies share a network. */
  fromSender: 100,
  /** The same with those at home there: a guesser could else try thousands of them at a time. */
  withThoseAtHome: 500,
}
const MAX_WRONG = {
  /** Of one sender in an hour, for all addresses together. */
  fromSender: 100,
  /**
   * For one address in a day, from all strangers. From then on each code can be entered once, where it
   * was asked for: whoever has many networks needs years, too, and an owner on the way still gets in.
   */
  forAddress: 100,
}
const HOME_MS = 180 * DAY_MS

const subjects: Record<string, string> = {
  login: '你的登录验证码',
  recovery_setup: '设置恢复码的验证码',
  recovery_reset: '更换恢复码的验证码',
}

const tooManyCodes = () => new ServiceError(429, '操作过于频繁,请稍后再试', 'TOO_MANY_CODES')

export function normalizeEmail(email = ''): string {
  const address = email.trim().toLowerCase()
  if (address.length > 254 || !/^[^\s@<>"]+@[^\s@<>"]+\.[^\s@<>"]+$/.test(address)) {
    throw new ServiceError(400, '请输入有效的邮箱地址', 'BAD_EMAIL')
  }
  return address
}

/**
 * One-time codes by e-mail, one per address, purpose and sender. A sender is whoever asks from one
 * network: strangers can use up neither the tries nor the codes of an owner who is signed in, or has
 * entered a code in the same network before. Elsewhere a code works too, with tries of its own, as
 * phones change networks.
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
    create table if not exists wrong_codes (
      sender text not null, email text not null, at integer not null, compared integer not null);
    create index if not exists wrong_codes_of_sender on wrong_codes (sender, at);
    create index if not exists wrong_codes_for_address on wrong_codes (email, at);
    create table if not exists code_homes (
      email text not null, sender_digest text not null, at integer not null,
      primary key (email, sender_digest));
  `)

  const repeatable = new Map<string, string>()

  const isAtHome = (email: string, sender: string) =>
    Boolean(
      db
        .prepare('select 1 from code_homes where email = ? and sender_digest = ? and at > ?')
        .get(email, digest(sender), Date.now() - HOME_MS),
    )

  const endProofs = (email: string) =>
    void db.prepare('delete from temp_tokens where email = ?').run(email)

  /** What a code was sent for. Fails when it is wrong, which is counted. */
  function purposeOf(email: string, code: string, sender: string): string {
    const now = Date.now()
    const atHome = isAtHome(email, sender)
    db.prepare('delete from wrong_codes where at < ?').run(now - DAY_MS)
    const { forAddress, fromSender } = db
      .prepare(
        `select total(compared) filter (where email = :email) as forAddress,
           count(*) filter (where sender = :sender and at > :since) as fromSender
         from wrong_codes where email = :email or sender = :sender`,
      )
      .get({ email, sender, since: now - HOUR_MS }) as { forAddress: number; fromSender: number }
    const isTooMuch = fromSender >= MAX_WRONG.fromSender
    if (isTooMuch && !atHome) throw tooManyCodes()

    // Whoever asked for a code, or is at home, has tries of their own.
    const counted = { email, sender, atHome: Number(atHome) }
    type Sent = { purpose: string; digest: string; isOwn: 0 | 1; tries: number }
    const sent = db
      .prepare(
        `select purpose, digest, sender = :sender or :atHome as isOwn,
           iif(sender = :sender or :atHome, tries, tries_elsewhere) as tries
         from codes where email = :email and expires_at > :now`,
      )
      .all({ ...counted, now }) as Sent[]
    const isGuessed = !atHome && forAddress >= MAX_WRONG.forAddress
    const triesLeft = ({ isOwn, tries }: Sent) => (isGuessed ? isOwn : MAX_TRIES) - tries
    const open = sent.filter((one) => triesLeft(one) > 0)
    const match = open.find((one) => one.digest === digest(`${email} ${code}`))
    if (match) return match.purpose

    // One guess is as good as many where many codes are open.
    const compared = atHome ? 0 : open.length
    db.prepare('insert into wrong_codes values (?, ?, ?, ?)').run(sender, email, now, compared)
    db.prepare(
      `update codes set tries = tries + (sender = :sender or :atHome),
         tries_elsewhere = tries_elsewhere + not (sender = :sender or :atHome)
       where email = :email`,
    ).run(counted)
    // Thousands may share a network: none of them must learn who else signs in there, or does so now.
    if (isTooMuch) throw tooManyCodes()
    const own = sent.filter(({ isOwn }) => isOwn)
    throw own.length > 0 && own.every((one) => triesLeft(one) <= 1)
      ? new ServiceError(400, '输错次数过多,请重新获取验证码', 'CODE_SPENT')
      : new ServiceError(400, '验证码错误或已过期', 'BAD_CODE')
  }

  return {
    send(
      {
        email,
        purpose,
        sender,
        isOwner,
      }: Record<'email' | 'purpose' | 'sender', string> & {
        /** Asks under a session of the account. */
        isOwner: boolean
      },
      lang: LangCode,
    ) {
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
      const { forAddress, own, senders, fromSender } = db
        .prepare(
          `select total(sent) filter (where email = :email) as forAddress,
             total(sent) filter (where email = :email and sender = :sender) as own,
             count(distinct sender) filter (where email = :email and sent > 0) as senders,
             total(sent) filter (where sender = :sender) as fromSender
           from codes where (email = :email or sender = :sender) and sent_since > :since`,
        )
        .get({ email, sender, since }) as Record<
        'forAddress' | 'own' | 'senders' | 'fromSender',
        number
      >
      const isStranger = !isOwner && !isAtHome(email, sender)
      const most = isStranger ? MAX_CODES.fromSender : MAX_CODES.withThoseAtHome
      if (
        (last?.sent ?? 0) >= MAX_CODES.alike ||
        (isStranger && (own ? forAddress : senders) >= MAX_CODES.forAddress) ||
        (!isOwner && fromSender >= most)
      ) {
        throw tooManyCodes()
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
      const trade = digest(`${email} ${code} ${sender}`)
      const former = repeatable.get(trade)
      if (former) return former
      const purpose = purposeOf(email, code, sender)
      const now = Date.now()
      db.prepare('delete from code_homes where at < ?').run(now - HOME_MS)
      db.prepare('insert or replace into code_homes values (?, ?, ?)').run(
        email,
        digest(sender),
        now,
      )
      db.prepare('update codes set expires_at = 0, sent = 0 where email = ? and purpose = ?').run(
        email,
        purpose,
      )
      const tempToken = newToken()
      db.prepare('delete from temp_tokens where expires_at < ?').run(now)
      db.prepare('insert into temp_tokens values (?, ?, ?, ?)').run(
        digest(tempToken),
        email,
        purpose,
        now + TEMP_TOKEN_LIFE_MS,
      )
      repeatable.set(trade, tempToken)
      setTimeout(() => repeatable.delete(trade), REPEAT_MS).unref()
      return tempToken
    },

    holder(tempToken: string): { email: string; purpose: string } | null {
      const row = db
        .prepare('select email, purpose from temp_tokens where digest = ? and expires_at > ?')
        .get(digest(tempToken), Date.now()) as { email: string; purpose: string } | undefined
      return row ? { email: row.email, purpose: row.purpose } : null
    },

    /** Whoever talked the owner out of one code would else come back with its proof, again and again. */
    endProofs,

    /** A proof runs out by itself: it tells a phone without an answer that the account is gone. */
    forget(email: string) {
      db.prepare('delete from codes where email = ?').run(email)
      db.prepare('delete from code_homes where email = ?').run(email)
    },
  }
}
