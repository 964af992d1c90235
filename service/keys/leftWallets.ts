import { digest } from '../account/secrets'
import type { Service } from '../context'
import { inRounds } from '../inRounds'

const DAY_MS = 24 * 60 * 60_000
const KEPT_MS = 30 * DAY_MS

/**
 * Threshold wallets of deleted accounts. Without the service's share nobody could ever move what still
 * arrives there, so for some weeks the owner of the address gets them back with the recovery code.
 */
export function leftWallets(service: Service) {
  const { db, accounts } = service
  db.exec(`create table if not exists left_wallets (
    wallet_id integer primary key references wallets on delete cascade, email_digest text not null,
    until integer not null)`)

  const forgetOld = () =>
    db
      .prepare(
        'delete from wallets where id in (select wallet_id from left_wallets where until < ?)',
      )
      .run(Date.now())
  forgetOld()
  inRounds(service, DAY_MS, async () => void forgetOld(), 'Old wallets could not be deleted:')

  accounts.onDelete((userId, email) => {
    db.prepare(
      `insert into left_wallets select id, ?, ? from wallets
       where user_id = ? and scheme = 'dkls23_2of3'`,
    ).run(digest(email), Date.now() + KEPT_MS, userId)
    db.prepare(
      'update wallets set user_id = 0 where id in (select wallet_id from left_wallets)',
    ).run()
    db.prepare('delete from wallets where user_id = ?').run(userId)
  })

  return {
    areThere: (email: string) =>
      Boolean(db.prepare('select 1 from left_wallets where email_digest = ?').get(digest(email))),
    /** Gives somebody those back that a recovery code covers. Answers whether there were any. */
    giveBack(userId: number, email: string, recoveryKey: string): boolean {
      const returned = `select wallet_id from left_wallets join recovery_boxes using (wallet_id)
        where email_digest = ? and public_key = ?`
      const { changes } = db
        .prepare(`update wallets set user_id = ? where id in (${returned})`)
        .run(userId, digest(email), recoveryKey)
      db.exec(
        'delete from left_wallets where wallet_id in (select id from wallets where user_id > 0)',
      )
      return changes > 0
    },
  }
}
