import type { Service } from '../context'
import { marketCapAt } from '../trade/token/localMarket'
import { networkOf } from '../trade/token/networks'
import { applyTrade, type Position, type Trade } from './averageCost'
import type { Place } from './pages'
import type { TokenTrade } from './swapTrades'
import { whoShows } from './tables'

export type TradeRow = Place & {
  user_id: number
  /** "token" or "perp". */
  kind: string
  action: string | null
  symbol: string
  side: 'buy' | 'sell'
  chain: string
  contract: string | null
  token_key: string | null
  qty: number
  price_usd: number
  usd_value: number
  realized_usd: number | null
  market_cap_usd: number | null
  is_main: 0 | 1
  /** What the trader lets others see, and whether this very trade was told about. */
  holdings: 'none' | 'who' | 'amount'
  pnl: 'pct' | 'amount' | 'hidden'
  told: 0 | 1
}

export type PerpFill = {
  symbol: string
  side: 'buy' | 'sell'
  qty: number
  priceUsd: number
  realizedUsd: number | null
}

/** What happened longer ago is no news: it makes no posts and no notices. */
const NEWS_MS = 86_400_000

type Entry = { userId: number; source: string; at: number; action?: string }

/** Whether others may know of a trade at all. */
export const IS_PUBLIC = `(user_id in ${whoShows('holdings', 'who', 'amount')} or told)`

export type TradeBook = ReturnType<typeof tradeBook>

/** Every trade of every user, made from what really moved, with what it earned. */
export function tradeBook({ db, accounts }: Service) {
  accounts.onDelete((userId) => db.prepare('delete from trades where user_id = ?').run(userId))
  const listeners: ((trade: TradeRow) => void)[] = []
  const disclosureListeners: ((trade: TradeRow) => void)[] = []

  const insert = db.prepare(
    `insert or ignore into trades values
     (null, :userId, :source, :kind, :action, :symbol, :side, :chain, :contract, :tokenKey, :qty,
      :priceUsd, :usdValue, :realizedUsd, :marketCapUsd, :isMain, :at, 0, 0)`,
  )
  const readOne = db.prepare('select * from shared_trades where id = ?')
  const tokenTrades = "from trades where user_id = ? and symbol = ? and kind = 'token'"
  const readBefore = db.prepare(
    `select held_qty, avg_cost_usd ${tokenTrades} and at < ? order by at desc, id desc limit 1`,
  )
  const readSince = db.prepare(
    `select id, side, qty, price_usd as priceUsd ${tokenTrades} and at >= ? order by at, id`,
  )
  const writeResult = db.prepare(
    'update trades set realized_usd = ?, held_qty = ?, avg_cost_usd = ? where id = ?',
  )

  const find = (id: number) => (readOne.get(id) as TradeRow | undefined) ?? null

  /** What a user held of a coin through trades before a moment, and what it had cost. */
  function position(userId: number, symbol: string, at: number): Position {
    const row = readBefore.get(userId, symbol, at) as
      | { held_qty: number; avg_cost_usd: number }
      | undefined
    return { qty: row?.held_qty ?? 0, avgCostUsd: row?.avg_cost_usd ?? 0 }
  }

  /** A trade that comes late, as from another chain, changes what later ones earned. */
  function settle(userId: number, symbol: string, at: number) {
    let held = position(userId, symbol, at)
    const rows = readSince.all(userId, symbol, at) as (Trade & { id: number })[]
    for (const { id, ...trade } of rows) {
      const result = applyTrade(held, trade)
      held = result.position
      writeResult.run(result.realizedUsd, held.qty, held.avgCostUsd, id)
    }
  }

  function announce(ids: number[], at: number) {
    if (at < Date.now() - NEWS_MS) return
    for (const id of ids) {
      const trade = find(id)
      if (trade?.is_main) for (const listener of listeners) listener(trade)
    }
  }

  return {
    find,
    /** Runs for each trade that is news, once it stands. */
    onTrade: (listener: (trade: TradeRow) => void) => void listeners.push(listener),
    /** Runs when somebody whose trades are private tells of one. */
    onDisclosure: (listener: (trade: TradeRow) => void) => void disclosureListeners.push(listener),
    disclose(id: number) {
      const trade = find(id)
      if (trade) for (const listener of disclosureListeners) listener(trade)
    },

    recordSwap({ userId, source, at, action }: Entry, trades: TokenTrade[]) {
      const ids = trades.flatMap((trade) => {
        const { coin, chain, contract, side, qty, priceUsd, usdValue, isMain } = trade
        const network = networkOf(chain)
        const { changes, lastInsertRowid } = insert.run({
          userId,
          source,
          kind: 'token',
          action: isMain ? (action ?? null) : null,
          symbol: coin.symbol,
          side,
          chain: network,
          contract,
          tokenKey: contract && `${network}:${contract}`,
          qty,
          priceUsd,
          usdValue,
          realizedUsd: null,
          marketCapUsd: marketCapAt(coin, at),
          isMain: Number(isMain),
          at,
        })
        return changes ? [Number(lastInsertRowid)] : []
      })
      if (!ids.length) return
      for (const { coin } of trades) settle(userId, coin.symbol, at)
      announce(ids, at)
    },

    recordFill({ userId, source, at, action }: Entry, fill: PerpFill) {
      const { symbol, side, qty, priceUsd, realizedUsd } = fill
      const { changes, lastInsertRowid } = insert.run({
        userId,
        source,
        kind: 'perp',
        action: action ?? null,
        symbol,
        side,
        chain: 'perp',
        contract: symbol,
        tokenKey: `perp:${symbol}`,
        qty,
        priceUsd,
        usdValue: qty * priceUsd,
        realizedUsd,
        marketCapUsd: null,
        isMain: 1,
        at,
      })
      if (changes) announce([Number(lastInsertRowid)], at)
    },

    position: (userId: number, symbol: string) => position(userId, symbol, Number.MAX_SAFE_INTEGER),
  }
}

