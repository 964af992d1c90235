/*
 * Turns a trader's trades into figures for the profile: totals, daily profits, the share of wins
 * and results per token. The caller passes the trades of the period; only `dailyPnl` selects by
 * time itself.
 */
import type { TraderStats } from '../../../src/api/social'
import { DAY } from '../../../src/platform/durations'
import { coinBySymbol } from '../../wallet/coins'
import { percentOfCost } from '../averageCost'
import type { TradeRow } from '../tradeBook'
import type { Trader } from './trackedTraders'

/** Calculates a trader's results of the last 30 days. */
export function traderStats(
  trader: Trader,
  trades: TradeRow[],
  origin: string,
  now: number,
): TraderStats {
  // Trades with null have realized nothing. They count towards `txCount` and `tokenCount`, but not
  // towards profits or the win rate.
  const closed = trades.filter(({ realized_usd }) => realized_usd !== null)
  const earned = (rows: TradeRow[]) =>
    rows.reduce((sum, { realized_usd }) => sum + (realized_usd ?? 0), 0)
  // Compares the summed profit with the summed cost, so large trades weigh more than small ones.
  const percent = (rows: TradeRow[]) =>
    percentOfCost(
      earned(rows),
      rows.reduce((sum, { cost_usd }) => sum + cost_usd, 0),
    ) ?? 0

  const tokens = [...new Set(closed.map(({ symbol }) => symbol))].map((symbol) => {
    const rows = closed.filter((trade) => trade.symbol === symbol)
    const coin = coinBySymbol(symbol)
    return {
      symbol,
      tokenKey: rows[0]?.token_key ?? undefined,
      logoUrl: coin && `${origin}/logos/${coin.id}.png`,
      realizedPnl: earned(rows),
      profitRate: percent(rows) / 100,
    }
  })
  // Rates are fractions of the cost, so 5 means 500 percent. The upper bound belongs to the range:
  // a rate of exactly 0 counts as between 0 and -50 percent.
  const between = (from: number, to: number) =>
    tokens.filter(({ profitRate }) => profitRate > from && profitRate <= to).length

  return {
    // The app hides statistics from other sources.
    source: 'binance',
    tag: trader.label,
    realizedPnl: earned(closed),
    realizedPnlPct: percent(closed),
    dailyPnl: Array.from({ length: 30 }, (_, index) => {
      // Entries are UTC days, and the last one is today. On 30 June they run from 1 June to 30
      // June.
      const from = (Math.floor(now / DAY) - 29 + index) * DAY
      return {
        dt: new Date(from).toISOString().slice(0, 10),
        pnl: earned(closed.filter(({ at }) => at >= from && at < from + DAY)),
      }
    }),
    winRate: closed.length ? closed.filter((row) => earned([row]) > 0).length / closed.length : 0,
    txCount: trades.length,
    tokenCount: new Set(trades.map(({ symbol }) => symbol)).size,
    tokenDistribution: {
      gt500Cnt: between(5, Number.POSITIVE_INFINITY),
      between0And500Cnt: between(0, 5),
      between0AndNegative50Cnt: between(-0.5, 0),
      ltNegative50Cnt: between(Number.NEGATIVE_INFINITY, -0.5),
    },
    topEarningTokens: tokens
      .filter(({ realizedPnl }) => realizedPnl > 0)
      .sort((a, b) => b.realizedPnl - a.realizedPnl)
      .slice(0, 5),
  }
}
