import { z } from 'zod'
import type { Movement, Service, StoredWallet } from '../context'
import type { DevSettings } from '../dev/settings'
import { address, amount, maybe, pageNumber, pageSize, text } from '../fields'
import { keepNewest } from '../keepNewest'
import { takes } from '../requests'
import { arrivalOf } from '../trade/swap/transfers'
import { addressesOf, askedWallet, BASE, comparable, ofWallet } from './base'
import { CALL, type Description, describeTransaction } from './description'
import { peerName } from './names'

const CATEGORIES = ['in', 'out', 'swap', 'bridge', 'contract', 'approval'] as const

/** The history looks each of them up. */
const KEPT_RECORDS = 1000
/** By then the phone that signed it has stopped sending it. */
const SENT_FOR_MS = 15 * 60_000

type Recorded = Omit<Description, 'block_time' | 'status'>

const keyOf = (chain: string, hash: string) => `${chain} ${comparable(hash)}`

/** History: what the chains saw, joined with what the app said about it. */
export function transactions(service: Service, settings: DevSettings) {
  const { app, db, accounts, chains, wallets } = service
  db.exec(`create table if not exists recorded_transactions (
    user_id integer not null references users on delete cascade, wallet_id integer,
    key text not null, chain text not null, tx_hash text not null, direction text not null,
    category text not null, from_address text not null, to_address text not null,
    token_symbol text not null, amount_raw text not null, to_token_symbol text,
    to_amount_raw text, created_at text not null, primary key (user_id, key))`)

  function failingRecipients() {
    const known = new Set(settings.get('failingRecipients').map(comparable))
    return (address: string) => known.has(comparable(address))
  }

  /** What the app sent and no node ever had is lost: nobody should wait for it for ever. */
  async function statusOf(chain: string, hash: string, recordedAt: string) {
    const { status, confirmations } = await chains.status(chain, hash)
    const isKnown = chains.outcome(chain === 'BTC_TR' ? 'BTC' : chain, hash) !== 'unknown'
    const isLost = !isKnown && Date.now() - Date.parse(recordedAt) > SENT_FOR_MS
    return { status: isLost ? ('failed' as const) : status, confirmations }
  }

  async function history(userId: number, wallet: StoredWallet) {
    const own = addressesOf(wallet)
    const groups = new Map<string, Movement[]>()
    for (const movement of await chains.history(wallet)) {
      const key = keyOf(movement.chain, movement.hash)
      groups.set(key, [...(groups.get(key) ?? []), movement])
    }
    const rows = new Map(
      [...groups].map(([key, movements]) => [key, describeTransaction(movements, own)]),
    )
    const recorded = db
      .prepare('select * from recorded_transactions where user_id = ? and wallet_id = ?')
      .all(userId, wallet.id) as (Recorded & { key: string })[]
    for (const { key, ...entry } of recorded) {
      const seen = rows.get(key)
      if (seen) {
        // The chain knows the facts, the app knows what they were for.
        if (seen.token_symbol === CALL) {
          const { category, token_symbol, amount_raw, to_address } = entry
          Object.assign(seen, { category, token_symbol, amount_raw, to_address })
        } else if (entry.category !== 'out') seen.category = entry.category
        seen.to_token_symbol ??= entry.to_token_symbol
        seen.to_amount_raw ??= entry.to_amount_raw
      } else {
        const { status } = await statusOf(entry.chain, entry.tx_hash, entry.created_at)
        rows.set(key, { ...entry, status, block_time: null })
      }
    }
    // What a swap across chains brought already stands beside what it cost.
    for (const { tx_hash: hash, category, to_amount_raw: brought } of [...rows.values()]) {
      const arrival = category === 'bridge' && brought ? arrivalOf(service, hash) : null
      if (arrival) rows.delete(keyOf(arrival.chain, arrival.txHash))
    }
    const fails = failingRecipients()
    return [...rows.values()]
      .map((row) => (fails(row.to_address) ? { ...row, status: 'failed' } : row))
      .sort((a, b) => b.created_at.localeCompare(a.created_at))
  }

  const pages = takes({
    query: {
      ...ofWallet,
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
    const rows = (await history(userId, wallet)).filter(
      (row) => !category || row.category === category,
    )
    const start = (page - 1) * limit
    return {
      list: rows.slice(start, start + limit).map((row, index) => ({
        id: start + index,
        ...row,
        peer_name: peerName(service, userId, row),
      })),
      total: rows.length,
    }
  })

  app.get(
    `${BASE}/tx/status`,
    takes({ query: { chain: text(40), hash: address } }),
    async (request) => {
      const { userId } = accounts.session(request)
      const { chain, hash } = request.query
      const recorded = db
        .prepare(
          'select to_address, created_at from recorded_transactions where user_id = ? and key = ?',
        )
        .get(userId, keyOf(chain, hash)) as { to_address: string; created_at: string } | undefined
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
  app.post(`${BASE}/tx/record`, record, (request) => {
    const { userId } = accounts.session(request)
    const { chain, txHash: hash, fromAddress: from = '', ...sent } = request.body
    const wallet = wallets.holding(from).find((candidate) => candidate.userId === userId)
    db.prepare(
      `insert or replace into recorded_transactions values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      userId,
      wallet?.id ?? null,
      keyOf(chain, hash),
      chain,
      hash,
      sent.direction ?? 'out',
      sent.category ?? 'out',
      from,
      sent.toAddress ?? '',
      sent.tokenSymbol ?? '',
      sent.amountRaw ?? '0',
      sent.toTokenSymbol ?? null,
      sent.toAmountRaw ?? null,
      new Date().toISOString(),
    )
    keepNewest(db, 'recorded_transactions', userId, KEPT_RECORDS)
    return { ok: true }
  })
}
