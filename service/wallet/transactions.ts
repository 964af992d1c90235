import { setImmediate } from 'node:timers/promises'
import { z } from 'zod'
import type { HistoryEntry, Service, StoredWallet } from '../context'
import type { DevSettings } from '../dev/settings'
import { address, amount, maybe, pageNumber, pageSize, text } from '../fields'
import { keepNewest } from '../keepNewest'
import { takes } from '../requests'
import { deliveryOf } from '../trade/swap/transfers'
import { addressesOf, askedWallet, BASE, comparable, ofWallet as walletQuery } from './base'
import { CALL, type Description, describeTransaction } from './description'
import { knownNames, peerName } from './names'
import type { Notices } from './notices'

/**
 * Transactions that the wallet sent. The app searches them for approvals, so none may be left out.
 */
const CATEGORIES = ['out', 'swap', 'bridge'] as const

/** Limits the recorded transactions, because the history looks up each one. */
const MAX_RECORDS = 1000
/** After this time, the phone that signed a transaction no longer resends it. */
const RESEND_PERIOD_MS = 15 * 60_000
const ALL = Number.MAX_SAFE_INTEGER
/** Rows to search for a category before other requests get their turn. */
const ROWS_PER_TURN = 100

type Recorded = Omit<Description, 'block_time' | 'status'>

export const keyOf = (chain: string, hash: string) => `${chain} ${comparable(hash)}`

