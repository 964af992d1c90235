import { createHash } from 'node:crypto'
import { normalizeStructTag } from '@mysten/sui/utils'
import { base58 } from '@scure/base'
import type { Database } from '../../db'

export type Coin = {
  id: string
  version: number
  owner: string
  /** Such as 0x2::sui::SUI. */
  type: string
  balance: bigint
  /** Whether it is no coin but a collectible, with that type of its own. */
  isPiece?: boolean
}

export const SUI = '0x2::sui::SUI'
const LONG_SUI = normalizeStructTag(SUI)

/** One spelling for every way to write a coin type. */
export function coinType(text: string): string {
  const long = normalizeStructTag(text)
  return long === LONG_SUI ? SUI : long
}

export const objectType = ({ type, isPiece }: Coin) => (isPiece ? type : `0x2::coin::Coin<${type}>`)

/** Stands for all there is to say about one version of a coin. */
export function digestOf({ id, version, owner, type, balance }: Coin): string {
  const text = [id, version, owner, type, balance].join()
  return base58.encode(createHash('sha256').update(text).digest())
}

/** The coins as they are now. */
export function coinStore(db: Database) {
  db.exec(`
    create table if not exists sui_coins (
      id text primary key, version integer not null, owner text not null, type text not null,
      balance text not null
    ) without rowid;
    create index if not exists sui_coins_owner on sui_coins (owner, type);
  `)
  type Row = Omit<Coin, 'balance'> & { balance: string }
  /** Collectibles have no balance, not even none. */
  const coinOf = ({ balance, ...row }: Row): Coin =>
    balance ? { ...row, balance: BigInt(balance) } : { ...row, balance: 0n, isPiece: true }

  function of(owner: string, type?: string): Coin[] {
    const rows = db
      .prepare(
        `select * from sui_coins where owner = ? and balance <> '' and (? is null or type = ?)
         order by id`,
      )
      .all(owner, type ?? null, type ?? null) as Row[]
    return rows.map(coinOf)
  }

  return {
    of,
    find(id: string): Coin | undefined {
      const row = db.prepare('select * from sui_coins where id = ?').get(id) as Row | undefined
      return row && coinOf(row)
    },
    total: (owner: string, type: string) =>
      of(owner, type).reduce((sum, { balance }) => sum + balance, 0n),
    write({ id, version, owner, type, balance, isPiece }: Coin) {
      db.prepare('insert or replace into sui_coins values (?, ?, ?, ?, ?)').run(
        id,
        version,
        owner,
        type,
        isPiece ? '' : String(balance),
      )
    },
    remove(id: string) {
      db.prepare('delete from sui_coins where id = ?').run(id)
    },
  }
}
