import { DAY } from '../../src/platform/durations'
import { digest } from '../account/secrets'
import type { Service } from '../context'
import { runPeriodically } from '../runPeriodically'

const RETENTION_MS = 30 * DAY

/**
 * Keeps the threshold wallets of deleted accounts for some weeks, because money that still arrives can't be
 * moved without the service's share. The owner of the e-mail address can restore them with the recovery code.
 */
export function orphanedWallets(service: Service) {
  const { db, accounts } = service
  db.exec(`create table if not exists left_wallets (
    wallet_id integer primary key references wallets on delete cascade, email_digest text not null,
    until integer not null)`)

  const forgetOld = () =>
    db.run`delete from wallets where id in (select wallet_id from left_wallets
      where until < ${Date.now()})`
  forgetOld()
  runPeriodically(service, DAY, async () => void forgetOld(), 'Could not delete old wallets:')

  accounts.onDelete((userId, email) => {
    db.run`insert into left_wallets select id, ${digest(email)}, ${Date.now() + RETENTION_MS}
      from wallets where user_id = ${userId} and scheme = 'dkls23_2of3'`
    db.run`update wallets set user_id = 0 where id in (select wallet_id from left_wallets)`
    db.run`delete from wallets where user_id = ${userId}`
  })

  return {
    areThere: (email: string) =>
      Boolean(db.row`select 1 from left_wallets where email_digest = ${digest(email)}`),
    /** Restores the wallets that belong to a recovery code. Returns whether there were any. */
    giveBack(userId: number, email: string, recoveryKey: string): boolean {
      const { changes } = db.run`update wallets set user_id = ${userId} where id in (
        select wallet_id from left_wallets join recovery_boxes using (wallet_id)
        where email_digest = ${digest(email)} and public_key = ${recoveryKey})`
      db.run`delete from left_wallets
        where wallet_id in (select id from wallets where user_id > 0)`
      return changes > 0
    },
  }
}
