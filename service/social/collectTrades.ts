import { formatUnits } from 'viem'
import type { Movement, Service } from '../context'
import { UNIT } from '../trade/exchange/margin'
import { addressesOf, comparable } from '../wallet/base'
import { listedAmount, swapIn, tradesOfSwap } from './swapTrades'
import type { TradeBook } from './tradeBook'

type Fill = {
  id: number
  address: string
  symbol: string
  lots: number
  price: number
  pnl: number
  at: number
}

/** Finds what users really traded: on the chains, across them, and on the futures exchange. */
export function collectTrades(service: Service, book: TradeBook) {
  const { app, db, chains, wallets } = service
  db.exec(`
    create table if not exists collected_transfers (deposit text primary key) without rowid;
    create table if not exists collected_fills (last_id integer not null);
    insert into collected_fills select 0 where not exists (select * from collected_fills);
  `)

  /** Who surely has the keys: anybody can store the address of a good trader. */
  const ownersOf = (address: string) =>
    [...new Set(wallets.holding(address).map(({ userId }) => userId))].filter((userId) =>
      wallets.proven(userId).some((one) => comparable(one.address) === comparable(address)),
    )

  /** Users in whose history something may be new. */
  const changed = new Set<number>()
  chains.onChange(({ address }) => {
    for (const { userId } of wallets.holding(address)) changed.add(userId)
  })
  wallets.onChange(({ userId }) => void changed.add(userId))
  app.addHook('onReady', async () => {
    const rows = db.prepare('select distinct user_id as userId from wallets').all()
    for (const { userId } of rows as { userId: number }[]) changed.add(userId)
  })

  async function collectSwaps(userId: number) {
    const addressList = wallets.proven(userId)
    const own = addressesOf({ addresses: {}, addressList })
    const transactions = new Map<string, Movement[]>()
    for (const movement of await chains.history({ addresses: {}, addressList })) {
      const source = `${movement.chain} ${movement.hash}`
      transactions.set(source, [...(transactions.get(source) ?? []), movement])
    }
    for (const [source, movements] of transactions) {
      const swap = swapIn(movements, own)
      const at = movements[0]?.at ?? 0
      if (swap) book.recordSwap({ userId, source, at }, tradesOfSwap(...swap, at))
      if (movements.some(({ status }) => status === 'pending')) changed.add(userId)
    }
  }

  /** Swaps whose coins are paid out by another transaction than the one that sold. */
  function collectTransfers() {
    const rows = db
      .prepare(
        `select deposit, order_json as text from swap_transfers where payout_hash is not null
         and deposit not in (select deposit from collected_transfers)`,
      )
      .all() as { deposit: string; text: string }[]
    for (const { deposit, text } of rows) {
      const { seller, sold, soldUnits, bought, boughtUnits } = JSON.parse(text)
      const amountOf = ({ chain, address, decimals }: typeof sold, units: string) =>
        listedAmount(chain, address, Number(formatUnits(BigInt(units), decimals)))
      const from = amountOf(sold, soldUnits)
      const to = amountOf(bought, boughtUnits)
      const at = Date.now()
      const trades = from && to ? tradesOfSwap(from, to, at) : []
      for (const userId of ownersOf(seller)) {
        book.recordSwap({ userId, source: `transfer ${deposit}`, at }, trades)
      }
      db.prepare('insert into collected_transfers values (?)').run(deposit)
    }
  }

  function collectFills() {
    const fills = db
      .prepare(
        'select * from exchange_fills where id > (select last_id from collected_fills) order by id',
      )
      .all() as Fill[]
    for (const { id, address, symbol, lots, price, pnl, at } of fills) {
      for (const userId of ownersOf(address)) {
        book.recordFill(
          { userId, source: `fill ${id}`, at },
          {
            symbol,
            side: lots > 0 ? 'buy' : 'sell',
            qty: Math.abs(lots) / UNIT,
            priceUsd: price,
            realizedUsd: pnl ? pnl / UNIT : null,
          },
        )
      }
      db.prepare('update collected_fills set last_id = ?').run(id)
    }
  }

  return async function collect() {
    collectTransfers()
    collectFills()
    for (const userId of [...changed]) {
      changed.delete(userId)
      await collectSwaps(userId).catch((error) => {
        changed.add(userId)
        throw error
      })
    }
  }
}
