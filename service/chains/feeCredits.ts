import type { Database } from '../db'

/** Leaves the user enough time to confirm the transaction. */
const CREDIT_LIFETIME_MS = 10 * 60_000
/** A transaction is in a block this long after it was sent. */
const MAX_MINING_MS = 15_000

type FeeCredit = {
  /** Identifies the payment, which can only get one credit. */
  name: string
  chain: string
  address: string
  units: bigint
}

type Row = { name: string; units: string; used: string }

/**
 * Sponsored network fees. A credit pays for an address's transactions before its own money does,
 * and expires. It is not part of a balance and cannot be transferred.
 */
export function feeCredits(db: Database) {
  db.exec(`
    create table if not exists fee_credits (
      name text primary key, chain text not null, address text not null, units text not null,
      until integer not null, used text not null
    ) without rowid;
    create index if not exists fee_credits_of on fee_credits (chain, address)
      where units <> '0';
  `)
  const readAll = (chain: string, address: string, now: number) =>
    db.rows<Row>`select name, units, used from fee_credits where chain = ${chain}
      and address = ${address} and units <> '0' and until > ${now} order by until`

  return {
    lend({ name, chain, address, units }: FeeCredit) {
      db.run`insert into fee_credits values
        (${name}, ${chain}, ${address}, ${String(units)}, ${Date.now() + CREDIT_LIFETIME_MS}, '0')`
    },
    /**
     * Remaining credit of an address. EVM chains hold it in the address's own balance, where an
     * expired credit counts until it is taken back: they pass 0 as `now`.
     */
    left: (chain: string, address: string, now = Date.now()): bigint =>
      readAll(chain, address, now).reduce((sum, { units }) => sum + BigInt(units), 0n),
    /** Pays as much of a fee as the credit covers. Returns the unpaid rest. */
    use(chain: string, address: string, fee: bigint, now = Date.now()): bigint {
      let unpaid = fee
      for (const { name, units, used } of readAll(chain, address, now)) {
        if (!unpaid) break
        const left = BigInt(units)
        const paid = left < unpaid ? left : unpaid
        db.run`update fee_credits set units = ${String(left - paid)},
          used = ${String(BigInt(used) + paid)} where name = ${name}`
        unpaid -= paid
      }
      return unpaid
    },
    /** Called when the transaction has been sent. Lets the remaining credit expire soon. */
    endSoon(name: string) {
      const earliestEnd = Date.now() + MAX_MINING_MS
      db.run`update fee_credits set until = min(until, ${earliestEnd}) where name = ${name}`
    },
    /**
     * Returns the fees that a credit has paid, or null while it can still pay more. On chains that
     * take credits back, this has to be done first.
     */
    paid(name: string, isTakenBack: boolean): bigint | null {
      const row = db.row<Row & { until: number }>`select * from fee_credits where name = ${name}`
      if (!row || row.until > Date.now() || (isTakenBack && row.units !== '0')) return null
      return BigInt(row.used)
    },
    /** Returns whether a chain has credits that are neither used up nor taken back. */
    hasAny: (chain: string) =>
      !!db.row`select 1 from fee_credits where chain = ${chain} and units <> '0'`,
    /** Ends the expired credits of a chain, except for some addresses. Returns the unused ones. */
    takeBack(chain: string, except: ReadonlySet<string>): FeeCredit[] {
      const expired = db.rows<Row & { address: string }>`select name, address, units, used
        from fee_credits where chain = ${chain} and units <> '0' and until <= ${Date.now()}`
      const rows = expired.filter(({ address }) => !except.has(address))
      for (const { name } of rows) db.run`update fee_credits set units = '0' where name = ${name}`
      return rows.map((row) => ({ ...row, chain, units: BigInt(row.units) }))
    },
  }
}
