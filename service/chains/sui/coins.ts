import { bcs, TypeTagSerializer } from '@mysten/sui/bcs'
import { normalizeStructTag, toBase58 } from '@mysten/sui/utils'
import { objectDigest } from '../../../workers/chains/suiObjects'
import type { Database } from '../../db'

export type Coin = {
  id: string
  version: number
  owner: string
  /** Such as 0x2::sui::SUI. */
  type: string
  balance: bigint
  /** True for a collectible, whose object type is `type`. */
  isPiece?: boolean
}

export const SUI = '0x2::sui::SUI'
const LONG_SUI = normalizeStructTag(SUI)

/** Normalizes a coin type, which can be written in several ways. */
export function coinType(text: string): string {
  const long = normalizeStructTag(text)
  return long === LONG_SUI ? SUI : long
}

export const objectType = ({ type, isPiece }: Coin) => (isPiece ? type : `0x2::coin::Coin<${type}>`)

/** Fields that the local chain doesn't record. */
const HISTORY = { previousTransaction: toBase58(new Uint8Array(32)), storageRebate: '0' }

const contentOf = ({ id, balance, isPiece }: Coin) =>
  Uint8Array.from([
    ...bcs.Address.serialize(id).toBytes(),
    ...(isPiece ? [] : bcs.u64().serialize(balance).toBytes()),
  ])

function typeOf({ type, isPiece }: Coin) {
  if (!isPiece) return type === SUI ? { GasCoin: null } : { Coin: type }
  const tag = TypeTagSerializer.parseFromStr(type, true)
  if (!('struct' in tag)) throw new Error(`${type} is not an object type`)
  return { Other: tag.struct }
}

/** Serializes one version of a coin like the chain does. */
export function objectBytes(coin: Coin): Uint8Array {
  const { version, owner } = coin
  const move = { type: typeOf(coin), hasPublicTransfer: true, version, contents: contentOf(coin) }
  const object = { data: { Move: move }, owner: { AddressOwner: owner }, ...HISTORY }
  return bcs.Object.serialize(object).toBytes()
}

/** The hash of the serialized coin. */
export const digestOf = (coin: Coin) => objectDigest(objectBytes(coin))

/** The reference to this version of a coin in transactions. */
export const refOf = (coin: Coin) => ({
  objectId: coin.id,
  version: String(coin.version),
  digest: digestOf(coin),
})

/** Stores the current version of all coins. */
export function coinStore(db: Database) {
  db.exec(`
    create table if not exists sui_coins (
      id text primary key, version integer not null, owner text not null, type text not null,
      balance text not null
    ) without rowid;
    create index if not exists sui_coins_owner on sui_coins (owner, type);
  `)
  type Row = Omit<Coin, 'balance'> & { balance: string }
  /** Collectibles are stored with an empty balance. */
  const coinOf = ({ balance, ...row }: Row): Coin =>
    balance ? { ...row, balance: BigInt(balance) } : { ...row, balance: 0n, isPiece: true }

  const of = (owner: string, type: string | null = null): Coin[] =>
    db.rows<Row>`select * from sui_coins where owner = ${owner} and balance <> ''
      and (${type} is null or type = ${type}) order by id`.map(coinOf)

  return {
    of,
    find(id: string): Coin | undefined {
      const row = db.row<Row>`select * from sui_coins where id = ${id}`
      return row && coinOf(row)
    },
    total: (owner: string, type: string) =>
      of(owner, type).reduce((sum, { balance }) => sum + balance, 0n),
    write({ id, version, owner, type, balance, isPiece }: Coin) {
      db.run`insert or replace into sui_coins values
        (${id}, ${version}, ${owner}, ${type}, ${isPiece ? '' : String(balance)})`
    },
    remove(id: string) {
      db.run`delete from sui_coins where id = ${id}`
    },
  }
}
