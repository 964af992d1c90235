import type { Database } from '../../db'

const DAY_MS = 86_400_000
/** Bytes a day that every account may send without paying. */
export const FREE_BANDWIDTH = 600n

export type TronAccounts = ReturnType<typeof accountStore>

/** Who has an account, and how much of the free bandwidth is used up. */
export function accountStore(db: Database) {
  db.exec(`create table if not exists trx_accounts (
    address text primary key, created_at integer not null, used integer not null,
    used_at integer not null
  ) without rowid`)

  function find(address: string) {
    return db.prepare('select * from trx_accounts where address = ?').get(address) as
      | { created_at: number; used: number; used_at: number }
      | undefined
  }

  /** What was used comes back bit by bit within a day. */
  function used(address: string): bigint {
    const account = find(address)
    if (!account) return 0n
    const left = 1 - (Date.now() - account.used_at) / DAY_MS
    return BigInt(Math.max(0, Math.floor(account.used * left)))
  }

  return {
    find,
    used,
    open(address: string) {
      db.prepare('insert or ignore into trx_accounts values (?, ?, 0, 0)').run(address, Date.now())
    },
    use(address: string, bytes: bigint) {
      db.prepare('update trx_accounts set used = ?, used_at = ? where address = ?').run(
        Number(used(address) + bytes),
        Date.now(),
        address,
      )
    },
  }
}
