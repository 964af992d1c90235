import { formatUnits } from 'viem'
import type { Payment, Payouts, Service } from '../context'
import { runPeriodically } from '../runPeriodically'
import { addressesOf, comparable } from '../wallet/base'
import { valueUsd } from '../wallet/prices'
import { findToken } from '../wallet/tokens'
import { signing } from './signing'

const ROUND_MS = 500
/** Transactions that refer to a recent block expire after this time. */
const LIFE_MS = 3 * 60_000
/** The longest delay between attempts. Some payments never succeed, such as those to a Solana program. */
const MAX_PAUSE_MS = 5 * 60_000
/** After this number of failures, the recipient is considered unable to receive money. */
const MAX_FAILURES = 5

type Row = Omit<Payment, 'units' | 'data'> & {
  id: number
  units: string
  data: Payment['data'] | null
  /** Stored before it is sent. Sending the same transaction again can't pay twice. */
  signed: string | null
  hash: string | null
  signedAt: number
  /** The transaction's nonce on EVM chains. */
  nonce: number | null
  failures: number
  status: 'open' | 'paid' | 'failed'
}

/**
 * Makes all payments of the service. A payment is stored together with its reason, signed, stored again and
 * sent. The same transaction is sent again until it is confirmed.
 */
export function payouts(service: Service): Payouts {
  const { db, chains } = service
  db.exec(`
    create table if not exists payouts (
      id integer primary key, reason text not null unique, purse text not null, chain text not null,
      "to" text not null, token text not null, units text not null, data text, signed text,
      hash text, signedAt integer not null default 0, nonce integer,
      failures integer not null default 0, status text not null default 'open');
    create index if not exists open_payouts on payouts (chain, id) where status = 'open';
    create index if not exists payouts_by_recipient on payouts ("to" collate nocase);
    create index if not exists payouts_by_hash on payouts (hash);
    create index if not exists payouts_of_purse on payouts (purse, chain, nonce);
  `)
  const families = signing(service)
  const listeners: ((reason: string) => void)[] = []

  const reasonOf = (hash: string) =>
    db.row<{ reason: string }>`select reason from payouts where hash = ${hash}`?.reason ?? null

  async function sign(payout: Row): Promise<string | null> {
    const { id, purse, chain, units, data } = payout
    const free = db.value<number>`
      select coalesce(max(nonce) + 1, 0) from payouts where purse = ${purse} and chain = ${chain}`
    const payment = { ...payout, units: BigInt(units), data: data ?? undefined }
    const signed = await families.of(chain).sign(payment, free)
    const { transaction, hash, nonce = null } = signed
    // Equal payments at the same time can result in the same transaction. This one has to wait for the next block.
    if (reasonOf(hash)) return null
    db.update('payouts', { signed: transaction, hash, nonce, signedAt: Date.now() }, { id })
    return transaction
  }

  /** Returns the transaction to send now. Null if there is nothing to send. */
  async function next(payout: Row): Promise<string | null> {
    const { id, reason, chain, to, signed, hash, signedAt, nonce, failures } = payout
    const end = (status: Row['status']) => {
      db.transaction(() => {
        db.update('payouts', { status }, { id })
        if (status === 'failed') for (const listener of listeners) listener(reason)
      })()
      return null
    }
    async function tryAnew() {
      if (failures + 1 === MAX_FAILURES) return end('failed')
      const transaction = await sign(payout)
      if (transaction) db.run`update payouts set failures = failures + 1 where id = ${id}`
      return transaction
    }
    if (!chains.isAddress(chain, to)) return end('failed')
    if (!signed || !hash) return sign(payout)
    const isOver = nonce === null && Date.now() - signedAt > LIFE_MS
    switch (chains.outcome(chain, hash)) {
      case 'pending':
        return null
      case 'confirmed':
        return end('paid')
      case 'unknown':
        // Signs a new transaction only if the first one can never be confirmed.
        return isOver ? tryAnew() : signed
      case 'failed':
        return tryAnew()
    }
  }

  let isEnding = false
  service.app.addHook('preClose', async () => {
    isEnding = true
  })
  const delays = new Map<number, { pauseMs: number; until: number }>()
  async function processChain(chain: string) {
    const open = db.rows<Row>`
      select * from payouts where chain = ${chain} and status = 'open' order by id`
    for (const payout of open) {
      if (isEnding) return
      const { pauseMs, until } = delays.get(payout.id) ?? { pauseMs: ROUND_MS, until: 0 }
      if (Date.now() < until) continue
      try {
        const transaction = await next(payout)
        if (transaction) await families.of(chain).send(chain, transaction)
      } catch (error) {
        if (isEnding) return // continues after the next start
        if (!until) console.error(`Could not pay ${payout.reason}, retrying`, error)
        delays.set(payout.id, {
          pauseMs: Math.min(2 * pauseMs, MAX_PAUSE_MS),
          until: Date.now() + pauseMs,
        })
      }
    }
  }

  // Chains are handled in parallel, so that a slow one doesn't delay the others.
  const processing = new Map<string, Promise<void>>()
  async function round() {
    const waiting = db.values<string>`select distinct chain from payouts where status = 'open'`
    for (const chain of waiting) {
      if (processing.has(chain)) continue
      const work = processChain(chain).finally(() => processing.delete(chain))
      processing.set(chain, work)
    }
  }
  service.app.addHook('onClose', async () => {
    await Promise.all(processing.values())
  })
  runPeriodically(service, ROUND_MS, round, 'Payments wait for the next round')

  const usdOf = (payments: Row[]) =>
    payments.reduce((usd, { chain, token, units }) => {
      const listed = findToken(chain, token || 'NATIVE')
      const amount = formatUnits(BigInt(units), listed?.decimals ?? 0)
      return usd + (listed ? valueUsd(listed.symbol, amount) : 0)
    }, 0)

  // Payments that have left the service but haven't reached the wallet yet.
  service.money.add('payouts', (userId) => {
    const ownAddresses = new Set(
      service.wallets.of(userId).flatMap((wallet) => [...addressesOf(wallet)]),
    )
    const open = db.rows<Row>`select * from payouts where status = 'open'`
    return usdOf(open.filter(({ to }) => ownAddresses.has(comparable(to))))
  })

  return {
    pay({ reason, purse, chain, to, token, units, data }) {
      db.run`
        insert or ignore into payouts (reason, purse, chain, "to", token, units, data) values
        (${reason}, ${purse}, ${chain}, ${to}, ${token}, ${String(units)}, ${data ?? null})`
    },
    reasonOf,
    find: (reason) =>
      db.row<NonNullable<ReturnType<Payouts['find']>>>`
        select status, hash from payouts where reason = ${reason}` ?? null,
    giftsTo: (address) =>
      usdOf(db.rows<Row>`
        select * from payouts where "to" = ${address} collate nocase and status <> 'failed'
        and reason not like 'swap %' and reason not like 'exchange %'`),
    onFailure: (listener) => void listeners.push(listener),
  }
}