/** The transaction history: data of the chains, merged with what the app recorded. */
export function transactions(service: Service, settings: DevSettings, { settle }: Notices) {
  const { app, db, accounts, chains, wallets } = service
  db.exec(`create table if not exists recorded_transactions (
    user_id integer not null references users on delete cascade, wallet_id integer,
    key text not null, chain text not null, tx_hash text not null, direction text not null,
    category text not null, from_address text not null, to_address text not null,
    token_symbol text not null, amount_raw text not null, to_token_symbol text,
    to_amount_raw text, created_at text not null, is_seen integer not null default 0,
    primary key (user_id, key))`)

  function failingRecipients() {
    const known = new Set(settings.get('failingRecipients').map(comparable))
    return (address: string) => known.has(comparable(address))
  }

  /** Marks transactions as failed that no node ever received. */
  async function statusOf(chain: string, hash: string, recordedAt: string) {
    const { status, confirmations } = await chains.status(chain, hash)
    const isKnown = chains.outcome(chain, hash) !== 'unknown'
    const isLost = !isKnown && Date.now() - Date.parse(recordedAt) > RESEND_PERIOD_MS
    return { status: isLost ? ('failed' as const) : status, confirmations }
  }

  /** Returns the fee that the gas balance paid, or nothing if the wallet paid. */
  function feeCharge(userId: number, hash: string): number | undefined {
    const order = db.row<{ charge: number }>`select charge from gas_orders where user_id = ${userId}
      and tx_hash = ${hash}`
    return order && order.charge / 1e6
  }

  /** Recorded transactions that no chain knows: pending or lost. */
  async function unseen(userId: number, wallet: StoredWallet): Promise<Description[]> {
    const recorded = db.rows<Recorded>`
      select chain, tx_hash, direction, category, from_address, to_address, token_symbol,
        amount_raw, to_token_symbol, to_amount_raw, created_at
      from recorded_transactions
      where user_id = ${userId} and wallet_id = ${wallet.id} and not is_seen`
    const rows = recorded.filter(({ chain, tx_hash: hash }) => {
      const isSeen = chains.movements(wallet, { chain, hash: comparable(hash) }).length > 0
      if (isSeen) {
        db.run`update recorded_transactions set is_seen = 1
          where user_id = ${userId} and key = ${keyOf(chain, hash)}`
      }
      return !isSeen
    })
    return Promise.all(
      rows.map(async (entry) => {
        const { status } = await statusOf(entry.chain, entry.tx_hash, entry.created_at)
        return { ...entry, status, block_time: null }
      }),
    )
  }

  /**
   * Incoming transfers of cross-chain swaps. They are shown in the swap's row, not in their own.
   */
  function arrivals(userId: number, wallet: StoredWallet): Set<string> {
    const bridged = db.rows<{ hash: string }>`
      select tx_hash as hash from recorded_transactions where user_id = ${userId}
      and wallet_id = ${wallet.id} and category = 'bridge' and to_amount_raw is not null`
    const found = bridged.flatMap(({ hash }) => deliveryOf(service, hash)?.receiving ?? [])
    return new Set(
      found
        .filter(({ chain, txHash: hash }) => chains.movements(wallet, { chain, hash }).length > 0)
        .map(({ txHash }) => txHash),
    )
  }

  /** Merges the chain's data with the purpose that the app recorded. */
  function describe(userId: number, wallet: StoredWallet, entry: HistoryEntry): Description {
    const seen = describeTransaction(chains.movements(wallet, entry), addressesOf(wallet))
    const recorded = db.row<Recorded>`select * from recorded_transactions where user_id = ${userId}
      and wallet_id = ${wallet.id} and key = ${keyOf(seen.chain, seen.tx_hash)}`
    if (!recorded) return seen
    if (seen.token_symbol === CALL) {
      const { category, token_symbol, amount_raw, to_address } = recorded
      Object.assign(seen, { category, token_symbol, amount_raw, to_address })
    } else if (recorded.category !== 'out') seen.category = recorded.category
    // The swap was refunded, and the refund has a row of its own.
    if (deliveryOf(service, seen.tx_hash)?.status === 'failed') return seen
    seen.to_token_symbol ??= recorded.to_token_symbol
    seen.to_amount_raw ??= recorded.to_amount_raw
    return seen
  }

  /**
   * Returns the newest rows from `start` to `end` with their total number, or for one category,
   * whether there are more. Reads only the shown rows, so that long histories stay fast.
   */
  async function history(
    userId: number,
    wallet: StoredWallet,
    { category, start, end }: { category?: string; start: number; end: number },
  ) {
    const incoming = arrivals(userId, wallet)
    const { list, total } = chains.newest(wallet, category ? ALL : end + incoming.size)
    const recorded = await unseen(userId, wallet)
    const entries = [
      ...list.filter(({ hash }) => !incoming.has(hash)),
      ...recorded.map((row) => ({ at: Date.parse(row.created_at), row })),
    ].sort((a, b) => b.at - a.at)

    const fails = failingRecipients()
    function rowOf(entry: (typeof entries)[number]) {
      const row = 'row' in entry ? entry.row : describe(userId, wallet, entry)
      return fails(row.to_address) ? { ...row, status: 'failed' } : row
    }
    if (!category) {
      const rows = entries.slice(start, end).map(rowOf)
      return { rows, total: total - incoming.size + recorded.length }
    }
    const rows: Description[] = []
    for (const [index, entry] of entries.entries()) {
      if (index % ROWS_PER_TURN === ROWS_PER_TURN - 1) await setImmediate()
      const row = rowOf(entry)
      if (row.category === category) rows.push(row)
      if (rows.length > end) break
    }
    return { rows: rows.slice(start, end), total: rows.length }
  }

  const pages = takes({
    query: {
      ...walletQuery,
      category: maybe(text()),
      page: pageNumber,
      limit: pageSize(50, 200),
    },
  })
  app.get(`${BASE}/tx`, pages, async (request) => {
    const { userId } = accounts.session(request)
    const wallet = askedWallet(service, request)
    if (!wallet) return { list: [], total: 0 }
    const { category, page, limit } = request.query
    const start = (page - 1) * limit
    const range = { category, start, end: start + limit }
    const { rows, total } = await history(userId, wallet, range)
    const nameOf = knownNames(service, userId)
    return {
      list: rows.map((row, index) => ({
        id: start + index,
        ...row,
        peer_name: peerName(service, nameOf, row),
        fee_charge_usd: feeCharge(userId, row.tx_hash),
      })),
      total,
    }
  })

  app.get(
    `${BASE}/tx/status`,
    takes({ query: { chain: text(40), hash: address } }),
    async (request) => {
      const { userId } = accounts.session(request)
      const { chain, hash } = request.query
      const recorded = db.row<{ to_address: string; created_at: string }>`
        select to_address, created_at from recorded_transactions
        where user_id = ${userId} and key = ${keyOf(chain, hash)}`
      if (!recorded) return chains.status(chain, hash)
      if (failingRecipients()(recorded.to_address)) return { status: 'failed', confirmations: 0 }
      return statusOf(chain, hash, recorded.created_at)
    },
  )

  const record = takes({
    body: {
      chain: text(40).min(1),
      txHash: address.min(1),
      direction: maybe(z.enum(['in', 'out'])),
      category: maybe(z.enum(CATEGORIES)),
      fromAddress: maybe(address),
      toAddress: maybe(address),
      tokenSymbol: maybe(text(64)),
      amountRaw: maybe(amount),
      toTokenSymbol: maybe(text(64)),
      toAmountRaw: maybe(text(100)),
    },
  })
  app.post(`${BASE}/tx/record`, record, async (request) => {
    const { userId } = accounts.session(request)
    const { chain, txHash: hash, fromAddress: from = '', ...sent } = request.body
    await chains.status(chain, hash) // fails for unknown chains
    const wallet = wallets.withAddress(from).find((candidate) => candidate.userId === userId)
    // The paying phone reports first. Later reports are ignored, because a stolen session could
    // change the recipient.
    db.run`insert into recorded_transactions values (${userId}, ${wallet?.id ?? null},
      ${keyOf(chain, hash)}, ${chain}, ${hash}, ${sent.direction ?? 'out'},
      ${sent.category ?? 'out'}, ${from}, ${sent.toAddress ?? ''}, ${sent.tokenSymbol ?? ''},
      ${sent.amountRaw ?? '0'}, ${sent.toTokenSymbol ?? null}, ${sent.toAmountRaw ?? null},
      ${new Date().toISOString()}, 0)
      on conflict do update set created_at = excluded.created_at`
    keepNewest(db, 'recorded_transactions', userId, MAX_RECORDS)
    settle(userId, 'tx.outflow', comparable(hash)) // no notification about the user's own action
  })
}
