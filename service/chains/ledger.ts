import type { HistoryEntry, Movement } from '../context'
import type { Database } from '../db'
import { chainMoney, type Token } from './catalogue'
import { feeCredits } from './feeCredits'

/** One transfer or approval inside a transaction. Amounts are whole base units. */
export type Leg = {
  from: string
  to: string
  /** Empty for the native coin. */
  token: string
  units: bigint
  /** The leg moves nothing: `to` may spend up to `units`. */
  approval?: boolean
}

export type Transaction = {
  chain: string
  hash: string
  status: Movement['status']
  /** Number of the block it stands in; 0 while pending. */
  height: number
  legs: Leg[]
  /** As it was sent, so that a restart can go on with what was pending. */
  raw?: string
}

export type StoredLeg = Leg &
  Pick<Transaction, 'chain' | 'hash' | 'status'> & { at: number; position: number }

export type HeldUnits = { chain: string; address: string; token: string; units: bigint }

type Listener = (held: HeldUnits) => void

type LegRow = Omit<StoredLeg, 'units' | 'approval'> & { units: string; approval: 0 | 1 }

const withUnits = <Row extends { units: string }>(row: Row) => ({
  ...row,
  units: BigInt(row.units),
})
const toLeg = (row: LegRow): StoredLeg => ({ ...withUnits(row), approval: row.approval === 1 })

export type Ledger = ReturnType<typeof openLedger>

/**
 * What every address holds and every transaction of every chain. EVM chains and Solana have their
 * own state and are mirrored here, so that nobody needs to start them to read a balance.
 */
