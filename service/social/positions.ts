import type { Holding, Service } from '../context'
import { networkOf } from '../trade/token/networks'
import { coinBySymbol } from '../wallet/coins'
import { priceAt, valueUsd } from '../wallet/prices'
import { findKey } from './tokenKeys'
import type { TradeBook, TradeRow } from './tradeBook'

type Traded = Pick<TradeRow, 'kind' | 'symbol' | 'chain' | 'token_key'> & {
  account: string
  realized: number | null
}

export type Held = {
  symbol: string
  /** Absent if the coin is on several chains. */
  chain?: string
  qty: number
  usd: number
}

/** Combines the balances of each coin, sorted by value. */
export function heldCoins(holdings: Holding[]): Held[] {
  const coins = new Map<string, Held>()
  for (const holding of holdings) {
    const chain = networkOf(holding.chain)
    const symbol = coinBySymbol(holding.symbol)?.symbol ?? holding.symbol
    const { qty, usd, ...before } = coins.get(symbol) ?? { chain, qty: 0, usd: 0 }
    coins.set(symbol, {
      symbol,
      chain: before.chain === chain ? chain : undefined,
      qty: qty + Number(holding.amount),
      usd: usd + valueUsd(holding.symbol, holding.amount),
    })
  }
  return [...coins.values()].sort((a, b) => b.usd - a.usd)
}

/**
 * Calculates a user's open positions from their trades, sorted by value. Closed positions come last. A
 * position can't exceed the known balance, because trades don't include network fees.
 */
export function positionsOf(
  { db }: Service,
  book: TradeBook,
  userId: number,
  coins: readonly Held[] | null,
) {
  const traded = db.rows<Traded>`select kind, symbol, account, chain, token_key,
    sum(realized_usd) as realized, max(at) from trades
    where user_id = ${userId} and is_main group by kind, symbol, account`
  const held = coins && new Map(coins.map(({ symbol, qty }) => [symbol, qty]))
  return (
    traded
      .map(({ kind, symbol, account, chain, token_key, realized }) => {
        const { isShort, ...position } = book.position({ userId, kind, symbol, account })
        const { avgCostUsd } = position
        const qty =
          kind === 'token' && held ? Math.min(position.qty, held.get(symbol) ?? 0) : position.qty
        const coin = kind === 'perp' ? findKey(`perp:${symbol}`)?.coin : coinBySymbol(symbol)
        const price = coin ? priceAt(coin, Date.now()) : avgCostUsd
        return {
          tokenKey: token_key ?? `${chain}:${symbol}`,
          symbol,
          chain,
          side: kind === 'perp' ? (isShort ? ('short' as const) : ('long' as const)) : undefined,
          qty,
          avgCostUsd,
          unrealizedUsd: qty * (price - avgCostUsd) * (isShort ? -1 : 1),
          realizedPnlUsd: realized,
        }
      })
      // Coins that were sold without a recorded purchase are no position.
      .filter(({ avgCostUsd }) => avgCostUsd > 0)
      .sort((a, b) => b.qty * b.avgCostUsd - a.qty * a.avgCostUsd)
  )
}

export const realizedOf = (positions: { realizedPnlUsd: number | null }[]) =>
  positions.reduce((sum, { realizedPnlUsd }) => sum + (realizedPnlUsd ?? 0), 0)
