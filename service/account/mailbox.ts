/*
 * Writes each e-mail with its code to a database table and to the console, and reads the table
 * back by recipient.
 */
import type { Database } from '../db'

export type Mail = { to: string; subject: string; text: string; code: string; at: string }

/** Stores the e-mails instead of sending them. */
export function mailbox(db: Database) {
  db.exec(`create table if not exists mails (
    id integer primary key, recipient text not null, subject text not null, text text not null,
    code text not null, at text not null)`)
  return {
    send(mail: Omit<Mail, 'at'>) {
      db.run`insert into mails (recipient, subject, text, code, at)
        values (${mail.to}, ${mail.subject}, ${mail.text}, ${mail.code},
        ${new Date().toISOString()})`
      // Ids grow with each insert, so about the newest 500 mails remain: after id 620, ids up to
      // 120 are deleted.
      db.exec('delete from mails where id <= (select max(id) from mails) - 500')
      console.log(`E-mail to ${mail.to}: ${mail.subject}: ${mail.code}`)
    },
    /** Newest first. */
    to(address?: string): Mail[] {
      // Without an address the parameter is null, and the query returns the mails of all
      // recipients.
      const recipient = address?.trim().toLowerCase() ?? null
      return db.rows<Mail>`select recipient as "to", subject, text, code, at from mails
        where ${recipient} is null or recipient = ${recipient} order by id desc limit 100`
    },
  }
}

export type Mailbox = ReturnType<typeof mailbox>