export function openLedger(db: Database) {
  db.exec(`
    create table if not exists chain_holdings (
      chain text not null, address text not null, token text not null, units text not null,
      primary key (chain, address, token)
    ) without rowid;
    create index if not exists chain_holdings_of on chain_holdings (address);
    create table if not exists chain_transactions (
      chain text not null, hash text not null, status text not null, height integer not null,
      at integer not null, raw text, place integer,
      primary key (chain, hash)
    ) without rowid;
    create unique index if not exists chain_transactions_ended on chain_transactions (place)
      where place is not null;
    create index if not exists chain_transactions_pending on chain_transactions (chain, at)
      where status = 'pending';
    create table if not exists chain_readers (name text primary key, place integer not null);
    create table if not exists chain_legs (
      chain text not null, hash text not null, position integer not null,
      sender text not null, recipient text not null, token text not null, units text not null,
      approval integer not null,
      primary key (chain, hash, position)
    ) without rowid;
    drop index if exists chain_legs_sender;
    drop index if exists chain_legs_recipient;
    -- The transactions in which each address has a part.
    create table if not exists chain_histories (
      chain text not null, hash text not null, address text not null, at integer not null,
      primary key (chain, hash, address)
    ) without rowid;
    create index if not exists chain_histories_of on chain_histories (address, at);
    insert into chain_histories
      select chain, hash, address, at from chain_transactions join (
        select chain, hash, sender as address from chain_legs
        union select chain, hash, recipient from chain_legs) using (chain, hash)
      where not exists (select * from chain_histories);
    create table if not exists chain_tokens (
      chain text not null, address text not null, symbol text not null, decimals integer not null,
      primary key (chain, address)
    ) without rowid;
    create table if not exists chain_seed (seed text not null);
    insert into chain_seed select lower(hex(randomblob(16)))
      where not exists (select * from chain_seed);
  `)
  const seed = db.value<string>`select seed from chain_seed`
  const legs = `select l.chain, l.hash, l.sender as "from", l.recipient as "to", l.token, l.units,
      l.approval, l.position, t.status, t.at
    from chain_legs l join chain_transactions t on t.chain = l.chain and t.hash = l.hash`
  const readLegs = db.prepare(`${legs}
    join chain_histories h on h.chain = l.chain and h.hash = l.hash
    where h.address = ?1 and (l.sender = ?1 or l.recipient = ?1) order by t.at desc, l.position`)
  const readLegsOf = db.prepare(`${legs} where l.chain = ? and l.hash = ? order by l.position`)

  const listeners: Listener[] = []
  const readers: (() => boolean)[] = []
  let changed = new Map<string, HeldUnits>()

  let isAnnouncing = false
  function announceSoon() {
    if (!isAnnouncing) setImmediate(announce)
    isAnnouncing = true
  }

  function announce() {
    isAnnouncing = false
    if (!db.open) return // the service ended while money was still arriving
    const changes = [...changed.values()]
    changed = new Map()
    for (const change of changes) for (const listener of listeners) void tell(listener, change)
    // A new reader has all of the past before it, and others want their answers meanwhile.
    if (readers.filter((readOn) => readOn()).length) announceSoon()
  }

  /** Anybody can move anything: what a listener makes of it must not end the service. */
  async function tell(listener: Listener, change: HeldUnits) {
    try {
      await listener(change)
    } catch (error) {
      console.error('A change of a holding was not told', error)
    }
  }

  /** Notes that a transaction ended, once for each way in which it did, and its place among all that have. */
  function ended(chain: string, hash: string, before: string | undefined, now: string) {
    if (now === 'pending' || now === before) return
    db.run`update chain_transactions set place = (
        select coalesce(max(place), 0) + 1 from chain_transactions where place is not null)
      where chain = ${chain} and hash = ${hash}`
    announceSoon()
  }

  function units(chain: string, address: string, token = ''): bigint {
    const row = db.row<{ units: string }>`select units from chain_holdings
      where chain = ${chain} and address = ${address} and token = ${token}`
    return BigInt(row?.units ?? 0)
  }

  function set(chain: string, address: string, token: string, amount: bigint) {
    if (amount === units(chain, address, token)) return
    db.run`insert or replace into chain_holdings values
      (${chain}, ${address}, ${token}, ${String(amount)})`
    announceSoon()
    changed.set(`${chain} ${address} ${token}`, { chain, address, token, units: amount })
  }

  /** Everything that one transaction moved. */
  const legsOf = (chain: string, hash: string): StoredLeg[] =>
    (readLegsOf.all(chain, hash) as LegRow[]).map(toLeg)

  /**
   * Shows a reader every transaction that ended, in that order and each once: what it makes of one
   * is kept together with how far it has read. Nothing is read again after a restart.
   */
  function follow(name: string, read: (legs: StoredLeg[]) => void): () => void {
    const keep = (place: number) =>
      db.run`insert or replace into chain_readers values (${name}, ${place})`
    /** Reads some of what ended, and answers whether there may be more. */
    function readOn(): boolean {
      const last = db.row<{ place: number }>`select place from chain_readers where name = ${name}`
      const next = db.rows<{ chain: string; hash: string; place: number }>`
        select chain, hash, place from chain_transactions
        where place > ${last?.place ?? 0} and place is not null order by place limit 20`
      for (const { chain, hash, place } of next) {
        try {
          db.transaction(() => {
            read(legsOf(chain, hash))
            keep(place)
          })()
        } catch (error) {
          // One that cannot be read must not keep all later ones back.
          console.error(`${name} could not read ${hash} of ${chain}`, error)
          keep(place)
        }
      }
      return next.length > 0
    }
    readers.push(readOn)
    return () => {
      while (readOn());
    }
  }

  return {
    /** Makes the blocks of this machine's chains differ from those of any other chain. */
    seed,
    units,
    feeCredits: feeCredits(db),
    /** Replaces a holding; listeners hear of it when the current work is done. */
    set,
    add(chain: string, address: string, token: string, amount: bigint) {
      set(chain, address, token, units(chain, address, token) + amount)
    },
    held: (address: string): Omit<HeldUnits, 'address'>[] =>
      db.rows<{ chain: string; token: string; units: string }>`
        select chain, token, units from chain_holdings where address = ${address}`.map(withUnits),
    /** Sum over all holders. */
    total(chain: string, token: string): bigint {
      const held = db.values<string>`
        select units from chain_holdings where chain = ${chain} and token = ${token}`
      return held.reduce((sum, units) => sum + BigInt(units), 0n)
    },
    onChange(listener: Listener) {
      listeners.push(listener)
    },

    transaction: (chain: string, hash: string) =>
      db.row<Pick<Transaction, 'status' | 'height'> & { at: number; raw: string | null }>`
        select status, height, at, raw from chain_transactions
        where chain = ${chain} and hash = ${hash}`,
    /** Stores a transaction or what became of it; the time of the first sending stays. */
    save({ chain, hash, status, height, legs, raw }: Transaction) {
      const before = this.transaction(chain, hash)
      const at = before?.at ?? Date.now()
      db.run`insert into chain_transactions (chain, hash, status, height, at, raw)
        values (${chain}, ${hash}, ${status}, ${height}, ${at}, ${raw ?? before?.raw ?? null})
        on conflict do update set
        status = excluded.status, height = excluded.height, raw = excluded.raw`
      db.run`delete from chain_legs where chain = ${chain} and hash = ${hash}`
      db.run`delete from chain_histories where chain = ${chain} and hash = ${hash}`
      legs.forEach(({ from, to, token, units, approval }, position) => {
        db.run`insert or ignore into chain_histories
          values (${chain}, ${hash}, ${from}, ${at}), (${chain}, ${hash}, ${to}, ${at})`
        db.run`insert into chain_legs values (${chain}, ${hash}, ${position}, ${from}, ${to},
          ${token}, ${String(units)}, ${approval ? 1 : 0})`
      })
      ended(chain, hash, before?.status, status)
    },
    /** What became of a pending transaction; its legs stay as they were meant. */
    settle(chain: string, hash: string, status: Transaction['status'], height: number) {
      const before = this.transaction(chain, hash)
      db.run`update chain_transactions set status = ${status}, height = ${height}
        where chain = ${chain} and hash = ${hash}`
      ended(chain, hash, before?.status, status)
    },
    follow,
    /** Shows the readers what ended before they were there. */
    catchUp: announceSoon,
    /** Oldest first. */
    pending: (chain: string) =>
      db.rows<{ hash: string; raw: string; at: number }>`select hash, raw, at
        from chain_transactions where chain = ${chain} and status = 'pending' order by at`,
    /** How many native coins an address gives away with each pending transaction. */
    promised: (chain: string, address: string) =>
      db.rows<{ raw: string; units: string }>`
        select raw, iif(l.token = '', l.units, '0') as units
        from chain_transactions t cross join chain_legs l using (chain, hash)
        where t.chain = ${chain} and t.status = 'pending' and l.position = 0
          and l.sender = ${address}`.map(withUnits),
    /** Newest first. */
    legs(address: string): StoredLeg[] {
      return (readLegs.all(address) as LegRow[]).map(toLeg)
    },
    legsOf,
    /** The newest transactions in which an address has a part. */
    newest: (address: string, most: number) =>
      db.rows<HistoryEntry>`select chain, hash, at from chain_histories
        where address = ${address} order by at desc limit ${most}`,
    count: (address: string) =>
      db.value<number>`select count(*) from chain_histories where address = ${address}`,

    token: (chain: string, address: string): Token | undefined =>
      chainMoney[chain]?.tokens.find((token) => token.address === address) ??
      db.row<Token>`select symbol, address, decimals from chain_tokens
        where chain = ${chain} and address = ${address}`,
    learnToken(chain: string, { address, symbol, decimals }: Token) {
      db.run`insert or replace into chain_tokens values
        (${chain}, ${address}, ${symbol}, ${decimals})`
    },

    /** All or nothing. */
    atomically: (work: () => void) => db.transaction(work)(),
  }
}
