import type { Database } from '../db'

/** Whoever is asked to confirm a transaction has so long to do it. */
const CREDIT_MS = 10 * 60_000
/** What was sent stands in a block by then. */
const BLOCK_MS = 15_000

type FeeCredit = {
  /** What it is for; nothing is lent twice. */
  name: string
  chain: string
  address: string
  units: bigint
}

type Row = { name: string; units: string; used: string }

/**
 * Network fees that somebody else pays. What is lent to an address pays for its transactions before
 * its own money does, runs out by itself, and is nobody's: no balance shows it and nothing moves it.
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
        (${name}, ${chain}, ${address}, ${String(units)}, ${Date.now() + CREDIT_MS}, '0')`
    },
    /**
     * What is left to an address. On chains where it lies among the address's own coins, it counts until it
     * is taken back, although it has run out: there `now` is 0.
     */
    left: (chain: string, address: string, now = Date.now()): bigint =>
      readAll(chain, address, now).reduce((sum, { units }) => sum + BigInt(units), 0n),
    /** Pays a fee as far as that goes, and answers what remains to be paid. */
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
    /** What it is for was sent: the rest is not needed any more. */
    endSoon(name: string) {
      const soon = Date.now() + BLOCK_MS
      db.run`update fee_credits set until = min(until, ${soon}) where name = ${name}`
    },
    /** What it has paid, once nothing can follow any more: where it has to be taken back, that is done then. */
    paid(name: string, isTakenBack: boolean): bigint | null {
      const row = db.row<Row & { until: number }>`select * from fee_credits where name = ${name}`
      if (!row || row.until > Date.now() || (isTakenBack && row.units !== '0')) return null
      return BigInt(row.used)
    },
    /** Whether something on a chain is still to be taken back. */
    hasAny: (chain: string) =>
      !!db.row`select 1 from fee_credits where chain = ${chain} and units <> '0'`,
    /** Ends what has run out on a chain, except for some addresses, and answers what it was. */
    takeBack(chain: string, except: ReadonlySet<string>): FeeCredit[] {
      const over = db.rows<Row & { address: string }>`select name, address, units, used
        from fee_credits where chain = ${chain} and units <> '0' and until <= ${Date.now()}`
      const rows = over.filter(({ address }) => !except.has(address))
      for (const { name } of rows) db.run`update fee_credits set units = '0' where name = ${name}`
      return rows.map((row) => ({ ...row, chain, units: BigInt(row.units) }))
    },
  }
}
