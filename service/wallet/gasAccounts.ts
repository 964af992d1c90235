import { chainMoney } from '../chains/catalogue'
import type { Service } from '../context'
import { comparable } from './base'
import { valueUsd } from './prices'

export const FREE_A_DAY = 3
const FREE_RECHARGES_A_DAY = 3
const SURCHARGE = 1.1

/** The ID of the fee credit on the chains. */
export const creditOf = (userId: number, id: string) => `gas ${userId} ${id}`

/** In millionths of a dollar. */
export const chargeFor = (chain: string, fee: string) =>
  Math.ceil(valueUsd(chainMoney[chain]?.coin ?? '', fee) * SURCHARGE * 1e6)

/** Returns an account's free payments and its gas balance. */
export function gasAccounts({ db, chains, wallets }: Service) {
  // Amounts are in millionths of a dollar.
  db.exec(`
    create table if not exists gas_orders (
      id text not null, user_id integer not null references users on delete cascade,
      chain text not null, biz text not null, mode text not null, charge integer not null,
      status text not null, tx_hash text, created_at integer not null,
      payer text not null default '', primary key (user_id, id));
    -- Those of deleted accounts stay: else the same payment could be reported again from a new one.
    create table if not exists gas_deposits (
      id integer primary key, user_id integer references users on delete set null,
      chain text not null, tx_hash text not null, token_symbol text not null,
      amount integer not null, created_at integer not null, unique (chain, tx_hash));
    create index if not exists gas_orders_of_user on gas_orders (user_id, created_at);
    create index if not exists gas_orders_of_payer on gas_orders (payer, created_at);
    create index if not exists gas_deposits_of_user on gas_deposits (user_id, created_at);
  `)

  /**
   * Replaces the reserved maximum fee of finished orders by the real one. Unused orders are
   * canceled.
   */
  function closeOrders(userId: number) {
    const open = db.rows<{ id: string; chain: string; charge: number }>`select id, chain, charge
      from gas_orders
      where user_id = ${userId} and status in ('reserved', 'settled')`
    for (const { id, chain, charge } of open) {
      const fee = chains.paidFee(chain, creditOf(userId, id))
      if (fee === null) continue
      const [status, due] = Number(fee) ? ['done', chargeFor(chain, fee)] : ['canceled', 0]
      db.run`update gas_orders set status = ${status}, charge = ${Math.min(charge, due)}
        where user_id = ${userId} and id = ${id}`
    }
  }

  return (userId: number) => {
    closeOrders(userId)
    const today = new Date().setHours(0, 0, 0, 0)
    // Several accounts can contain the same wallet.
    const payers = JSON.stringify(wallets.proven(userId).map(({ address }) => comparable(address)))
    const free = db.values<string>`select biz from gas_orders
      where (user_id = ${userId} or payer in (select value from json_each(${payers})))
      and mode = 'free' and status <> 'canceled' and created_at > ${today}`
    const recharges = free.filter((biz) => biz === 'recharge').length
    const paidIn = db.value<number>`select total(amount) from gas_deposits where user_id = ${userId}`
    const spentTotal = db.value<number>`select total(charge) from gas_orders where user_id = ${userId}`
    const spentToday = db.value<number>`select total(charge) from gas_orders
      where user_id = ${userId} and created_at > ${today}`
    return {
      rechargesLeft: Math.max(0, FREE_RECHARGES_A_DAY - recharges),
      balanceUsd: (paidIn - spentTotal) / 1e6,
      freeLeft: Math.max(0, FREE_A_DAY - (free.length - recharges)),
      spentTodayUsd: spentToday / 1e6,
    }
  }
}
