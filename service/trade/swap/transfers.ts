import { parseUnits } from 'viem'
import type { Service } from '../../context'
import { comparable } from '../../wallet/base'
import { depositAddress, keeper } from './keeper'
import { contractOf, type Order } from './order'

type Row = { deposit: string; order_json: string }

const toText = (order: Order) =>
  JSON.stringify(order, (_, value) => (typeof value === 'bigint' ? String(value) : value))

function fromText(text: string): Order {
  const order = JSON.parse(text)
  const { soldUnits, boughtUnits } = order
  return { ...order, soldUnits: BigInt(soldUnits), boughtUnits: BigInt(boughtUnits) }
}

/**
 * Orders whose coins are bought elsewhere than they are sold. Each has an address of its own: once
 * all of the sold coins have arrived there, the bought ones are paid out.
 */
export function transfers(service: Service) {
  const { db, chains } = service
  const { pay } = keeper(service)
  db.exec(`create table if not exists swap_transfers (
    deposit text primary key, order_json text not null, source_hash text, payout_hash text)`)

  const historyOf = (address: string) =>
    chains.history({ addresses: {}, addressList: [{ family: '', address }] })

  /** Pays out what the sold coins have bought, if they have arrived. */
  async function settle({ deposit, order_json }: Row) {
    const order = fromText(order_json)
    const { sold, soldUnits } = order
    const arrival = (await historyOf(deposit)).find(
      ({ status, chain, tokenAddress, amount }) =>
        status === 'confirmed' &&
        chain === sold.chain &&
        tokenAddress === contractOf(sold) &&
        parseUnits(amount, sold.decimals) >= soldUnits,
    )
    if (!arrival) return
    const payout = await pay(order)
    db.prepare('update swap_transfers set source_hash = ?, payout_hash = ? where deposit = ?').run(
      comparable(arrival.hash),
      payout,
      deposit,
    )
  }

  const settling = new Set<string>()
  async function settleOnce(row: Row) {
    if (settling.has(row.deposit)) return
    settling.add(row.deposit)
    try {
      await settle(row)
    } catch (error) {
      console.error('A swap was not paid out; the next start tries again.', error)
    } finally {
      settling.delete(row.deposit)
    }
  }

  const unpaid = 'select * from swap_transfers where payout_hash is null'
  const waitingFor = db.prepare(`${unpaid} and deposit = ?`)
  chains.onChange(({ address }) => {
    const row = waitingFor.get(address) as Row | undefined
    if (row) void settleOnce(row)
  })
  // What arrived just before the service stopped.
  service.app.addHook('onListen', async () => {
    for (const row of db.prepare(unpaid).all() as Row[]) void settleOnce(row)
  })

  return {
    /** Answers where the sold coins of an order have to go. */
    expect(order: Order): string {
      const deposit = depositAddress(order.sold.chain, order.id)
      db.prepare('insert into swap_transfers (deposit, order_json) values (?, ?)').run(
        deposit,
        toText(order),
      )
      return deposit
    },

    /** How far the transfer of a source transaction has come. */
    async progress(chain: string, hash: string) {
      const transfer = db
        .prepare('select order_json, payout_hash from swap_transfers where source_hash = ?')
        .get(comparable(hash)) as { order_json: string; payout_hash: string } | undefined
      if (!transfer) {
        const { status } = await chains.status(chain, hash)
        return { status: status === 'failed' ? 'failed' : 'pending' }
      }
      const receiving = {
        chain: fromText(transfer.order_json).bought.chain,
        txHash: transfer.payout_hash,
      }
      const { status } = await chains.status(receiving.chain, receiving.txHash)
      return { status: status === 'confirmed' ? 'done' : status, receiving }
    },
  }
}
