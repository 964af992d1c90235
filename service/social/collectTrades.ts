import { setImmediate } from 'node:timers/promises'
import type { Movement, Service } from '../context'
import { ownersOf } from '../ownersOf'
import { UNIT } from '../trade/exchange/margin'
import { orderOf } from '../trade/swap/transfers'
import { addressesOf } from '../wallet/base'
import { changesIn } from './swapTrades'
import type { TradeBook } from './tradeBook'

/** Number of transactions to process before other requests may run. */
const BATCH_SIZE = 50

type Fill = {
  id: number
  address: string
  symbol: string
  lots: number
  price: number
  fee: number
  at: number
}

/**
 * Returns what a fill did to a position (negative lots: short). A fill that reverses the position counts as
 * two actions.
 */
export function tradesFromFill(before: number, lots: number) {
  const closed =
    before * lots < 0 ? Math.sign(lots) * Math.min(Math.abs(before), Math.abs(lots)) : 0
  return [
    { action: `close_${before > 0 ? 'long' : 'short'}`, lots: closed },
    { action: `open_${lots > 0 ? 'long' : 'short'}`, lots: lots - closed },
  ].filter((action) => action.lots !== 0)
}

/** Finds the trades of all users on the chains, across chains and on the futures exchange. */
export function collectTrades(service: Service, book: TradeBook) {
  const { db, chains, wallets } = service
  db.exec(`
    create table if not exists collected_fills (last_id integer not null);
    insert into collected_fills select 0 where not exists (select * from collected_fills);
    -- Users who have a new wallet, or proved an address: what it did before is theirs too.
    create table if not exists uncollected_histories (
      user_id integer primary key references users on delete cascade);
  `)

  /** Records the changes of one transaction for a user. */
  function collectChanges(userId: number, movements: Movement[]) {
    const [first] = movements
    if (!first) return
    const { hash, at } = first
    // In a history, Bitcoin has a different name for each address type.
    const chain = first.chain === 'BTC_TR' ? 'BTC' : first.chain
    const ownAddresses = addressesOf({ addresses: {}, addressList: wallets.proven(userId) })
    const changes = changesIn(movements, ownAddresses, orderOf(service, hash))
    if (changes) book.recordChanges({ userId, source: `${chain} ${hash}`, at }, changes)
  }

  // The previous reader recorded only swaps. The new name makes this one start with the first transaction.
  chains.processFinished('changes', (movements) => {
    const touched = new Set(movements.flatMap(({ from, to }) => [from, to]))
    const owners = new Set([...touched].flatMap((address) => ownersOf(service, address)))
    for (const userId of owners) collectChanges(userId, movements)
  })

  wallets.onChange(({ userId }) => {
    db.run`insert or ignore into uncollected_histories values (${userId})`
  })

  async function collectHistories() {
    for (const userId of db.values<number>`select user_id from uncollected_histories`) {
      const transactions = new Map<string, Movement[]>()
      const addressList = wallets.proven(userId)
      for (const movement of await chains.history({ addresses: {}, addressList })) {
        const source = `${movement.chain} ${movement.hash}`
        transactions.set(source, [...(transactions.get(source) ?? []), movement])
      }
      // The history starts with the newest transaction.
      const oldestFirst = [...transactions.values()].reverse()
      while (oldestFirst.length) {
        const next = oldestFirst.splice(0, BATCH_SIZE)
        db.transaction(() => {
          for (const movements of next) collectChanges(userId, movements)
        })()
        await setImmediate()
      }
      // Processes the earlier transactions of newly added wallets.
      if (wallets.proven(userId).length > addressList.length) continue
      db.run`delete from uncollected_histories where user_id = ${userId}`
    }
  }

  function collectFills() {
    const fills = db.rows<Fill>`select * from exchange_fills
      where id > (select last_id from collected_fills) order by id`
    for (const { id, address, symbol, lots, price, fee, at } of fills) {
      // Calculated backwards from the current position, because adding up all fills each time would be too
      // slow.
      const before = db.value<number>`select coalesce(sum(lots), 0) from (
        select lots from exchange_positions where address = ${address} and symbol = ${symbol}
        union all select -lots from exchange_fills
          where address = ${address} and symbol = ${symbol} and id >= ${id})`
      const actions = tradesFromFill(before, lots)
      for (const userId of ownersOf(service, address)) {
        for (const action of actions) {
          book.recordFill(
            { userId, source: `fill ${id} ${action.action}`, at },
            {
              account: address,
              symbol,
              side: lots > 0 ? 'buy' : 'sell',
              action: action.action,
              qty: Math.abs(action.lots) / UNIT,
              priceUsd: price,
              feeUsd: ((fee / UNIT) * action.lots) / lots,
            },
          )
        }
      }
      db.run`update collected_fills set last_id = ${id}`
    }
  }

  // Fills of earlier versions lack the account and the fee.
  const fillOf = 'from exchange_fills where id = cast(substr(source, 6) as integer)'
  db.exec(`
    update trades set account = coalesce((select address ${fillOf}), ''),
      fee_usd = coalesce((select fee * trades.qty / abs(lots) ${fillOf}), 0)
    where cost_usd is null and source like 'fill %'`)
  // Earlier versions identified cross-chain swaps by the deposit address instead of the transaction.
  db.exec(`
    update or ignore trades set source = (
      select json_extract(order_json, '$.sold.chain') || ' ' || source_hash from swap_transfers
      where deposit = substr(source, 10))
    where source like 'transfer %'`)
  book.migrateOldTrades()

  return async function collect() {
    collectFills()
    await collectHistories()
  }
}
