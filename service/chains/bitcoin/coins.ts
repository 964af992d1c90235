/*
 * Keeps Bitcoin transactions and their outputs in two SQLite tables, so that balances and
 * histories are plain queries. Adding a transaction parses its hex and stores one unspent row per
 * output; marking the outputs it consumes is a separate call for the caller. Spent rows stay in
 * the table, linked by `spent_by` to the spending transaction, whose height decides whether the
 * settled balance still counts them. Minted coins take the same path as any other transaction.
 */
import { randomBytes } from 'node:crypto'
import { bytesToHex, hexToBytes } from '@noble/curves/utils.js'
import { Address, OutScript, RawTx, Transaction } from '@scure/btc-signer'
import type { Database } from '../../db'

export type Output = {
  txid: string
  vout: number
  script: string
  /** Empty for scripts without an address. */
  address: string
  value: number
  spent_by: string | null
}

/**
 * Decoding or encoding throws for scripts that have no address form, and the empty result lets
 * such outputs be stored like the others.
 */
export function addressOf(script: Uint8Array): string {
  try {
    return Address().encode(OutScript.decode(script))
  } catch {
    return ''
  }
}

export const outputsOf = (transaction: Transaction) =>
  Array.from({ length: transaction.outputsLength }, (_, vout) => {
    const { script = new Uint8Array(), amount = 0n } = transaction.getOutput(vout)
    return { script, amount }
  })

/**
 * The relaxed options accept unusual scripts and versions, so a successful parse doesn't mean that
 * the transaction is valid. Malformed hex still throws.
 */
export const parse = (raw: string) =>
  Transaction.fromRaw(hexToBytes(raw), {
    allowUnknownInputs: true,
    allowUnknownOutputs: true,
    allowUnknownVersion: true,
    disableScriptCheck: true,
  })

/** Stores all outputs, and which transactions have spent them. */
export function coinStore(db: Database) {
  db.exec(`
    create table if not exists btc_transactions (
      txid text primary key, raw text not null, height integer not null, at integer not null
    ) without rowid;
    create table if not exists btc_outputs (
      txid text not null, vout integer not null, script text not null, address text not null,
      value integer not null, spent_by text,
      primary key (txid, vout)
    ) without rowid;
    create index if not exists btc_outputs_address on btc_outputs (address);
    create index if not exists btc_outputs_spent on btc_outputs (spent_by);
  `)

  const output = (txid: string, vout: number) =>
    db.row<Output>`select * from btc_outputs where txid = ${txid} and vout = ${vout}`

  /** `height` is 0 until the transaction is in a block. */
  function add(raw: string, height: number) {
    const transaction = parse(raw)
    const { id } = transaction
    // A plain insert: adding the same txid twice violates the primary key and throws.
    db.run`insert into btc_transactions values (${id}, ${raw}, ${height}, ${Date.now()})`
    outputsOf(transaction).forEach(({ script, amount }, vout) => {
      // `Number` stays exact here, because Bitcoin's entire supply of about 2.1e15 satoshis is
      // below 2^53.
      const [locked, holder] = [bytesToHex(script), addressOf(script)]
      db.run`insert into btc_outputs values
        (${id}, ${vout}, ${locked}, ${holder}, ${Number(amount)}, null)`
    })
    return transaction
  }

  return {
    output,
    add,
    spend({ txid, vout }: Output, by: string) {
      db.run`update btc_outputs set spent_by = ${by} where txid = ${txid} and vout = ${vout}`
    },
    // Changes the settled balance on both sides at once. While a spend has height 0, the 5000
    // satoshis it consumes still count for their owner; with height 120 they stop counting, and
    // its new outputs start to.
    confirm(txid: string, height: number) {
      db.run`update btc_transactions set height = ${height} where txid = ${txid}`
    },
    transaction: (txid: string) =>
      db.row<{ txid: string; raw: string; height: number; at: number }>`
        select * from btc_transactions where txid = ${txid}`,
    outputsOf: (address: string) =>
      db.rows<Output>`select * from btc_outputs where address = ${address}`,
    spentBy: (txid: string) => db.rows<Output>`select * from btc_outputs where spent_by = ${txid}`,
    /** The confirmed balance of an address. */
    settled: (address: string): bigint =>
      BigInt(db.value<number>`select total(o.value) from btc_outputs o
        join btc_transactions made on made.txid = o.txid and made.height > 0
        left join btc_transactions spent on spent.txid = o.spent_by
        where o.address = ${address} and (spent.txid is null or spent.height = 0)`),
    /** Mints coins with a coinbase transaction. */
    mint(address: string, amount: bigint, height: number) {
      // The input script is a push of 16 random bytes. Without them, two equal gifts to one
      // address would have the same txid, and the second insert would fail.
      const raw = RawTx.encode({
        version: 2,
        segwitFlag: false,
        inputs: [
          {
            txid: new Uint8Array(32),
            index: 0xffffffff,
            finalScriptSig: Uint8Array.of(16, ...randomBytes(16)),
            sequence: 0xffffffff,
          },
        ],
        outputs: [{ amount, script: OutScript.encode(Address().decode(address)) }],
        witnesses: [],
        lockTime: 0,
      })
      add(bytesToHex(raw), height)
    },
  }
}
