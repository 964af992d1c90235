import { DAY } from '../../../src/platform/durations'
import type { Database } from '../../db'

/** Free bytes per day and account. */
export const FREE_BANDWIDTH = 600n

export type TronAccounts = ReturnType<typeof accountStore>

/** Stores the accounts, and how much of their free bandwidth is used. */
export function accountStore(db: Database) {
  db.exec(`create table if not exists trx_accounts (
    address text primary key, created_at integer not null, used integer not null,
    used_at integer not null
  ) without rowid`)

  const find = (address: string) =>
    db.row<{ created_at: number; used: number; used_at: number }>`
      select * from trx_accounts where address = ${address}`

  /** Used bandwidth recovers linearly within a day. */
  function used(address: string): bigint {
    const account = find(address)
    if (!account) return 0n
    const left = 1 - (Date.now() - account.used_at) / DAY
    return BigInt(Math.max(0, Math.floor(account.used * left)))
  }

  return {
    find,
    used,
    open(address: string) {
      db.run`insert or ignore into trx_accounts values (${address}, ${Date.now()}, 0, 0)`
    },
    use(address: string, bytes: bigint) {
      db.run`update trx_accounts set used = ${Number(used(address) + bytes)},
        used_at = ${Date.now()} where address = ${address}`
    },
  }
}
