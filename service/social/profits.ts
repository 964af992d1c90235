/*
 * Provides the signed-in user's own profit and a public leaderboard. The first combines proven
 * wallets' balances with recorded trades and returns exact values. The second ranks users in SQL
 * by one of three measures, where the queries themselves leave out users who don't share it.
 * Blocked users are removed afterwards, and metrics are rounded before they are sent.
 */
import { z } from 'zod'
import type { LeaderboardRow } from '../../src/api/social'
import { DAY } from '../../src/platform/durations'
import type { Service } from '../context'
import { pageSize } from '../fields'
import { takes } from '../requests'
import { readerOf, SOCIAL } from './people'
import { heldCoins, positionsOf, realizedOf } from './positions'
import type { TradeBook, TradeRow } from './tradeBook'
import { IS_PUBLIC, roundForPrivacy, SHOWS_RESULT, SHOWS_SIZE, toldUntil } from './visibility'

/**
 * The window 'all' has no entry, which leads to the fallback in the leaderboard.
 */
const WINDOWS: Record<string, number> = { '24h': DAY, '7d': 7 * DAY, '30d': 30 * DAY }

/** Only includes users who share the compared figures. */
const BOARDS = {
  pnl: `select user_id, sum(realized_usd) as metric from shared_trades
    where is_main and realized_usd is not null and ${SHOWS_RESULT}
      and case when ${IS_PUBLIC} then at > :since and at <= :now else at >= :toldSince and at < :toldUntil end
    group by user_id`,
  // The sum of a single trade would reveal its amount.
  volume: `select user_id, sum(usd_value) as metric from shared_trades
    where is_main and ${SHOWS_SIZE} and at > :since and at <= :now group by user_id`,
  best: `select *, max(realized_usd) as metric from shared_trades
    where is_main and realized_usd > 0 and ${SHOWS_RESULT} and ${IS_PUBLIC}
      and at > :since and at <= :now
    group by user_id`,
}

/**
 * Only the board 'best' selects whole trades. SQLite takes the other columns from the row with the
 * maximum, so they describe the winning trade. The other boards return just the user and the
 * metric.
 */
type Ranked = Partial<TradeRow> & { user_id: number; metric: number }

/** Calculates profits and rankings, as far as each user shares them. */
export function profits(service: Service, book: TradeBook) {
  const { app, db, accounts, people, chains, wallets } = service

  app.get(`${SOCIAL}/pnl/me`, async (request) => {
    const { userId } = accounts.session(request)
    const wallet = { addresses: {}, addressList: wallets.proven(userId) }
    // The balances are needed first, because positionsOf caps token quantities with them.
    const coins = heldCoins(await chains.holdings(wallet))
    const positions = positionsOf(service, book, userId, coins)
    return { totalRealizedUsd: realizedOf(positions), positions }
  })

  app.get(
    `${SOCIAL}/leaderboard`,
    takes({
      query: {
        kind: z.enum(['pnl', 'volume', 'best']).catch('pnl'),
        window: z.enum(['24h', '7d', '30d', 'all']).catch('7d'),
        limit: pageSize(50, 100),
      },
    }),
    (request) => {
      const readerId = readerOf(service, request)
      // Unknown values of kind and window have already become 'pnl' and '7d' instead of causing an
      // error.
      const { kind, window, limit } = request.query
      const now = Date.now()
      // With the current time as length, the window starts at 0 and covers all past trades.
      const length = WINDOWS[window] ?? now // SQLite has no infinity
      const midnight = toldUntil()
      // Reads up to 300 rows although at most 100 are returned, so that the list can still be
      // filled after blocked users are removed.
      const rows = db.prepare(`${BOARDS[kind]} order by metric desc limit 300`).all({
        since: now - length,
        now,
        toldSince: midnight - length,
        toldUntil: midnight,
      }) as Ranked[]
      // Ranks are assigned after filtering, so they have no gaps: if the second user is blocked,
      // the third gets rank 2. The order comes from the exact metrics, so neighbours can show the
      // same rounded value.
      return {
        list: rows
          .filter(({ user_id }) => readerId === null || !people.hasBlock(readerId, user_id))
          .slice(0, limit)
          .map(
            (row, index): LeaderboardRow => ({
              rank: index + 1,
              ...people.person(row.user_id),
              metric: roundForPrivacy(row.metric),
              ...(row.id && {
                symbol: row.symbol,
                category: row.kind,
                action: row.action ?? undefined,
                side: row.side,
                tokenKey: row.token_key ?? undefined,
                chain: row.chain,
                tradeEventId: row.id,
              }),
            }),
          ),
      }
    },
  )
}
