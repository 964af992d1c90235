import { formatUnits } from 'viem'
import type { Payment, Payouts, Service } from '../context'
import { runPeriodically } from '../runPeriodically'
import { addressesOf, comparable } from '../wallet/base'
import { valueUsd } from '../wallet/prices'
import { findToken } from '../wallet/tokens'
import { signing } from './signing'

const ROUND_MS = 500
/** On chains where a transaction names a recent block, none takes it any more after this time. */
const LIFE_MS = 3 * 60_000
/** Some payments can never be made, such as those to a program of Solana: others don't wait for them. */
const MAX_PAUSE_MS = 5 * 60_000
/** A recipient that takes no money never will. */
const MAX_FAILURES = 5

type Row = Omit<Payment, 'units' | 'data'> & {
  id: number
  units: string
  data: Payment['data'] | null
  /** Kept before it is sent: sent again, the chain takes the same transaction once. */
  signed: string | null
  hash: string | null
  signedAt: number
  /** Orders the transactions of a purse on EVM chains. */
  nonce: number | null
  failures: number
  status: 'open' | 'paid' | 'failed'
}

/**
 * The one way in which the service pays. A payment is taken on together with what it is for, signed,
 * kept and sent, and sent again as the same transaction until the chain has it.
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
    // Equal payments of one moment can be the same transaction, which a chain takes once: this one waits.
    if (reasonOf(hash)) return null
    db.update('payouts', { signed: transaction, hash, nonce, signedAt: Date.now() }, { id })
    return transaction
  }

  /** The transaction to send now; null when there is nothing to do but wait, or nothing any more. */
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
        // Another one is signed only when the first can never run.
        return isOver ? tryAnew() : signed
      case 'failed':
        return tryAnew()
    }
  }

  let isEnding = false
  service.app.addHook('preClose', async () => {
    isEnding = true
  })
  const troubled = new Map<number, { pauseMs: number; until: number }>()
  async function attend(chain: string) {
    const open = db.rows<Row>`
      select * from payouts where chain = ${chain} and status = 'open' order by id`
    for (const payout of open) {
      if (isEnding) return
      const { pauseMs, until } = troubled.get(payout.id) ?? { pauseMs: ROUND_MS, until: 0 }
      if (Date.now() < until) continue
      try {
        const transaction = await next(payout)
        if (transaction) await families.of(chain).send(chain, transaction)
      } catch (error) {
        if (isEnding) return // the next start goes on
        if (!until) console.error(`${payout.reason} is not paid yet`, error)
        troubled.set(payout.id, {
          pauseMs: Math.min(2 * pauseMs, MAX_PAUSE_MS),
          until: Date.now() + pauseMs,
        })
      }
    }
  }

  // A chain that is slow to start keeps no other waiting.
  const attended = new Map<string, Promise<void>>()
  async function round() {
    const waiting = db.values<string>`select distinct chain from payouts where status = 'open'`
    for (const chain of waiting) {
      if (attended.has(chain)) continue
      const work = attend(chain).finally(() => attended.delete(chain))
      attended.set(chain, work)
    }
  }
  service.app.addHook('onClose', async () => {
    await Promise.all(attended.values())
  })
  runPeriodically(service, ROUND_MS, round, 'Payments wait for the next round')

  const usdOf = (payments: Row[]) =>
    payments.reduce((usd, { chain, token, units }) => {
      const listed = findToken(chain, token || 'NATIVE')
      const amount = formatUnits(BigInt(units), listed?.decimals ?? 0)
      return usd + (listed ? valueUsd(listed.symbol, amount) : 0)
    }, 0)

  // On its way: neither where it came from nor in the wallet yet.
  service.money.add('payouts', (userId) => {
    const own = new Set(service.wallets.of(userId).flatMap((wallet) => [...addressesOf(wallet)]))
    const open = db.rows<Row>`select * from payouts where status = 'open'`
    return usdOf(open.filter(({ to }) => own.has(comparable(to))))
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
