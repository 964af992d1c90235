import type { Service } from '../context'
import { applyTrade, type Position as PerpPosition, UNIT } from '../trade/exchange/margin'
import { coinBySymbol } from '../wallet/coins'
import { priceAt } from '../wallet/prices'
import { findKey } from './tokenKeys'
import type { TradeBook, TradeRow } from './tradeBook'

type Traded = Pick<TradeRow, 'kind' | 'symbol' | 'chain' | 'token_key'> & {
  realized: number | null
}

/** What a user's trades left in his hands, the dearest first; what was sold again stands last. */
export function positionsOf({ db }: Service, book: TradeBook, userId: number) {
  const traded = db
    .prepare(
      `select kind, symbol, chain, token_key, sum(realized_usd) as realized, max(at)
       from trades where user_id = ? and is_main group by kind, symbol`,
    )
    .all(userId) as Traded[]
  return (
    traded
      .map(({ kind, symbol, chain, token_key, realized }) => {
        const { qty, avgCostUsd, unrealizedUsd } =
          kind === 'perp' ? perpetual(symbol) : token(symbol)
        return {
          tokenKey: token_key ?? `${chain}:${symbol}`,
          symbol,
          chain,
          qty,
          avgCostUsd,
          unrealizedUsd,
          realizedPnlUsd: realized,
        }
      })
      // What was sold without having been bought never was a position.
      .filter(({ avgCostUsd }) => avgCostUsd > 0)
      .sort((a, b) => b.qty * b.avgCostUsd - a.qty * a.avgCostUsd)
  )

  function token(symbol: string) {
    const position = book.position(userId, symbol)
    const coin = coinBySymbol(symbol)
    const price = coin ? priceAt(coin, Date.now()) : position.avgCostUsd
    return { ...position, unrealizedUsd: position.qty * (price - position.avgCostUsd) }
  }

  function perpetual(symbol: string) {
    const fills = db
      .prepare(
        `select side, qty, price_usd as price from trades
         where user_id = ? and kind = 'perp' and symbol = ? order by at, id`,
      )
      .all(userId, symbol) as { side: string; qty: number; price: number }[]
    let position: PerpPosition | null = null
    // A closed position keeps what it had cost, as sold coins do.
    let avgCostUsd = 0
    for (const { side, qty, price } of fills) {
      const lots = Math.round(qty * UNIT) * (side === 'buy' ? 1 : -1)
      position = applyTrade(position, lots, price, 1).position
      if (position) avgCostUsd = position.cost / position.lots
    }
    if (!position) return { qty: 0, avgCostUsd, unrealizedUsd: 0 }
    const { lots, cost } = position
    const coin = findKey(`perp:${symbol}`)?.coin
    const worth = coin ? lots * priceAt(coin, Date.now()) : cost
    return {
      qty: Math.abs(lots) / UNIT,
      avgCostUsd,
      unrealizedUsd: (worth - cost) / UNIT,
    }
  }
}

export const realizedOf = (positions: { realizedPnlUsd: number | null }[]) =>
  positions.reduce((sum, { realizedPnlUsd }) => sum + (realizedPnlUsd ?? 0), 0)
