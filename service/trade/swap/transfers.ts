import { parseUnits } from 'viem'
import type { Service } from '../../context'
import { TREASURY } from '../../payouts/purse'
import { comparable } from '../../wallet/base'
import { contractOf, depositAddress, type Order, PRICE_MS } from './order'
import { exchange, returned } from './rates'

const toText = (order: Order) =>
  JSON.stringify(order, (_, value) => (typeof value === 'bigint' ? String(value) : value))

function fromText(text: string): Order {
  const order = JSON.parse(text)
  const { soldUnits, boughtUnits } = order
  return { ...order, soldUnits: BigInt(soldUnits), boughtUnits: BigInt(boughtUnits) }
}

/** Returns the order with this deposit address. */
export function orderAt({ db }: Service, deposit: string): Order | null {
  const row = db.row<{ order_json: string }>`
    select order_json from swap_transfers where deposit = ${deposit}`
  return row ? fromText(row.order_json) : null
}

/** Returns the order that a transaction has paid, once the payment is confirmed. */
export function orderOf({ db }: Service, hash: string): (Order & { deposit: string }) | null {
  const row = db.row<{ deposit: string; order_json: string }>`
    select deposit, order_json from swap_transfers where source_hash = ${comparable(hash)}`
  return row ? { ...fromText(row.order_json), deposit: row.deposit } : null
}

const reasonOf = (deposit: string) => `swap ${deposit}`

const refundOf = (deposit: string) => `swap back ${deposit}`

/** Returns the delivery status of a bridge order, or null if it isn't paid yet. */
export function deliveryOf(service: Service, hash: string) {
  const order = orderOf(service, hash)
  if (!order) return null
  const { bought, deposit } = order
  const { status, hash: txHash } = service.payouts.find(reasonOf(deposit)) ?? {}
  if (status !== 'failed') {
    const receiving = txHash ? { chain: bought.chain, txHash } : undefined
    return { status: status === 'paid' ? 'done' : 'pending', receiving }
  }
  const refund = service.payouts.find(refundOf(deposit))?.status
  if (refund === 'open') return { status: 'pending' }
  return { status: 'failed', substatus: refund === 'paid' ? 'REFUNDED' : undefined }
}

/**
 * Orders between chains. Each has its own deposit address. Once the full payment has arrived there, the bought coins
 * are paid out.
 */
export function transfers(service: Service) {
  const { db, chains, payouts } = service
  db.exec(`
    create table if not exists swap_transfers (
      deposit text primary key, order_json text not null, until integer not null,
      source_hash text);
    create index if not exists swap_transfers_by_source on swap_transfers (source_hash);
  `)

  /** Lowers the bought amount to the current price if the payment arrives too late. */
  function priced(order: Order, until: number): Order {
    const { sold, soldUnits, bought, boughtUnits } = order
    const now = Date.now() // not the block's time, which the sender can delay
    const rate = now > until ? exchange(sold, soldUnits, bought, now) : null
    return rate && rate.boughtUnits < boughtUnits ? { ...order, ...rate } : order
  }

  chains.processFinished('swaps', (movements) => {
    for (const { chain, hash, to, tokenAddress, amount, approval, status } of movements) {
      const row = db.row<{ order_json: string; until: number }>`
        select order_json, until from swap_transfers where deposit = ${to} and source_hash is null`
      if (!row || approval || status !== 'confirmed') continue
      const order = priced(fromText(row.order_json), row.until)
      const { sold, soldUnits, bought, boughtUnits, recipient } = order
      const isSold = chain === sold.chain && tokenAddress === contractOf(sold)
      if (!isSold || parseUnits(amount, sold.decimals) < soldUnits) continue
      const paid = { source_hash: comparable(hash), order_json: toText(order) }
      db.update('swap_transfers', paid, { deposit: to })
      payouts.pay({
        reason: reasonOf(to),
        purse: TREASURY,
        chain: bought.chain,
        to: recipient,
        token: contractOf(bought),
        units: boughtUnits,
      })
    }
  })

  // If the recipient can't receive the coins, the seller gets a refund.
  payouts.onFailure((reason) => {
    const deposit = /^swap (\w+)$/.exec(reason)?.[1]
    const order = deposit && orderAt(service, deposit)
    if (!order) return
    const { sold, soldUnits, seller } = order
    const units = returned(sold, soldUnits)
    if (units <= 0n) return
    payouts.pay({
      reason: refundOf(deposit),
      purse: TREASURY,
      chain: sold.chain,
      to: seller,
      token: contractOf(sold),
      units,
    })
  })

  return {
    /** Stores an order, so that its payment is recognized. */
    expect(order: Order): void {
      db.insert('swap_transfers', {
        deposit: depositAddress(order),
        order_json: toText(order),
        until: Date.now() + PRICE_MS,
      })
    },

    /** Returns the status of a bridge order by its source transaction. */
    async progress(chain: string, hash: string) {
      const delivery = deliveryOf(service, hash)
      if (delivery) return delivery
      const { status } = await chains.status(chain, hash)
      return { status: status === 'failed' ? 'failed' : 'pending' }
    },
  }
}