/** What a trade earned, in percent of what had been paid for it. */
function gainOf({ realized_usd: realized, usd_value: value, action }: TradeRow) {
  if (realized === null) return undefined
  const paid = action === 'close_short' ? value + realized : value - realized
  return paid > 0 ? (realized / paid) * 100 : undefined
}

/**
 * The fields of a trade that a reader may see; the trader himself sees them all. Whoever keeps
 * results in dollars private shows no size either: with the percentage it would tell them.
 */
export function sharedFields(trade: TradeRow, readerId: number | null) {
  const isOwn = trade.user_id === readerId
  const pnlMasked =
    !isOwn && (trade.pnl === 'hidden' || (trade.pnl === 'pct' && trade.realized_usd !== null))
  const showsSize = isOwn || (!pnlMasked && (trade.told || trade.holdings === 'amount'))
  return {
    category: trade.kind,
    action: trade.action ?? undefined,
    symbol: trade.symbol,
    side: trade.side,
    chain: trade.chain,
    contract: trade.contract ?? undefined,
    tokenKey: trade.token_key ?? undefined,
    amount: showsSize ? trade.qty : undefined,
    usdValue: showsSize ? trade.usd_value : undefined,
    priceUsd: trade.price_usd,
    marketCapUsd: trade.market_cap_usd ?? undefined,
    pnlMasked,
    realizedPnlUsd: pnlMasked ? undefined : (trade.realized_usd ?? undefined),
    realizedPnlPct: isOwn || trade.pnl !== 'hidden' ? gainOf(trade) : undefined,
  }
}

/** A trade as smart money's signals tell it. */
export const signalFields = (trade: TradeRow) => ({
  id: trade.id,
  symbol: trade.symbol,
  category: trade.kind,
  side: trade.side,
  action: trade.action ?? undefined,
  sizeUsd: trade.usd_value,
  priceUsd: trade.price_usd,
  amount: trade.qty,
  pnlUsd: trade.realized_usd ?? undefined,
})
