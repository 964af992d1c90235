import type { Movement, Service, StoredWallet } from '../context'
import { addressesOf, comparable } from './base'
import type { Notice, Notices } from './notices'

/** One transaction changes several balances: one look at the history serves them all. */
const SETTLE_MS = 200
const CONFIRMATION_MS = 2000

function noticeOf(movement: Movement, incoming: boolean): Notice {
  const { chain, hash, symbol, amount, from, to, status } = movement
  const data = { chain, txHash: hash, symbol, amount, direction: incoming ? 'in' : 'out' }
  const values = { amount, symbol: symbol === 'MATIC' ? 'POL' : symbol, from, to }
  if (incoming) {
    const body = from ? '来自 {from}' : undefined
    return { box: 'tx', kind: 'tx.inflow', title: '收到 {amount} {symbol}', body, values, data }
  }
  const title = status === 'failed' ? '转账失败:{amount} {symbol}' : '已转出 {amount} {symbol}'
  return { box: 'tx', kind: 'tx.outflow', title, body: '发往 {to}', values, data }
}

/** Gives new wallets their first money, and tells users about all money that comes or goes later. */
export function transferNotices(service: Service, { add }: Notices) {
  const { app, db, chains, wallets } = service
  db.exec(`create table if not exists noticed_transactions (
    wallet_id integer not null, key text not null, primary key (wallet_id, key)) without rowid`)
  const planned = new Map<number, NodeJS.Timeout>()

  function lookLater(wallet: StoredWallet, delayMs: number) {
    if (planned.has(wallet.id)) return
    const timer = setTimeout(() => {
      planned.delete(wallet.id)
      look(wallet, false).catch(report)
    }, delayMs)
    planned.set(wallet.id, timer)
  }

  async function look(wallet: StoredWallet, silently: boolean) {
    const own = addressesOf(wallet)
    const notice = db.prepare('insert or ignore into noticed_transactions values (?, ?)')
    for (const movement of (await chains.history(wallet)).reverse()) {
      if (movement.approval || Number(movement.amount) === 0) continue
      if (movement.status === 'pending' && !silently) {
        lookLater(wallet, CONFIRMATION_MS)
        continue
      }
      const key = `${movement.chain} ${comparable(movement.hash)}`
      if (notice.run(wallet.id, key).changes === 0 || silently) continue
      add(wallet.userId, noticeOf(movement, !own.has(comparable(movement.from))))
    }
  }

  chains.onChange(({ address }) => {
    for (const wallet of wallets.holding(address)) lookLater(wallet, SETTLE_MS)
  })

  wallets.onChange((wallet) => {
    // What an imported wallet did before is no news.
    look(wallet, true)
      .then(() => chains.welcome(wallet))
      .catch(report)
  })

  app.addHook('onClose', async () => {
    for (const timer of planned.values()) clearTimeout(timer)
  })
}

const report = (error: unknown) => console.error('A wallet was not looked after:', error)
