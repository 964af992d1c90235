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
  /** Block number; 0 while pending. */
  height: number
  legs: Leg[]
  /** The signed transaction, to resend it after a restart. */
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
 * Balances and transactions of all local chains. The nodes of EVM chains and Solana have their own
 * state, which is mirrored here: reading a balance doesn't start a node.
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
    -- The transactions of each address.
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
    if (!db.open) return // the service was closed in the meantime
    const changes = [...changed.values()]
    changed = new Map()
    for (const change of changes) for (const listener of listeners) void notify(listener, change)
    // Reads in batches, because a new reader starts with the whole history and would block other
    // requests.
    if (readers.filter((readBatch) => readBatch()).length) announceSoon()
  }

  /** Catches errors: a transaction by a stranger must not crash the service. */
  async function notify(listener: Listener, change: HeldUnits) {
    try {
      await listener(change)
    } catch (error) {
      console.error('Could not process a balance change', error)
    }
  }

  /** Gives a transaction its place in the order for readers when it is confirmed or fails. */
  function addToOrder(chain: string, hash: string, before: string | undefined, now: string) {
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

  /** Returns all legs of a transaction. */
  const legsOf = (chain: string, hash: string): StoredLeg[] =>
    (readLegsOf.all(chain, hash) as LegRow[]).map(toLeg)

  /**
   * Passes each confirmed or failed transaction to a reader exactly once, in order. The reader's
   * changes and its position are saved in the same database transaction.
   */
  function follow(name: string, read: (legs: StoredLeg[]) => void): () => void {
    const savePosition = (place: number) =>
      db.run`insert or replace into chain_readers values (${name}, ${place})`
    /** Reads the next batch. Returns whether there may be more. */
    function readBatch(): boolean {
      const last = db.row<{ place: number }>`select place from chain_readers where name = ${name}`
      const next = db.rows<{ chain: string; hash: string; place: number }>`
        select chain, hash, place from chain_transactions
        where place > ${last?.place ?? 0} and place is not null order by place limit 20`
      for (const { chain, hash, place } of next) {
        try {
          db.transaction(() => {
            read(legsOf(chain, hash))
            savePosition(place)
          })()
        } catch (error) {
          // Skips a transaction that the reader can't process, because it would block all later
          // ones.
          console.error(`${name} could not process transaction ${hash} on ${chain}`, error)
          savePosition(place)
        }
      }
      return next.length > 0
    }
    readers.push(readBatch)
    return () => {
      while (readBatch());
    }
  }

  return {
    /** Part of every block hash, so that transactions signed for another chain are rejected. */
    seed,
    units,
    feeCredits: feeCredits(db),
    /** Replaces a balance. Listeners are notified after the current synchronous code. */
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
    /** Saves a new or changed transaction. Its time stays that of the first save. */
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
      addToOrder(chain, hash, before?.status, status)
    },
    /** Sets the result of a pending transaction, which keeps its intended legs. */
    settle(chain: string, hash: string, status: Transaction['status'], height: number) {
      const before = this.transaction(chain, hash)
      db.run`update chain_transactions set status = ${status}, height = ${height}
        where chain = ${chain} and hash = ${hash}`
      addToOrder(chain, hash, before?.status, status)
    },
    follow,
    /** Passes transactions to the readers that ended before they were added. */
    catchUp: announceSoon,
    /** Oldest first. */
    pending: (chain: string) =>
      db.rows<{ hash: string; raw: string; at: number }>`select hash, raw, at
        from chain_transactions where chain = ${chain} and status = 'pending' order by at`,
    /** The pending transactions of a sender, with the native coins that each one transfers. */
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
    /** The newest transactions of an address. */
    newest: (address: string, maxCount: number) =>
      db.rows<HistoryEntry>`select chain, hash, at from chain_histories
        where address = ${address} order by at desc limit ${maxCount}`,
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

    /** Runs `work` in a database transaction. */
    atomically: (action: () => void) => db.transaction(action)(),
  }
}
